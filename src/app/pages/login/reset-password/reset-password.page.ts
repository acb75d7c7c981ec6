import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { failureText } from '../../../base/basics/failure-text';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { AuthService } from '../../../base/server/auth.service';
import { StandardResponse } from '../../../base/server/standard-response';
import { UserService } from '../../../base/server/user.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { LoginService } from '../../../shell/session/login.service';
import { ResetPasswordService } from '../../../shell/session/reset-password.service';
import { createDomainForm } from '../domain-input/domain-form';
import { DomainInputComponent } from '../domain-input/domain-input.component';

@Component({
  selector: 'reset-password',
  templateUrl: './reset-password.page.html',
  imports: [
    DomainInputComponent,
    IonButton,
    IonContent,
    IonInput,
    PageHeaderComponent,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ResetPasswordPage {
  private readonly authService = inject(AuthService);
  private readonly loginService = inject(LoginService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly resetPasswordService = inject(ResetPasswordService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  readonly loginDetails = this.loginService.navParams.loginDetails!;
  readonly resetPasswordForm = new FormGroup({
    domainFormGroup: createDomainForm(this.loginDetails.login.buildIdentifier),
    email: new FormControl('', { nonNullable: true, validators: [Validators.required, Validators.email] }),
  });

  private isSending = false;

  constructor() {
    this.resetPasswordForm.controls.domainFormGroup.valueChanges.subscribe(({ buildIdentifier }) => {
      if (buildIdentifier) this.loginDetails.login.buildIdentifier = buildIdentifier.toLowerCase();
    });
  }

  async onResetPassword(): Promise<void> {
    if (this.isSending) return;
    this.isSending = true;
    const email = this.resetPasswordForm.controls.email.value.toLowerCase();
    try {
      // Ends an earlier login. Its tokens would go to this server, which may be another tenant's.
      await this.userService.endSession();
      await firstValueFrom(this.authService.clearTokens$());
      // Stores the address of the server before the request, which goes to the stored one.
      await this.userService.update({ loginDetails: this.loginDetails });
      const result = await this.resetPasswordService.sendEmailResetPassword({ Email: email });
      await this.showToast(this.describe(result));
    } catch (failure) {
      this.logService.err('onResetPassword() failed.', failure);
      await this.showToast(failureText(failure));
    } finally {
      this.isSending = false;
    }
  }

  async backToLogin(): Promise<void> {
    this.loginService.navParams = { loginDetails: this.loginDetails };
    await this.navController.navigateBack('/login');
  }

  private describe({ success, message }: StandardResponse): string {
    if (success)
      return this.translate.instant(
        'Your password reset request has been submitted successfully. Please check your email.',
      );
    const problem = this.translate.instant('There was a problem sending your password reset request.');
    return message ? `${problem} ${this.translate.instant('Error:')} ${message}` : problem;
  }

  private async showToast(text: string): Promise<void> {
    if (text) await this.toastService.presentToast(text, ToastOptions.untilClosed());
  }
}
