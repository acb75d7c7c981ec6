/*
 * Lets the user pick a built-in domain suffix or type one of his own, of which one replaces the
 * other. The form holds the draft, while `loginDetails` is the object received through
 * `LoginService.navParams` and is edited in place. Its `defaultDomain` also serves as the memory
 * of the last built-in suffix while the form's control is empty. `updateUI()` writes the draft
 * into the object and hands it to the login page; `navigateBack()` leaves without doing so.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../../environments/environment';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { LoginService } from '../../../shell/session/login.service';
import { HOSTNAME } from '../domain-input/domain-form';

/** Chooses the domain that follows the build identifier in the address of the tenant server. */
@Component({
  selector: 'change-domain',
  templateUrl: './change-domain.page.html',
  imports: [
    IonButton,
    IonContent,
    IonInput,
    IonItem,
    IonList,
    IonListHeader,
    IonRadio,
    IonRadioGroup,
    PageHeaderComponent,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ChangeDomainPage {
  private readonly loginService = inject(LoginService);
  private readonly navController = inject(NavController);

  readonly suffixes = environment.DOMAIN_SUFFIXES;
  readonly returnTo = this.loginService.navParams.returnTo;
  readonly loginDetails = this.loginService.navParams.loginDetails!;
  /**
   * The pattern accepts an empty field, which stands for using a built-in domain.
   */
  readonly changeDomainForm = new FormGroup({
    userDefinedDomain: new FormControl(this.loginDetails.login.userDefinedDomain, {
      nonNullable: true,
      validators: [Validators.pattern(HOSTNAME)],
    }),
    defaultDomain: new FormControl(this.loginDetails.defaultDomain, { nonNullable: true }),
  });

  /** A domain that the user types replaces the built-in one. Once he empties the field, the built-in one is back. */
  uncheckDefault(): void {
    const { userDefinedDomain, defaultDomain } = this.changeDomainForm.controls;
    if (userDefinedDomain.value) {
      // Remembers the suffix before the control is cleared. The check matters from the second
      // letter on: the control is empty by then and would overwrite the remembered value.
      if (defaultDomain.value) this.loginDetails.defaultDomain = defaultDomain.value;
      defaultDomain.setValue('');
    } else {
      // Nothing is remembered if the page was opened with a domain of the user's own. The first
      // suffix then steps in.
      this.loginDetails.defaultDomain ||= this.suffixes[0];
      defaultDomain.setValue(this.loginDetails.defaultDomain);
      this.toggleDefault(this.loginDetails.defaultDomain);
    }
  }

  /**
   * Drops the user's own domain from both the details and the form. A suffix that the details
   * already hold stays until `updateUI()`: with the first one stored, tapping the second and
   * closing keeps the first.
   */
  toggleDefault(suffix: string): void {
    this.loginDetails.login.userDefinedDomain = '';
    // The tenant address must not be left without any domain when the user closes the page now.
    this.loginDetails.defaultDomain ||= suffix;
    this.changeDomainForm.controls.userDefinedDomain.setValue('');
  }

  async updateUI(): Promise<void> {
    const { userDefinedDomain, defaultDomain } = this.changeDomainForm.getRawValue();
    this.loginDetails.login.userDefinedDomain = this.checkUrl(userDefinedDomain);
    this.loginDetails.defaultDomain = defaultDomain;
    // The new parameters carry no `returnTo`. The login page finds `loginDetails` in them when it
    // is entered and stores them.
    this.loginService.navParams = { loginDetails: this.loginDetails };
    await this.navController.navigateBack('/login');
  }

  async navigateBack(): Promise<void> {
    await this.navController.navigateBack(this.returnTo === 'ResetPassword' ? '/reset-password' : '/login');
  }

  /**
   * Brings a domain into the form that is appended to the build identifier: lower case with a
   * leading point. 'Jobs.Example' becomes '.jobs.example', '.jobs' stays as it is, and an empty
   * entry stays empty rather than turning into a lone point.
   */
  checkUrl(domain: string): string {
    if (!domain) return '';
    return domain.startsWith('.') ? domain.toLowerCase() : `.${domain.toLowerCase()}`;
  }
}
