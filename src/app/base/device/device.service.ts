import { Injectable } from '@angular/core';
import { Device, DeviceInfo } from '@capacitor/device';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class DeviceService {
  getInfo$(): Observable<DeviceInfo> {
    return native$('Device.getInfo$', () => Device.getInfo());
  }
}
