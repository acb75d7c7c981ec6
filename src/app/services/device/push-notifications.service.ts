import { Injectable } from '@angular/core';
import { PermissionStatus, PushNotifications } from '@capacitor/push-notifications';
import { Observable, switchMap } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class PushNotificationsService {
  checkPermissions$(): Observable<PermissionStatus> {
    return native$('PushNotifications.checkPermissions$', () => PushNotifications.checkPermissions());
  }

  requestPermissions$(): Observable<PermissionStatus> {
    return this.checkPermissions$().pipe(
      switchMap(({ receive }) => {
        if (receive === 'denied') throw new Error('NotNativePlatform - PushNotifications.requestPermissions$');
        return PushNotifications.requestPermissions();
      }),
    );
  }

  register$(): Observable<void> {
    return native$('PushNotifications.register$', () => PushNotifications.register());
  }

  /** Clears what the system shows of this app's notifications. */
  removeAllDeliveredNotifications$(): Observable<void> {
    return native$('PushNotifications.removeAllDeliveredNotifications$', () =>
      PushNotifications.removeAllDeliveredNotifications(),
    );
  }
}
