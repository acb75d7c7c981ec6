import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { Observable, forkJoin, map, of } from 'rxjs';
import { AppInfoService } from './app-info.service';
import { DeviceService } from './device.service';

export interface DeviceInformation {
  platform: string;
  device: string;
  osVersion: string;
  appVersion: string;
  appInstallId: string;
  appName: string;
}

const PLATFORMS: Record<string, string | undefined> = { android: 'Android', ios: 'iOS' };

/** What the support form and the settings page tell about this device. */
@Injectable({ providedIn: 'root' })
export class DeviceAppService {
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);
  private readonly deviceService = inject(DeviceService);
  private readonly appInfoService = inject(AppInfoService);

  getDeviceInfo(): Observable<DeviceInformation> {
    const unknown: string = this.translate.instant('N/A');
    if (!Capacitor.isNativePlatform())
      return of({
        platform: unknown,
        device: unknown,
        osVersion: unknown,
        appVersion: unknown,
        appInstallId: unknown,
        appName: unknown,
      });
    return forkJoin([this.deviceService.getInfo$(), this.appInfoService.getInfo$()]).pipe(
      map(([device, app]) => ({
        platform: PLATFORMS[device.platform] ?? unknown,
        device: device.model ? `${device.manufacturer} ${device.model}` : unknown,
        osVersion: device.osVersion || unknown,
        appVersion: app.version || unknown,
        appInstallId: app.id || unknown,
        appName: app.name || unknown,
      })),
    );
  }

  isTablet(): boolean {
    return this.platform.width() >= 768;
  }

  getDevicePlatform(): string | undefined {
    return PLATFORMS[Capacitor.getPlatform()];
  }
}
