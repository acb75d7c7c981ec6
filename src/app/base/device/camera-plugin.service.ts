import { Injectable, inject } from '@angular/core';
import {
  Camera,
  CameraPermissionType,
  CameraResultType,
  CameraSource,
  GalleryPhoto,
  PermissionStatus,
  Photo,
} from '@capacitor/camera';
import { Observable, defaultIfEmpty, forkJoin, map, of, switchMap } from 'rxjs';
import { DateTimeService } from '../basics/date-time.service';
import { ImagesService } from '../basics/images.service';
import { FileSystemPluginService } from './file-system-plugin.service';
import { native$ } from './native';

export interface PhotoWithBase64 {
  /** The picture as base64 text, without the beginning of a data URL. */
  base64: string;
  imageName: string;
  /** The beginning that turns `base64` into a data URL. */
  displayImagePrefix: string;
}

const QUALITY = 80;
const EVERYTHING: CameraPermissionType[] = ['camera', 'photos'];

@Injectable({ providedIn: 'root' })
export class CameraPluginService {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly imagesService = inject(ImagesService);
  private readonly fileSystem = inject(FileSystemPluginService);

  /** Takes a new picture and keeps it in the device's gallery too. */
  getPhoto$(width = 1200, height = 1200, resultKind: keyof typeof CameraResultType = 'DataUrl'): Observable<Photo> {
    return native$('Camera.getPhoto$', () =>
      Camera.getPhoto({
        quality: QUALITY,
        width,
        height,
        source: CameraSource.Camera,
        resultType: CameraResultType[resultKind],
        correctOrientation: true,
        saveToGallery: true,
      }),
    );
  }

  getPhotoWithBase64$(width = 1200, height = 1200): Observable<PhotoWithBase64> {
    return this.getPhoto$(width, height, 'Base64').pipe(
      map(({ base64String }) => {
        if (!base64String) throw new Error('getPhotoWithBase64 No image found');
        return {
          base64: base64String,
          imageName: `Image-${this.dateTimeService.getFileTimeStamp()}.jpg`,
          displayImagePrefix: this.imagesService.getdisplayImagePrefix('image/jpeg'),
        };
      }),
    );
  }

  getPhotoWithDataURL$(width = 1200, height = 1200): Observable<string> {
    return this.getPhoto$(width, height).pipe(
      map(({ dataUrl }) => {
        if (!dataUrl) throw new Error('getPhotoWithDataURL No image found');
        return dataUrl;
      }),
    );
  }

  checkPermissions$(): Observable<PermissionStatus> {
    return native$('Camera.checkPermissions$', () => Camera.checkPermissions());
  }

  checkAndRequestPermissions$(permissions = EVERYTHING): Observable<PermissionStatus> {
    return this.checkPermissions$().pipe(
      switchMap(states => {
        // Android may report no state for photos, because the app can always read them. A request for them alone would
        // never be answered.
        const isMissing = permissions.some(name => !['granted', 'limited'].includes(states[name] ?? 'granted'));
        return isMissing ? this.requestPermissions$(permissions) : of(states);
      }),
    );
  }

  requestPermissions$(permissions = EVERYTHING): Observable<PermissionStatus> {
    return native$('Camera.requestPermissions$', () => Camera.requestPermissions({ permissions }));
  }

  pickImages$(limit = 100, width = 1200, height = 1200): Observable<GalleryPhoto[]> {
    return native$('Camera.pickImages$', () => Camera.pickImages({ quality: QUALITY, limit, width, height })).pipe(
      map(({ photos }) => photos),
    );
  }

  pickImageWithBase64$(limit = 10, width = 1200, height = 1200): Observable<PhotoWithBase64[]> {
    return this.pickImages$(limit, width, height).pipe(
      switchMap(photos => forkJoin(photos.map(({ path = '' }) => this.read$(path)))),
      defaultIfEmpty([]),
    );
  }

  private read$(path: string): Observable<PhotoWithBase64> {
    return this.fileSystem.readFileWithBase64Prefix$(path).pipe(
      map(dataUrl => ({
        base64: dataUrl.slice(dataUrl.indexOf(',') + 1),
        imageName: path.slice(path.lastIndexOf('/') + 1),
        displayImagePrefix: `${dataUrl.slice(0, dataUrl.indexOf(';'))};base64,`,
      })),
    );
  }
}
