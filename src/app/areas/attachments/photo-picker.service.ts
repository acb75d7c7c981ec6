import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { ErrorService } from '../../base/basics/error.service';
import { LogService } from '../../base/basics/log.service';
import { CameraPluginService, PhotoWithBase64 } from '../../base/device/camera-plugin.service';
import { CommonAttachmentService } from './common-attachment.service';

/**
 * Gets photos from the camera or the gallery, once the technician has granted access to both. Gives none if anything
 * fails.
 */
@Injectable({ providedIn: 'root' })
export class PhotoPickerService {
  private readonly camera = inject(CameraPluginService);
  private readonly commonAttachmentService = inject(CommonAttachmentService);
  private readonly errorService = inject(ErrorService);
  private readonly logService = inject(LogService);

  async takePhoto(): Promise<PhotoWithBase64[]> {
    if (!(await this.isGranted())) return [];
    return this.orNone(async () => [await firstValueFrom(this.camera.getPhotoWithBase64$())]);
  }

  async pickPhotos(limit: number): Promise<PhotoWithBase64[]> {
    if (!(await this.isGranted())) return [];
    return this.orNone(() => firstValueFrom(this.camera.pickImageWithBase64$(limit)));
  }

  /** Whether the technician has granted access to both. If not, he is told what is missing. */
  private async isGranted(): Promise<boolean> {
    const states = await firstValueFrom(this.camera.checkAndRequestPermissions$()).catch(error => {
      this.logService.err('checkAndRequestPermissions()', error);
      return undefined;
    });
    if (states?.camera !== 'granted') await this.commonAttachmentService.presentToast('NO_CAMERA_PERMISSION');
    else if (states.photos === 'limited') {
      const { applicationDetailsLimitedPhotosAlert } = this.errorService.errors;
      await this.commonAttachmentService.openDevicePhotoSettings(applicationDetailsLimitedPhotosAlert);
    } else if (states.photos !== 'granted') await this.commonAttachmentService.presentToast('NO_GALLERY_PERMISSION');
    else return true;
    return false;
  }

  private async orNone(work: () => Promise<PhotoWithBase64[]>): Promise<PhotoWithBase64[]> {
    try {
      return await work();
    } catch (error) {
      this.logService.err('No photo', error);
      return [];
    }
  }
}
