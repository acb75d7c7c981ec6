import { Injectable } from '@angular/core';
import { LocalNotificationSchema, LocalNotifications, ScheduleResult } from '@capacitor/local-notifications';
import { Observable } from 'rxjs';
import { native$ } from './native';

@Injectable({ providedIn: 'root' })
export class LocalNotificationsService {
  schedule$(notification: LocalNotificationSchema): Observable<ScheduleResult> {
    return native$('PushNotifications.schedule$', () => LocalNotifications.schedule({ notifications: [notification] }));
  }
}
