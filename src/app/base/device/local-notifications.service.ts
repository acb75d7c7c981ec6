import { Injectable, NgZone, inject } from '@angular/core';
import {
  ActionPerformed,
  LocalNotificationSchema,
  LocalNotifications,
  ScheduleResult,
} from '@capacitor/local-notifications';
import { Observable } from 'rxjs';
import { native$, notices$ } from './native';

@Injectable({ providedIn: 'root' })
export class LocalNotificationsService {
  /** Taps on a notification. A tap that nobody listens to waits for the next subscriber. */
  readonly notificationAction$ = notices$<ActionPerformed>(inject(NgZone), notice =>
    LocalNotifications.addListener('localNotificationActionPerformed', notice),
  );

  schedule$(notification: LocalNotificationSchema): Observable<ScheduleResult> {
    return native$('PushNotifications.schedule$', () => LocalNotifications.schedule({ notifications: [notification] }));
  }
}
