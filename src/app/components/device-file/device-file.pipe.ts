import { Pipe, PipeTransform, inject } from '@angular/core';
import { PhotoViewerService } from '../../base/device/photo-viewer.service';

/** Shows a picture that lies on the device: `<img [src]="uri | deviceFile" />`. */
@Pipe({ name: 'deviceFile' })
export class DeviceFilePipe implements PipeTransform {
  private readonly photoViewer = inject(PhotoViewerService);

  transform(uri: string): string {
    return this.photoViewer.toWebURL(uri);
  }
}
