import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { ObservableInput, firstValueFrom, from } from 'rxjs';
import { AttachmentUploadsService } from '../../areas/attachments/attachment-uploads.service';
import { TasksAPIService } from '../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { FIRST_PAGE_TIME } from '../../base/basics/first-page-time';
import { LanguageService } from '../../base/basics/language.service';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { SplashPluginService } from '../../base/device/splash-plugin.service';
import { StatusBarPluginService } from '../../base/device/status-bar-plugin.service';
import { TextSizeService } from '../../base/device/text-size.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MESSAGE_KINDS } from '../../base/queue/message-kinds';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { CommonService } from '../../base/server/common.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { DBConnectionService } from '../../base/store/db-connection.service';
import { SetupDownloadService } from '../download/setup-download.service';
import { PushNotificationControllerService } from '../notifications/push-notification-controller.service';
import { PendoService } from '../reports/pendo.service';
import { AppEventsService } from './app-events.service';
import { AppUserService } from './app-user.service';
import { DataUpgradeService } from './data-upgrade.service';
import { ModuleNavigationService } from './module-navigation.service';
import { SideMenuService } from './side-menu.service';

const STATUS_BAR_COLOR = '#1565C0';
/** How long the check for a session may take before a loader shows, in milliseconds. */
const LOADER_DELAY = 500;

/** Brings the app up while the router already shows the first page. A step that fails doesn't stop the next. */
@Injectable({ providedIn: 'root' })
export class StartUpService {
  private readonly platform = inject(Platform);
  private readonly translate = inject(TranslateService);
  private readonly commonService = inject(CommonService);
  private readonly statusBar = inject(StatusBarPluginService);
  private readonly splash = inject(SplashPluginService);
  private readonly dbConnection = inject(DBConnectionService);
  private readonly dataUpgrades = inject(DataUpgradeService);
  private readonly apiMessages = inject(ApiMessageDbService);
  private readonly messageKinds = inject(MESSAGE_KINDS);
  private readonly messageSender = inject(TimeSheetAPIMessageService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly attachmentUploads = inject(AttachmentUploadsService);
  private readonly tasksAPIService = inject(TasksAPIService);
  private readonly tasksDBService = inject(TasksDBService);
  private readonly userService = inject(UserService);
  private readonly appUserService = inject(AppUserService);
  private readonly appEvents = inject(AppEventsService);
  private readonly languageService = inject(LanguageService);
  private readonly sideMenuService = inject(SideMenuService);
  private readonly moduleNavigation = inject(ModuleNavigationService);
  private readonly setupDownload = inject(SetupDownloadService);
  private readonly notifications = inject(PushNotificationControllerService);
  private readonly loadingService = inject(LoadingService);
  private readonly textSize = inject(TextSizeService);
  private readonly pendoService = inject(PendoService);
  private readonly logService = inject(LogService);

  private askForLogin!: () => void;
  /** Resolves when the login page is needed, because there is no session or its page can't be opened. */
  readonly needsLogin = new Promise<void>(resolve => (this.askForLogin = resolve));

  async run(): Promise<void> {
    // Listens before anything else starts, so that the links of the first page work at once.
    this.appEvents.subscribe();
    await this.platform.ready();
    if (this.platform.is('android')) {
      this.logPauses();
      void this.attempt('TextSizeService.adopt$', this.textSize.adopt$());
    }
    void this.notifications.requestNotificationPermission();
    this.notifications.clearNotificationBadge();

    // A failure is ignored: it happens at every start on an iPhone that never had the older store, and in a browser.
    await firstValueFrom(this.dbConnection.migrateOlderStore$()).catch(() => undefined);
    await this.attempt('DBConnectionService.connectdb$', this.dbConnection.connectdb$());

    void this.logService.init(this.logService.getLoggingConfig());
    this.languageService.setLanguage();
    void this.sideMenuService.setMenuItems();
    const user = await this.appUserService.setUser();
    this.uncover();
    await this.attempt('runIncrements()', this.dataUpgrades.runIncrements());
    // Queues attachments that the app had no time to queue. A page that was opened before would show them as they were.
    await this.attempt('AttachmentUploadsService.resume', this.attachmentUploads.resume());

    // A loader that already shows belongs to somebody who is logging in, and has to stay.
    const hasOwnLoader = !this.loadingService.isShown();
    const content = this.translate.instant('Checking if there is an active session...');
    const loader = setTimeout(() => this.loadingService.present({ content }), LOADER_DELAY);
    try {
      if (await this.userService.isLoggedIn()) await this.resumeSession(user);
      else if (!(await this.moduleNavigation.askForModule())) this.askForLogin();
    } catch (error) {
      this.logService.err('The session could not be resumed.', error);
      this.askForLogin();
    }
    clearTimeout(loader);
    if (hasOwnLoader) await this.loadingService.dismiss();

    await this.commonService.sleep(FIRST_PAGE_TIME);
    this.sideMenuService.isDrawn = true;
    void this.attempt('IdempotencyKeys.cleanUpOldRecords$', this.cleanUpKeys());
    void this.attempt('TasksAPIService.triggerSync', this.tasksAPIService.triggerSync());
    // Loads the message classes before the first change needs them. Otherwise that change would wait for them, and by
    // then the record might say something else.
    await this.attempt('MessageKinds.load', this.messageKinds.load());
  }

  private async resumeSession(user: User | null): Promise<void> {
    await this.attempt('Pendo.intializePendo$', this.pendoService.intializePendo$());
    this.notifications.subscribeNotifications();
    if (!user?.deviceToken) void this.notifications.registerDevice();
    // Reads ahead what an agenda asks for first. By then the phone is busy making the page.
    void this.setupDownload.getIsServiceDownloaded();
    this.moduleNavigation.openLastPage().catch(error => {
      this.logService.err('The last page could not be opened.', error);
      this.askForLogin();
    });
    // Nothing waits for this check: the page shows meanwhile, and a loader over it would block the back button.
    void this.attempt('ApiMessages.clearTimesheetIgnoredMessages', this.checkMessages());
  }

  private async checkMessages(): Promise<void> {
    await this.apiMessages.clearTimesheetIgnoredMessages();
    await this.messageSender.checkFailedMessages();
  }

  private async cleanUpKeys(): Promise<void> {
    const newTasks = await this.tasksDBService.getIds({ filters: { tarVEXId: null } });
    await firstValueFrom(this.idempotencyKeys.cleanUpOldRecords$([...(await this.apiMessages.getIds()), ...newTasks]));
  }

  private uncover(): void {
    if (this.platform.is('ios'))
      void this.attempt('StatusBar.setOverlaysWebView$', this.statusBar.setOverlaysWebView$({ overlay: true }));
    void this.attempt('StatusBar.setBackgroundColor$', this.statusBar.setBackgroundColor$({ color: STATUS_BAR_COLOR }));
    void this.attempt('SplashScreen.hide$', this.splash.hide$());
  }

  private async attempt(name: string, action: ObservableInput<unknown>): Promise<void> {
    try {
      await firstValueFrom(from(action));
    } catch (error) {
      this.logService.err(`${name} failed.`, error);
    }
  }

  private logPauses(): void {
    const log = (text: string) => {
      this.logService.log(text);
      console.log(text);
    };
    this.platform.resume.subscribe(() => log('Platform resume'));
    this.platform.pause.subscribe(() => log('Platform pause'));
  }
}
