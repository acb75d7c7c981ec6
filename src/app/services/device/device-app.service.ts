import { Injectable } from '@angular/core';
import { Observable, of } from 'rxjs';

export interface DeviceInformation {
  platform: string;
  device: string;
  osVersion: string;
  appVersion: string;
  appInstallId: string;
  appName: string;
}

@Injectable({ providedIn: 'root' })
export class DeviceAppService {
  getDeviceInfo(): Observable<DeviceInformation> {
    return of({ platform: '', device: '', osVersion: '', appVersion: '', appInstallId: '', appName: '' });
  }

  isTablet(): boolean {
    return false;
  }
}
