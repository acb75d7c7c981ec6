import { Injectable } from '@angular/core';
import { Geolocation, PermissionStatus, Position } from '@capacitor/geolocation';
import { Observable, of, switchMap, throwError, timeout } from 'rxjs';
import { native$ } from './native';

const TIME_LIMIT = 10_000;
const GET_POSITION = 'Geolocation.getCurrentPosition$';

@Injectable({ providedIn: 'root' })
export class GeolocationPluginService {
  getCurrentPosition$(): Observable<Position> {
    return native$(GET_POSITION, () => Geolocation.getCurrentPosition({ timeout: TIME_LIMIT })).pipe(
      // A second time limit, because the plugin's own one doesn't run while the user is asked to turn location on.
      timeout({ first: TIME_LIMIT, with: () => throwError(() => new Error(`NotNativePlatform - ${GET_POSITION}`)) }),
    );
  }

  /** Fails while the device's location is turned off. */
  checkPermissions$(): Observable<PermissionStatus> {
    return native$('Geolocation.checkPermissions$', () => Geolocation.checkPermissions());
  }

  requestPermissions$(): Observable<PermissionStatus> {
    return native$('Geolocation.requestPermissions$', () => Geolocation.requestPermissions());
  }

  checkAndRequestPermissions$(): Observable<PermissionStatus> {
    return this.checkPermissions$().pipe(
      switchMap(status =>
        status?.location === 'prompt' || status?.coarseLocation === 'prompt' ? this.requestPermissions$() : of(status),
      ),
    );
  }
}
