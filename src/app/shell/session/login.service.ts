import { Injectable, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslateService } from '@ngx-translate/core';
import { Observable, defer, firstValueFrom } from 'rxjs';
import { AttachmentSaveApiDataService } from '../../areas/attachments/attachment-save-api-data.service';
import { AlertService } from '../../base/basics/alert.service';
import { failureText } from '../../base/basics/failure-text';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../base/basics/toast.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { AuthService } from '../../base/server/auth.service';
import { ConfigAPIService } from '../../base/server/config-api.service';
import { MobileSecurityGroupAPIService } from '../../base/server/mobile-security-group-api.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { StandardResponse, standardResponse } from '../../base/server/standard-response';
import { LoginDetails, User } from '../../base/server/user';
import { UserAPIService } from '../../base/server/user-api.service';
import { UserService } from '../../base/server/user.service';
import { LocalStoreService } from '../../base/store/local-store.service';
import { AssignedDataService } from '../download/assigned-data.service';
import { PushNotificationControllerService } from '../notifications/push-notification-controller.service';
import { PendoService } from '../reports/pendo.service';

/** What the login, change-domain and reset-password pages and a logout hand over to each other. */
export interface LoginNavParams {
  returnTo?: 'LoginPage' | 'ResetPassword';
  loginDetails?: LoginDetails;
  isForcedLogout?: boolean;
  errorMessage?: string;
}

export interface LoginResult extends StandardResponse {
  needsDefaultModule?: boolean;
}

/**
 * The tables that stay whole when a logout keeps unsent work: messages, photos, recorded and clocked time, entries that
 * aren't saved, and a card payment that isn't booked. In all other tables only drafts stay.
 */
const UNSENT_TABLES = [
  'APIMessages',
  'APIMessagesData',
  'IdempotencyKeys',
  'Attachments',
  'ScheduleBlockTS',
  'StoppedRecordings',
  'Clock-On/Off',
  'Running-Project',
  'State-Management',
  'Unsaved-Input',
];

/**
 * The tables that are empty once the server has everything. A row in them is unsent work, as is a draft in any other.
 */
const WORK_TABLES = [
  'APIMessages',
  'ScheduleBlockTS',
  'StoppedRecordings',
  'Running-Project',
  'State-Management',
  'Unsaved-Input',
];

/**
 * Logs in and out, and decides what the device keeps. The menu and an expired session call `LogoutService`, which also
 * leads to the login page.
 */
@Injectable({ providedIn: 'root' })
export class LoginService {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly alertService = inject(AlertService);
  private readonly assignedDataService = inject(AssignedDataService);
  private readonly attachmentSaveApiDataService = inject(AttachmentSaveApiDataService);
  private readonly authService = inject(AuthService);
  private readonly configAPIService = inject(ConfigAPIService);
  private readonly loadingService = inject(LoadingService);
  private readonly localStore = inject(LocalStoreService);
  private readonly log = inject(LogService);
  private readonly modalController = inject(ModalController);
  private readonly pendoService = inject(PendoService);
  private readonly popoverController = inject(PopoverController);
  private readonly pushNotifications = inject(PushNotificationControllerService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly securityGroupAPIService = inject(MobileSecurityGroupAPIService);
  private readonly timesheetAPIMessageService = inject(TimeSheetAPIMessageService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  navParams: LoginNavParams = {};

  /** `user` carries the typed password, which is stored nowhere. */
  performLogin$(user: User): Observable<LoginResult> {
    return defer(() => this.login(user));
  }

  private async login(user: User): Promise<LoginResult> {
    await this.loadingService.present({ content: this.translate.instant('Logging you in...') });
    try {
      const { username, password } = user.loginDetails.login;
      const tenant = this.userService.getBuildURL(user);
      await this.userService.endSession();
      await firstValueFrom(this.authService.authWithUsernameAndPassword$(username, password, `https://${tenant}`));
      if (!(await this.setUser(tenant))) return standardResponse();
      if (await this.securityGroupService.isCompatibleWithMobileApi()) {
        await this.securityGroupAPIService.downloadMobileSecurityGroup(false);
      }
      void this.securityGroupService.loadUserSecurityGroup();

      if (!(await this.userService.getDefaultModule())) return { success: true, message: '', needsDefaultModule: true };
      await this.loadingLogo();
      return await this.loadConfigData();
    } finally {
      await this.unLoadingLogo();
    }
  }

  /**
   * Stores who has logged in. Somebody else's data is deleted first, after a question if that loses unsent work. False
   * if the answer is no.
   */
  private async setUser(tenant: string): Promise<boolean> {
    // A login that was not completed may have left a company that this tenant doesn't have.
    await this.userService.update({ defaultCompany: {} });
    const server = await this.userAPIService.getCurrentUser();
    const dataOwner = this.userService.getDataOwner(server['Id'], tenant);
    const user = await this.userService.get();
    if (user?.dataOwner !== dataOwner) {
      if (user?.dataOwner) {
        if ((await this.localStore.holds(WORK_TABLES)) && !(await this.confirmLoss())) {
          await this.localStore.clearOnly(['OAuthToken']);
          return false;
        }
        await this.localStore.clear(['User', 'OAuthToken']);
        await this.attachmentSaveApiDataService.deleteFileFolder();
      }
      await this.userService.update({ dataOwner, deviceToken: '' });
    }
    await this.userAPIService.updateCurrentUser(null, server);
    return true;
  }

  private async confirmLoss(): Promise<boolean> {
    await this.loadingService.dismiss();
    const isConfirmed = await this.alertService.confirm({
      type: 'discard',
      title: this.translate.instant('Warning!'),
      message: this.translate.instant(
        "This phone holds somebody else's work that was never sent. It is lost if you log in.",
      ),
      proceedText: this.translate.instant('Log in all the same'),
    });
    if (isConfirmed) await this.loadingService.present({ content: this.translate.instant('Logging you in...') });
    return isConfirmed;
  }

  /** Downloads the company settings and the data of the modules. If that fails, the technician has been told why. */
  async loadConfigData(): Promise<StandardResponse> {
    try {
      await this.configAPIService.updateConfig();
      await this.assignedDataService.downloadAssignedData();
      return { success: true, message: '' };
    } catch (error) {
      this.log.err('loadConfigData() is failed', error);
      return standardResponse();
    }
  }

  /** A forced logout hands over its message as `silent`. It shows no loader, and keeps work that was never sent. */
  async performLogout(silent?: string): Promise<StandardResponse> {
    this.log.log('performLogout() is called');
    try {
      if (!silent) await this.loadingService.present({ content: this.translate.instant('Logging you out...') });
      const result = await this.clearData(!!silent);
      this.pendoService.teardownPendo();
      return result;
    } catch (error) {
      await this.toast.presentToast(failureText(error), ToastOptions.untilClosed());
      return standardResponse();
    } finally {
      await this.unLoadingLogo();
    }
  }

  async clearData(keepsUnsent = false): Promise<StandardResponse> {
    this.pushNotifications.newNotification = false;
    try {
      if (keepsUnsent) await this.timesheetAPIMessageService.completeMessages();
      await Promise.all([
        this.userService.clearData(),
        this.localStore.clear(['User', ...(keepsUnsent ? UNSENT_TABLES : [])], keepsUnsent),
        keepsUnsent || this.attachmentSaveApiDataService.deleteFileFolder(),
      ]);
    } catch (error) {
      this.log.err('clearData() is failed', error);
      return standardResponse();
    }
    await this.userService.vacuumDB();
    return { success: true, message: '' };
  }

  /** `update` replaces the text of the loader that shows. */
  async loadingLogo(update = true): Promise<void> {
    const content = this.translate.instant('Logged in. Getting tarVEX Mobile ready...');
    if (update) this.loadingService.updateContent(content);
    else await this.loadingService.present({ content });
  }

  async unLoadingLogo(): Promise<void> {
    await this.loadingService.dismiss();
  }

  async autocloseOverlays(): Promise<void> {
    for (const controller of [this.popoverController, this.actionSheetController, this.modalController]) {
      await (await controller.getTop())?.dismiss();
    }
  }
}
