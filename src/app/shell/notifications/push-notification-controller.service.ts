import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { PushNotificationSchema } from '@capacitor/push-notifications';
import { ModalController } from '@ionic/angular/modal-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { Observable, ObservableInput, Subscription, filter, firstValueFrom, from, timeout } from 'rxjs';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { ToastService } from '../../base/basics/toast.service';
import { BadgeService } from '../../base/device/badge.service';
import { LocalNotificationsService } from '../../base/device/local-notifications.service';
import { PushNotificationsService } from '../../base/device/push-notifications.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';
import { NotificationDeviceAPIService } from './notification-device-api.service';

/** What the office sends along with a notification. */
interface OfficeData {
  type?: string;
  title?: string;
  message?: string;
}

interface TappedNotification extends OfficeData {
  /** Some phones hand the data over as JSON text. */
  data?: OfficeData | string | null;
}

const FIREBASE_REGISTRATION_RETRY_INTERVAL = 30_000;
const SALES_AGENDA = '/tabs/agenda';
const AGENDAS = ['/service-tabs/service-agenda', '/timesheet-tabs/agenda-ts', SALES_AGENDA];

/**
 * Registers the device for push notifications, and answers them: it shows a message of the office, or has the agenda
 * refreshed after a change of the schedule. What fails here is only logged.
 */
@Injectable({ providedIn: 'root' })
export class PushNotificationControllerService {
  private readonly pushNotifications = inject(PushNotificationsService);
  private readonly localNotifications = inject(LocalNotificationsService);
  private readonly badge = inject(BadgeService);
  private readonly notificationDeviceAPI = inject(NotificationDeviceAPIService);
  private readonly userService = inject(UserService);
  private readonly commonService = inject(CommonService);
  private readonly eventService = inject(EventService);
  private readonly toastService = inject(ToastService);
  private readonly logService = inject(LogService);
  private readonly translate = inject(TranslateService);
  private readonly modalController = inject(ModalController);
  private readonly platform = inject(Platform);
  private readonly router = inject(Router);

  /** Whether the sales agenda still has to show a changed schedule. */
  newNotification = false;

  private subscriptions = new Subscription();
  private hasTapped = false;

  async requestNotificationPermission(): Promise<void> {
    if (!this.pushNotifications.isAvailable) return;
    await this.attempt(
      'requestNotificationPermission() fcm.requestPermissions$ failed.',
      this.pushNotifications.requestPermissions$(),
    );
  }

  /** Clears the badge now, and whenever the technician comes back to the app. */
  clearNotificationBadge(): void {
    if (!this.pushNotifications.isAvailable) return;
    void this.setBadge(0);
    this.platform.resume.subscribe(() => this.setBadge(0));
  }

  setBadge(count: number): Promise<void> {
    return this.attempt('setBadge() badge.set$ failed.', this.badge.set$(count));
  }

  subscribeNotifications(): void {
    if (!this.pushNotifications.isAvailable) return;
    this.unsubscribeNotification();
    this.subscriptions = new Subscription();
    this.listen(this.pushNotifications.token$, token => this.followToken(token));
    this.listen(this.pushNotifications.notificationReceived$, notification => this.showWhileOpen(notification));
    this.listen(this.pushNotifications.notificationAction$, ({ notification }) => {
      void this.setBadge(0);
      return this.answerTap(notification.id, notification);
    });
    this.listen(this.localNotifications.notificationAction$, ({ notification: { id, title, extra } }) =>
      this.answerTap(id, { title, data: extra }),
    );
  }

  unsubscribeNotification(): void {
    this.subscriptions.unsubscribe();
  }

  /** Registers as soon as the push service has a token for this device, however long that takes. */
  deviceRegisterSubscription(): void {
    void this.registerDevice(Infinity);
  }

  /** Registers this device at the server, so that it gets this employee's notifications. Gives up after a logout. */
  async registerDevice(retries = 5): Promise<boolean> {
    if (!this.pushNotifications.isAvailable) return false;
    const { logouts } = this.userService;
    const hasLoggedOut = () => this.userService.logouts !== logouts;
    try {
      let token = '';
      for (let left = retries; !token && left >= 0 && !hasLoggedOut(); left--) token = await this.getToken();
      const user = await this.userService.get();
      if (!token || !user?.employeeId || hasLoggedOut()) return false;

      const { employeeId, deviceToken } = user;
      await this.notificationDeviceAPI.registerDeviceToken({ employeeId, token });
      // The notifications that still show were sent to whoever used the device before.
      if (!deviceToken) await this.removeShown();
      if (hasLoggedOut()) return false;
      await this.userService.update({ deviceToken: token });
      // The push service may have replaced the token while the server was registering it.
      void this.attempt('registerDevice() updateDeviceToken failed.', this.replaceToken(employeeId, token));
      return true;
    } catch (error) {
      this.logService.log('registerDevice() failed.', error);
      return false;
    }
  }

  async onNotificationTap(notification: TappedNotification): Promise<void> {
    const data = readData(notification.data);
    if ((data?.type || notification.type) === 'EmployeeMessage') return this.showMessage(data ?? notification);

    this.newNotification = true;
    const { url } = this.router;
    if (AGENDAS.includes(url)) {
      this.eventService.publish('EVENT_NOTIIFCATION_RECEIEVED');
      if (url === SALES_AGENDA) this.newNotification = false;
    } else {
      await this.commonService.sleep(100);
      await this.toastService.presentToast(this.translate.instant('Schedule will update'));
    }
  }

  private listen<T>(notices$: Observable<T>, answer: (notice: T) => Promise<void>): void {
    this.subscriptions.add(
      notices$.subscribe(notice => this.attempt('subscribeNotifications() failed.', answer(notice))),
    );
  }

  private async answerTap(id: string | number, notification: TappedNotification): Promise<void> {
    const mayBeRepeated = this.platform.is('android') && !this.hasTapped;
    this.hasTapped = true;
    const user = await this.userService.get();
    if (mayBeRepeated && user?.firstTap === id) return;
    await Promise.all([
      mayBeRepeated && this.userService.update({ firstTap: id }),
      user?.deviceToken && this.onNotificationTap(notification),
    ]);
  }

  private async showMessage({ title, message }: OfficeData): Promise<void> {
    const { MessageComponent } = await import('../../components/message/message.component');
    const modal = await this.modalController.create({
      component: MessageComponent,
      componentProps: {
        title: title || this.translate.instant('Message'),
        message: this.commonService.makeHtmlSafeTextWithNewLines(message ?? ''),
      },
    });
    await modal.present();
  }

  /** The system shows no push notification while the app is open, so the app shows a local one with the same text. */
  private async showWhileOpen({ title, body, data }: PushNotificationSchema): Promise<void> {
    if (!(await this.userService.get())?.deviceToken) return;
    await this.removeShown();
    await this.attempt(
      'subscribeNotifications() localNotifications.schedule$ failed.',
      this.localNotifications.schedule$({
        id: Math.floor(Math.random() * 10_001),
        title: data?.title || title || '',
        body: data?.message || body || '',
        extra: data,
        foreground: true,
        // The notification needn't be exact to the second. If it had to be, Android would first open its settings, for
        // the right to set alarms.
        isExactNotification: false,
      }),
    );
  }

  private removeShown(): Promise<void> {
    return this.attempt(
      'subscribeNotifications() fcm.removeAllDeliveredNotifications$ failed.',
      this.pushNotifications.removeAllDeliveredNotifications$(),
    );
  }

  /**
   * Tells the server when the push service has given this device another token. If that fails, the next start of the
   * app tries again.
   */
  private async followToken(token: string): Promise<void> {
    const user = await this.userService.get();
    if (token && user?.deviceToken && token !== user.deviceToken)
      await this.replaceToken(user.employeeId, user.deviceToken);
  }

  private async replaceToken(employeeId: number, oldToken: string): Promise<void> {
    const { logouts } = this.userService;
    const token = this.pushNotifications.token$.value;
    await this.notificationDeviceAPI.updateDeviceToken({ employeeId, token, oldToken });
    if (this.userService.logouts === logouts) await this.userService.update({ deviceToken: token });
  }

  /** The push service answers a registration some time later, or never. */
  private async getToken(): Promise<string> {
    await this.attempt('registerDevice() fcm.register$ failed.', this.pushNotifications.register$());
    try {
      return await firstValueFrom(
        this.pushNotifications.token$.pipe(
          filter(token => !!token),
          timeout(FIREBASE_REGISTRATION_RETRY_INTERVAL),
        ),
      );
    } catch {
      this.logService.log('registerDevice() fcm.token$ failed.', this.pushNotifications.tokenError$.value);
      return '';
    }
  }

  private async attempt(failure: string, action: ObservableInput<unknown>): Promise<void> {
    try {
      await firstValueFrom(from(action));
    } catch (error) {
      this.logService.log(failure, error);
    }
  }
}

/** Data that isn't valid JSON counts as none. */
function readData(data: TappedNotification['data']): OfficeData | null | undefined {
  if (typeof data !== 'string') return data;
  try {
    return JSON.parse(data);
  } catch {
    return null;
  }
}
