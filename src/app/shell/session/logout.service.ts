import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../base/basics/alert.service';
import { injectLater } from '../../base/basics/inject-lazily';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { PushNotificationControllerService } from '../notifications/push-notification-controller.service';
import { AppUserService } from './app-user.service';
import type { LoginService } from './login.service';

/** Logs the user out, and takes the app back to the login page. */
@Injectable({ providedIn: 'root' })
export class LogoutService {
  private readonly alertService = inject(AlertService);
  private readonly logService = inject(LogService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly loginService = injectLater(() => import('./login.service').then(m => m.LoginService));
  private readonly appUserService = inject(AppUserService);
  private readonly notifications = inject(PushNotificationControllerService);
  private readonly messages = inject(ApiMessageDbService);
  private readonly messageSender = inject(TimeSheetAPIMessageService);

  private isLoggingOut = false;

  async confirmLogout(): Promise<void> {
    const question = this.translate.instant(
      'You will lose all settings, drafts, and times not submitted... Are you sure you want to log out?',
    );
    const count = await this.messages.getCount().catch(error => this.logService.err('The queue can’t be read', error));
    const unsent = this.translate.instant('Changes that were never sent and will be lost: {{count}}', { count });
    await this.alertService.present({
      type: 'discard',
      title: this.translate.instant('Logout?'),
      message: count ? `${unsent}\n\n${question}` : question,
      proceedText: this.translate.instant('Yes'),
      proceedHandler: () => this.logout(),
    });
  }

  /** The message tells on the login page why the user was logged out without asking for it. */
  async logout(message?: string): Promise<void> {
    // Several requests may find at once that the session has expired. Only the first of them logs the user out.
    if (this.isLoggingOut) return;
    this.isLoggingOut = true;
    try {
      await this.alertService.dismiss();
      const loginService = await this.loginService();
      loginService.navParams = { isForcedLogout: !!message, errorMessage: message };
      const result = await loginService.performLogout(message);
      if (result.success) await this.leave(loginService);
      else if (result.message) await this.toastService.presentToast(result.message, ToastOptions.untilClosed());
    } finally {
      this.isLoggingOut = false;
    }
  }

  private async leave(loginService: LoginService): Promise<void> {
    this.notifications.unsubscribeNotification();
    this.messageSender.appLogout();
    await this.navController.navigateRoot('/login');
    // Forgets the parameters of the open page. Otherwise the next login would open the agenda at the day of the card
    // that showed last.
    this.navParamsService.navParams = {};
    await loginService.autocloseOverlays();
    await this.appUserService.setUser();
  }
}
