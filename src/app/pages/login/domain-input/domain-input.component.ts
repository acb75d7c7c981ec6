/*
 * Shows the form for the build identifier inside a host page and leads from there to the page that
 * changes the domain. The host owns both the form and the login details; this component passes the
 * details on by reference, so changes made on the next page reach the host's object.
 */
import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { LoginDetails } from '../../../base/server/user';
import { LoginNavParams, LoginService } from '../../../shell/session/login.service';
import { DomainForm } from './domain-form';

/** The address of the tenant server. The user types its name. A tap on the domain opens the page that changes it. */
@Component({
  selector: 'domain-input',
  templateUrl: './domain-input.component.html',
  styleUrl: './domain-input.component.scss',
  imports: [IonInput, ReactiveFormsModule, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DomainInputComponent {
  private readonly loginService = inject(LoginService);
  private readonly navController = inject(NavController);

  @Input({ required: true }) loginDetails!: LoginDetails;
  /**
   * Decides where closing the domain page leads: 'ResetPassword' to that page, anything else to
   * the login.
   */
  @Input({ required: true }) returnTo!: LoginNavParams['returnTo'];
  @Input({ required: true }) domainForm!: DomainForm;

  async changeDomain(): Promise<void> {
    // Must be set before navigating, because `ChangeDomainPage` reads both values in its field
    // initialisers.
    this.loginService.navParams = { returnTo: this.returnTo, loginDetails: this.loginDetails };
    await this.navController.navigateForward('/change-domain');
  }
}
