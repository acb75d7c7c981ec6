/*
 * Takes the user's entries, logs him in and opens his default module. `user` is a working copy of
 * the stored record: entering the page loads it and fills the form, and each change of the form is
 * copied back into it. `login()` checks the network, stores the details, sends the request and
 * then navigates, while failures on that path end as a toast. `LoginService.navParams` carries
 * login details in from the domain page and out to the pages opened from here.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { EventService } from '../../../base/basics/event.service';
import { failureText } from '../../../base/basics/failure-text';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { DeviceAppService } from '../../../base/device/device-app.service';
import { NetworkService } from '../../../base/device/network.service';
import { TimeSheetAPIMessageService } from '../../../base/queue/timesheet-api-message.service';
import { User } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { LoginWarningMessageBoxComponent } from '../../../components/login-warning-message-box/login-warning-message-box.component';
import { SetupDownloadService } from '../../../shell/download/setup-download.service';
import { PushNotificationControllerService } from '../../../shell/notifications/push-notification-controller.service';
import { PendoService } from '../../../shell/reports/pendo.service';
import { DEFAULT_MODULES } from '../../../shell/session/default-modules';
import { LoginService } from '../../../shell/session/login.service';
import { createDomainForm } from '../domain-input/domain-form';
import { DomainInputComponent } from '../domain-input/domain-input.component';

@Component({
  selector: 'page-login',
  templateUrl: './login.page.html',
  styleUrl: './login.page.scss',
  imports: [
    DomainInputComponent,
    IonButton,
    IonContent,
    IonInput,
    LoginWarningMessageBoxComponent,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LoginPage implements ViewWillEnter, ViewWillLeave {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly deviceAppService = inject(DeviceAppService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly pendoService = inject(PendoService);
  private readonly platform = inject(Platform);
  private readonly pushNotificationService = inject(PushNotificationControllerService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly timesheetApiMessageService = inject(TimeSheetAPIMessageService);
  private readonly toastService = inject(ToastService);
  private readonly userService = inject(UserService);

  /**
   * The `navParams` of this service say why the user was logged out, even if his session ends while the page is open.
   */
  protected readonly loginService = inject(LoginService);

  readonly termsUrl = environment.TERMS_URL;
  readonly loginForm = new FormGroup({
    username: new FormControl('', { nonNullable: true, validators: [Validators.required] }),
    password: new FormControl('', { nonNullable: true, validators: [Validators.required] }),
    domainFormGroup: createDomainForm(),
  });

  /**
   * Serves until the stored record is read, and stays in use if there is none or it can't be read.
   */
  user: User = this.userService.create();
  version = '';

  /**
   * Makes `storeUser()` replace the record instead of updating it.
   */
  private isStoredUserUnreadable = false;
  private isLoggingIn = false;

  constructor() {
    // Values set from code arrive here too, not just typed ones. Clearing the password on leaving
    // therefore clears it in `user` as well.
    this.loginForm.valueChanges.subscribe(() => this.copyEntries());
  }

  /**
   * Ionic calls this on each entry, also when the user comes back to a page that was kept. That is
   * how a domain changed on another page gets in.
   */
  async ionViewWillEnter(): Promise<void> {
    await this.platform.ready();
    await this.initialiseLogin();
  }

  ionViewWillLeave(): void {
    this.loginForm.controls.password.setValue('');
    // Makes the fields count as untouched, so that the next entry may fill them again.
    this.loginForm.markAsPristine();
    this.loginForm.markAsUntouched();
  }

  async login(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    // There is no `await` between this check and setting the flag, so of two taps that waited for
    // the network together just one gets through.
    if (this.isLoggingIn) return;
    this.isLoggingIn = true;
    await this.loginOnline()
      .finally(() => (this.isLoggingIn = false))
      .catch(failure => this.showFailure(failure));
  }

  async presentModal(kind: 'ResetPassword' | 'ChangeDomain'): Promise<void> {
    // Also drops a logout message, as the new parameters have no `errorMessage`. This happens even
    // if the network check below then keeps the user here. Changing the domain needs no
    // connection.
    this.loginService.navParams = { returnTo: 'LoginPage', loginDetails: this.user.loginDetails };
    if (kind === 'ResetPassword' && !(await this.networkService.ensureOnline())) return;
    await this.navController.navigateForward(kind === 'ChangeDomain' ? '/change-domain' : '/reset-password');
  }

  launch(address: string): void {
    this.eventService.publish('EVENT_BROWSER_LAUNCH', address);
  }

  private async initialiseLogin(): Promise<void> {
    const { loginDetails } = this.loginService.navParams;
    try {
      const stored = await this.userService.get();
      // The copy keeps the entries of the form from altering the object that the service returned.
      if (stored) this.user = structuredClone(stored);
      if (loginDetails) this.user.loginDetails = loginDetails;
      // Details brought back from the domain page are saved at once, and so is a first record.
      // Otherwise entering the page writes nothing.
      if (!stored || loginDetails) await this.userService.update({ loginDetails: this.user.loginDetails });
    } catch (failure) {
      this.isStoredUserUnreadable = true;
      this.logService.err('initialiseLogin() reading the user failed.', failure);
    }
    this.fillForm();
    // Kept apart from the reading of the user, so that a missing version neither marks the record
    // as unreadable nor stops the login.
    try {
      const { appVersion } = await firstValueFrom(this.deviceAppService.getDeviceInfo());
      this.version = this.user.appVersion = appVersion;
    } catch (failure) {
      this.logService.err('initialiseLogin() deviceApp.getDeviceInfo failed.', failure);
    }
  }

  /** Fills in the stored user, except where something was typed while the record was read. */
  private fillForm(): void {
    // Both values must be read before the first `setValue()`. That call triggers `copyEntries()`,
    // which writes the form's old build identifier into these very details: with 'riverbend'
    // stored and the field still empty, it would be lost.
    const { username, buildIdentifier } = this.user.loginDetails.login;
    const { controls } = this.loginForm;
    if (controls.username.pristine) controls.username.setValue(username);
    if (controls.domainFormGroup.pristine) controls.domainFormGroup.setValue({ buildIdentifier });
    // Needed when both fields were typed in: no `setValue()` runs then, and the freshly loaded
    // `user` would miss the entries.
    this.copyEntries();
  }

  /**
   * Normalises the entries on the way into `user` and leaves the form alone, so nothing changes
   * under the user's fingers. 'Riverbend' is copied as 'riverbend' and 'priya ' as 'priya', while
   * the password is taken exactly as typed.
   */
  private copyEntries(): void {
    const { username, password, domainFormGroup } = this.loginForm.getRawValue();
    const buildIdentifier = domainFormGroup.buildIdentifier.toLowerCase();
    // A phone's keyboard adds a blank after a name that it has suggested.
    Object.assign(this.user.loginDetails.login, { username: username.trim(), password, buildIdentifier });
  }

  private async loginOnline(): Promise<void> {
    // Removes the messages of the last try and of a logout, which would still show during this login.
    this.loginService.navParams = {};
    void this.toastService.dismissToast();
    await this.storeUser();
    await this.setupDownloadService.store({
      isSalesDownloaded: false,
      isTimesheetDownloaded: false,
      isServiceDownloaded: false,
      isAssetsDataDownloaded: false,
      isStockDataDownloaded: false,
    });
    const result = await firstValueFrom(this.loginService.performLogin$(this.user));
    // A refusal arrives as an ordinary result. Throwing it sends it the same way as a failed
    // request, to `showFailure()`.
    if (!result.success) throw result;

    await firstValueFrom(this.pendoService.intializePendo$());
    if (result.needsDefaultModule) await this.navController.navigateForward('/default-module-selection');
    else await this.openDefaultModule();
  }

  private async storeUser(): Promise<void> {
    const lastRefreshDate = this.dateTimeService.format(null, 'DD-MM-YYYY');
    // `Object.assign()` returns `user` itself, so the date is set there and the other values are
    // read from the same object.
    const { loginDetails, appVersion } = Object.assign(this.user, { lastRefreshDate });
    // A stored record that can't be read can't be updated either, so the login replaces it.
    if (this.isStoredUserUnreadable) return this.userService.store(this.user);
    // Data that could not be upgraded keeps its version, so that the next start tries again.
    const hasVersion = (await this.userService.get())?.appVersion !== undefined;
    // Writes these fields alone, so that changes made to the record since the page copied it
    // survive. Spreading `false` adds nothing: a stored '1.9' stays, while a record without a
    // version gets the current one.
    await this.userService.update({ loginDetails, lastRefreshDate, ...(!hasVersion && { appVersion }) });
  }

  private async openDefaultModule(): Promise<void> {
    void this.pushNotificationService.registerDevice();
    this.pushNotificationService.subscribeNotifications();
    // The flags come from the stored record, since `user` is a copy from when the page was
    // entered.
    const user = await this.userService.get();
    await this.userService.onCurrentModuleChange();
    // If several flags are set, the first match in the order of `DEFAULT_MODULES` wins.
    const module = DEFAULT_MODULES.find(({ flag }) => user?.[flag]);
    if (!module) return;
    await this.navController.navigateRoot(module.address);
    this.timesheetApiMessageService.runTimsheetDataService();
  }

  private async showFailure(failure: unknown): Promise<void> {
    // `loginOnline()` empties `navParams` at its start, so an `errorMessage` found here was set
    // after that. A failure without a text shows nothing.
    const text = failureText(failure);
    // If the session ended during the login, the warning box already says so.
    if (text && text !== this.loginService.navParams.errorMessage)
      await this.toastService.presentToast(text, ToastOptions.untilClosed());
  }
}
