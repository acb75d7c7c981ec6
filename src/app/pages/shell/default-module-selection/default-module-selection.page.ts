/*
 * Stores the chosen default module with the user, loads the configuration and then opens that
 * module as the new root page. A choice goes to onModuleChange, which admits one run at a time and
 * leaves the steps to loadTabPage. A failure of those steps, whether thrown or returned, ends in
 * showFailure. The choice is stored before anything is loaded, so it outlives a failed load until
 * the next attempt overwrites it.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { failureText } from '../../../base/basics/failure-text';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { TimeSheetAPIMessageService } from '../../../base/queue/timesheet-api-message.service';
import { ModuleCode } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { PushNotificationControllerService } from '../../../shell/notifications/push-notification-controller.service';
import { DEFAULT_MODULES, ModuleEntry, asDefault } from '../../../shell/session/default-modules';
import { LoginService } from '../../../shell/session/login.service';

/**
 * Taken by position: if the order of DEFAULT_MODULES changes, these names point at the wrong
 * entries.
 */
const [SALES, TIMESHEET, SERVICE, STOCK] = DEFAULT_MODULES;

/** Asks, after the first login, for the module that the app opens from now on. */
@Component({
  selector: 'default-module-selection',
  templateUrl: './default-module-selection.page.html',
  styleUrl: './default-module-selection.page.scss',
  imports: [IonCard, IonContent, IonHeader, IonIcon, IonItem, IonLabel, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DefaultModuleSelectionPage {
  private readonly loginService = inject(LoginService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly pushNotificationService = inject(PushNotificationControllerService);
  private readonly timesheetApiMessageService = inject(TimeSheetAPIMessageService);
  private readonly toastService = inject(ToastService);
  private readonly userService = inject(UserService);

  /**
   * The order for the page, with TIMESHEET ahead of SALES, unlike in DEFAULT_MODULES.
   */
  readonly modules = [TIMESHEET, SALES, SERVICE, STOCK];

  private isLoading = false;

  async onModuleChange(code: ModuleCode): Promise<void> {
    // Check and set happen without an await in between, so a quick second tap cannot start a
    // second run.
    if (this.isLoading) return;
    this.isLoading = true;
    // The code has to occur in DEFAULT_MODULES, since the result of find is used unchecked. The
    // logo is removed first and the flag reset next, even if removing the logo fails. The catch
    // comes last, so it covers both steps, and a new choice is possible while the toast is being
    // presented.
    await this.loadTabPage(DEFAULT_MODULES.find(module => module.code === code)!)
      .finally(() => this.loginService.unLoadingLogo())
      .finally(() => (this.isLoading = false))
      .catch(failure => this.showFailure(failure));
  }

  private async loadTabPage(module: ModuleEntry): Promise<void> {
    // Closes the message of the last try, which would still show during this one.
    void this.toastService.dismissToast();
    await this.userService.update(asDefault(module));
    await this.loginService.loadingLogo(false);
    const result = await this.loginService.loadConfigData();
    // Turns a returned failure into a thrown one, so that it takes the same way as a rejected call
    // and the steps below are skipped.
    if (!result.success) throw result;

    this.pushNotificationService.deviceRegisterSubscription();
    this.pushNotificationService.subscribeNotifications();
    await this.userService.onCurrentModuleChange();
    // Emptied before the navigation, so that the module does not start with parameters left by
    // another page.
    this.navParamsService.navParams = {};
    await this.navController.navigateRoot(module.address);
    this.timesheetApiMessageService.runTimsheetDataService();
  }

  private async showFailure(failure: unknown): Promise<void> {
    const text = failureText(failure);
    // Without a text, as after a result with an empty message, the failure passes silently.
    if (text) await this.toastService.presentToast(text, ToastOptions.untilClosed());
  }
}
