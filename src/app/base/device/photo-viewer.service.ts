import { Injectable, inject } from '@angular/core';
import { PhotoViewer } from '@capacitor-community/photoviewer';
import { Capacitor } from '@capacitor/core';
import { Observable, defer, switchMap } from 'rxjs';
import { ErrorService } from '../basics/error.service';
import { FileSystemPluginService } from './file-system-plugin.service';

@Injectable({ providedIn: 'root' })
export class PhotoViewerService {
  private readonly errorService = inject(ErrorService);
  private readonly fileSystem = inject(FileSystemPluginService);

  /** Shows a picture that lies on the device. The viewer lets the user zoom in and share it. */
  showPhotoInViewer(path: string): Observable<unknown> {
    return defer(() => {
      // Android's viewer opens a file only with the permission for all photos of the phone, so it gets the picture
      // itself.
      if (path.startsWith('file:') && Capacitor.getPlatform() === 'android')
        return this.fileSystem.readFileWithBase64Prefix$(path).pipe(switchMap(url => this.showImage(url)));
      if (Capacitor.isNativePlatform()) return this.showImage(this.toWebURL(path));
      const { ParameterIsFalsy } = this.errorService.errors;
      const location = 'PhotoViewerService.showPhotoInViewer';
      this.errorService.throw(ParameterIsFalsy, { location, parameters: { isNative: false } });
      throw new Error(ParameterIsFalsy.code);
    });
  }

  showImage(url: string): Promise<unknown> {
    return PhotoViewer.show({ images: [{ url, title: '' }], mode: 'one', startFrom: 0 });
  }

  /** The address at which the web view finds a file of the device. */
  toWebURL(path: string): string {
    return Capacitor.convertFileSrc(path);
  }
}
