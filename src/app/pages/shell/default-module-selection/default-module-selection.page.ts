import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import {
  IonCard,
  IonContent,
  IonHeader,
  IonIcon,
  IonItem,
  IonLabel,
  IonTitle,
  IonToolbar,
  NavController,
} from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { TimeSheetAPIMessageService } from '../../../services/queue/timesheet-api-message.service';
import { DEFAULT_MODULES, asDefault } from '../../../services/server/default-modules';
import { LoginService } from '../../../services/server/login.service';
import { ModuleCode } from '../../../services/server/user';
import { UserService } from '../../../services/server/user.service';
import { failureText } from '../../../services/shell/failure-text';
import { NavParamsService } from '../../../services/shell/nav-params.service';
import { PushNotificationControllerService } from '../../../services/shell/push-notification-controller.service';
import { ToastOptions, ToastService } from '../../../services/shell/toast.service';
import { translatable } from '../../../services/shell/translatable';

type DefaultModule = (typeof DEFAULT_MODULES)[number];

const MODULES: { code: ModuleCode; icon: string; title: string; explanation: string }[] = [
  {
    code: 'TS',
    icon: 'time-outline',
    ...translatable({ title: 'Timesheet', explanation: 'Record and manage your worked hours on the go' }),
  },
  {
    code: 'SA',
    icon: 'document-text-outline',
    ...translatable({ title: 'Quote and Sales', explanation: 'Create quotes and present them to your customers' }),
  },
  {
    code: 'SE',
    icon: 'construct-outline',
    ...translatable({ title: 'Service', explanation: 'Read and record your job information while you work' }),
  },
  {
    code: 'ST',
    icon: 'cube-outline',
    ...translatable({ title: 'Stock', explanation: 'Create stock purchase orders' }),
  },
];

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

  readonly modules = MODULES;

  private isLoading = false;

  async onModuleChange(code: ModuleCode): Promise<void> {
    if (this.isLoading) return;
    this.isLoading = true;
    await this.loadTabPage(DEFAULT_MODULES.find(module => module.code === code)!)
      .finally(() => this.loginService.unLoadingLogo())
      .finally(() => (this.isLoading = false))
      .catch(failure => this.showFailure(failure));
  }

  private async loadTabPage(module: DefaultModule): Promise<void> {
    // The last try's failure would stay on screen through this one.
    void this.toastService.dismissToast();
    await this.userService.update(asDefault(module));
    await this.loginService.loadingLogo(false);
    const result = await this.loginService.loadConfigData();
    if (!result.success) throw result;

    this.pushNotificationService.deviceRegisterSubscription();
    this.pushNotificationService.subscribeNotifications();
    await this.userService.onCurrentModuleChange();
    this.navParamsService.navParams = {};
    await this.navController.navigateRoot(module.address);
    if (module.recordsTime) this.timesheetApiMessageService.runTimsheetDataService();
  }

  private async showFailure(failure: unknown): Promise<void> {
    const text = failureText(failure);
    if (text) await this.toastService.presentToast(text, new ToastOptions(true));
  }
}
