import { Injectable, NgZone, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import {
  ActionPerformed,
  PermissionStatus,
  PushNotificationSchema,
  PushNotifications,
  RegistrationError,
  Token,
} from '@capacitor/push-notifications';
import { BehaviorSubject, Observable, switchMap } from 'rxjs';
import { environment } from '../../../environments/environment';
import { native$, notices$ } from './native';

/** The push service of the device. `PushNotificationControllerService` decides what becomes of a push. */
@Injectable({ providedIn: 'root' })
export class PushNotificationsService {
  private readonly zone = inject(NgZone);

  readonly isAvailable = environment.HAS_PUSH_NOTIFICATIONS && Capacitor.isNativePlatform();

  /** The token by which the push service knows this device. Empty until that service has answered a registration. */
  readonly token$ = new BehaviorSubject('');
  readonly tokenError$ = new BehaviorSubject('');
  /** Pushes that arrive while the app is open. */
  readonly notificationReceived$ = notices$<PushNotificationSchema>(this.zone, notice =>
    PushNotifications.addListener('pushNotificationReceived', notice),
  );
  /** Taps on a push. A tap that nobody listens to, such as one that starts the app, waits for the next subscriber. */
  readonly notificationAction$ = notices$<ActionPerformed>(this.zone, notice =>
    PushNotifications.addListener('pushNotificationActionPerformed', notice),
  );

  constructor() {
    if (!this.isAvailable) return;
    notices$<Token>(this.zone, notice => PushNotifications.addListener('registration', notice)).subscribe(({ value }) =>
      this.token$.next(value),
    );
    notices$<RegistrationError>(this.zone, notice =>
      PushNotifications.addListener('registrationError', notice),
    ).subscribe(({ error }) => this.tokenError$.next(error));
    // An iPhone can remove the app's notifications only once the app has registered since its start.
    this.register$().subscribe({ error: () => {} });
  }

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

  /** Registers this device with the push service, whose answer comes on `token$` or `tokenError$`. */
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
