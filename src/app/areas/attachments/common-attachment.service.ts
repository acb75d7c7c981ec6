import { Injectable, inject } from '@angular/core';
import { GalleryPhoto } from '@capacitor/camera';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AlertService } from '../../base/basics/alert.service';
import { ErrorService } from '../../base/basics/error.service';
import { failureText } from '../../base/basics/failure-text';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { translatable } from '../../base/basics/translatable';
import { CameraPluginService } from '../../base/device/camera-plugin.service';
import { NativeSettingsPluginService } from '../../base/device/native-settings-plugin.service';
import { Attachment } from '../files/attachment';
import { FileService } from '../files/file.service';

const FEWER = translatable('For the best results, try attaching fewer than 100 images.');
const NOT_SUPPORTED = translatable('One or more files were not attached because their file type is not supported.');
const FAILED = translatable(
  'There was a problem attaching your files. Please recheck your files and try again. If the problem persists, please contact your administrator.',
);

/**
 * What the technician reads. The keys are the codes that pages report, and the error messages of the device's photo
 * picker.
 */
const TOASTS: Record<string, string> = {
  UPLOADING_ATTACHMENT: translatable('Attachment changes started uploading.'),
  NO_ATTACHMENT: translatable('Unable to find the attachment.'),
  NOT_OPENED: translatable('Unable to open the attachment.'),
  NO_GALLERY_PERMISSION: translatable('The required permission for Gallery was not granted.'),
  NO_CAMERA_PERMISSION: translatable('The required permission for Camera was not granted.'),
  'User cancelled photos app': FEWER,
  'No images picked': FEWER,
  'No image picked': FEWER,
  'Error loading image': NOT_SUPPORTED,
  'Error processing image': NOT_SUPPORTED,
  'Unable to process bitmap': NOT_SUPPORTED,
  'Unable to convert image to jpeg': NOT_SUPPORTED,
};

/** Gets photos from the camera and the gallery, and makes attachments of them. */
@Injectable({ providedIn: 'root' })
export class CommonAttachmentService {
  private readonly alertService = inject(AlertService);
  private readonly cameraService = inject(CameraPluginService);
  private readonly errorService = inject(ErrorService);
  private readonly fileService = inject(FileService);
  private readonly logService = inject(LogService);
  private readonly nativeSettings = inject(NativeSettingsPluginService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** Takes a photo and gives it as a data URL. */
  async takeAPhotoWithCamera(): Promise<string | undefined> {
    try {
      const { camera = 'granted', photos } = await firstValueFrom(this.cameraService.checkAndRequestPermissions$());
      if (camera !== 'granted') await this.presentToast('NO_CAMERA_PERMISSION');
      else if (await this.isGalleryOpen(photos)) return await firstValueFrom(this.cameraService.getPhotoWithDataURL$());
    } catch (error) {
      this.logService.err('takeAPhotoWithCamera() gave no photo.', error);
    }
    return undefined;
  }

  async getAPhotoWithGallery(): Promise<GalleryPhoto[] | undefined> {
    try {
      const { photos } = await firstValueFrom(this.cameraService.checkAndRequestPermissions$(['photos']));
      if (!(await this.isGalleryOpen(photos))) return undefined;
      return await this.keep(await firstValueFrom(this.cameraService.pickImages$()));
    } catch (error) {
      this.logService.err('getAPhotoWithGallery() gave no photos.', error);
      await this.presentToast(failureText(error));
      return undefined;
    }
  }

  /**
   * Copies picked photos into a folder of the app. They may wait for days to be uploaded, and the device may delete its
   * own copies at any time.
   */
  private keep(photos: GalleryPhoto[]): Promise<GalleryPhoto[]> {
    return Promise.all(
      photos.map(async (photo, index) => {
        const name = this.createFileName(index, photo.format);
        return { ...photo, path: await this.fileService.copyFiles(name, name, photo.path!) };
      }),
    );
  }

  /** Whether the app has access to the whole gallery. The camera needs that, too, because it puts its photos there. */
  private async isGalleryOpen(permission = 'granted'): Promise<boolean> {
    if (permission === 'limited') await this.openDevicePhotoSettings();
    else if (permission !== 'granted') await this.presentToast('NO_GALLERY_PERMISSION');
    return permission === 'granted';
  }

  /**
   * Offers to open the settings, in which the technician can allow access to the whole gallery. `failure` is logged if
   * they can't be opened.
   */
  openDevicePhotoSettings(failure = this.errorService.errors.applicationDetailsOpenDeviceSettings): Promise<void> {
    return this.alertService.present({
      type: 'confirm',
      title: this.translate.instant('Enable Access'),
      message: this.translate.instant(
        "To enable access to your photo gallery, please select 'All Photos' within your Photo Library settings",
      ),
      proceedText: this.translate.instant('Open Photo Settings'),
      proceedHandler: () =>
        this.nativeSettings.applicationDetails$().subscribe({
          error: error => this.errorService.throw(failure, { error }),
        }),
    });
  }

  createImageAttachment(
    id: number | string | null,
    name: string,
    fileType: string,
    folderID: number | null,
    type: string,
    url: string,
  ): Attachment {
    const file = { id, name, fileType, folderID, type, url };
    return Object.assign(new Attachment(), file, { draft: true, isEditable: true });
  }

  /** The file type of a data URL, for example "jpeg". */
  getImageFileTypeFromImageData(dataURL: string): string {
    const mediaType = dataURL.split(';', 1)[0];
    return mediaType.slice(mediaType.indexOf('/') + 1);
  }

  createFileName(index: number, format: string): string {
    return `${Date.now()}-${index}.${format}`;
  }

  presentToast(message: string): Promise<void> {
    return this.toastService.presentToast(this.translate.instant(TOASTS[message] ?? FAILED));
  }
}
