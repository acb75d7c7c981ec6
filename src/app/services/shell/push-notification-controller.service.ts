import { Injectable } from '@angular/core';

/** Registers the device for notifications and answers them. Stays silent until messaging is set up. */
@Injectable({ providedIn: 'root' })
export class PushNotificationControllerService {
  newNotification = false;

  async requestNotificationPermission(): Promise<void> {}

  clearNotificationBadge(): void {}

  subscribeNotifications(): void {}

  unsubscribeNotification(): void {}

  async registerDevice(): Promise<boolean> {
    return false;
  }

  deviceRegisterSubscription(): void {}

  preventDeviceRegistration(): void {}
}
