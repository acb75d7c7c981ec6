import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { CameraPluginService, PhotoWithBase64 } from '../device/camera-plugin.service';
import { NativeSettingsPluginService } from '../device/native-settings-plugin.service';
import { AlertService } from '../shell/alert.service';
import { ErrorService } from '../shell/error.service';
import { LogService } from '../shell/log.service';
import { ToastService } from '../shell/toast.service';

/** Photos of the camera or the gallery, once the technician has granted access. None where anything fails. */
@Injectable({ providedIn: 'root' })
export class PhotoPickerService {
  private readonly alertService = inject(AlertService);
  private readonly camera = inject(CameraPluginService);
  private readonly errorService = inject(ErrorService);
  private readonly logService = inject(LogService);
  private readonly nativeSettings = inject(NativeSettingsPluginService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  async takePhoto(): Promise<PhotoWithBase64[]> {
    const refusal = this.translate.instant('The required permission for Camera was not granted.');
    if (!(await this.isGranted(refusal))) return [];
    return this.orNone(async () => [await firstValueFrom(this.camera.getPhotoWithBase64$())]);
  }

  async pickPhotos(limit: number): Promise<PhotoWithBase64[]> {
    const refusal = this.translate.instant('The required permission for Gallery was not granted.');
    if (!(await this.isGranted(refusal))) return [];
    return this.orNone(() => firstValueFrom(this.camera.pickImageWithBase64$(limit)));
  }

  private async isGranted(refusal: string): Promise<boolean> {
    const states = await firstValueFrom(this.camera.checkAndRequestPermissions$()).catch(error => {
      this.logService.err('checkAndRequestPermissions()', error);
      return undefined;
    });
    const isCameraGranted = states?.camera === 'granted';
    if (isCameraGranted && states.photos === 'granted') return true;
    if (isCameraGranted && states.photos === 'limited') await this.offerSettings();
    else await this.toastService.presentToast(refusal);
    return false;
  }

  private async offerSettings(): Promise<void> {
    await this.alertService.present({
      type: 'confirm',
      title: this.translate.instant('Enable Access'),
      message: this.translate.instant(
        "To enable access to your photo gallery, please select 'All Photos' within your Photo Library settings",
      ),
      proceedText: this.translate.instant('Open Photo Settings'),
      proceedHandler: () =>
        void this.nativeSettings.applicationDetails$().subscribe({
          error: error =>
            this.errorService.throw(this.errorService.errors.applicationDetailsLimitedPhotosAlert, { error }),
        }),
    });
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
