import { ChangeDetectionStrategy, Component, OnInit, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { DeviceAppService } from '../../../base/device/device-app.service';
import { ContactFormService } from '../../../base/server/contact-form.service';
import { StandardResponse, standardResponse } from '../../../base/server/standard-response';
import { User } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { ValidationErrorComponent } from '../../../components/validation-error/validation-error.component';

/** The form with which a user asks the makers of the software for help. */
@Component({
  selector: 'page-contact',
  templateUrl: './contact.page.html',
  imports: [
    IonButton,
    IonContent,
    IonInput,
    IonItem,
    IonList,
    IonTextarea,
    IonToggle,
    PageHeaderComponent,
    ReactiveFormsModule,
    TranslatePipe,
    ValidationErrorComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ContactPage implements OnInit {
  private readonly contactFormService = inject(ContactFormService);
  private readonly deviceAppService = inject(DeviceAppService);
  private readonly logService = inject(LogService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  readonly contactForm = new FormGroup({
    subject: new FormControl('', { nonNullable: true, validators: [Validators.required] }),
    attachLogInfo: new FormControl(false, { nonNullable: true }),
    description: new FormControl('', { nonNullable: true }),
    email: new FormControl('', { nonNullable: true, validators: [Validators.required, Validators.email] }),
    phone: new FormControl('', { nonNullable: true }),
  });

  isSending = false;

  private user: User | null = null;

  async ngOnInit(): Promise<void> {
    try {
      this.user = await this.userService.get();
      this.fillInUser();
    } catch (failure) {
      this.logService.err('ContactPage user.get failed.', failure);
    }
  }

  async sendContactForm(): Promise<void> {
    this.isSending = true;
    // Closes the message of the last try, which would still show during this one.
    void this.toastService.dismissToast();
    const { success, message } = await this.send().finally(() => (this.isSending = false));
    if (success) {
      this.contactForm.reset();
      this.fillInUser();
      return this.toastService.presentToast(this.translate.instant('Your request has been submitted successfully.'));
    }
    const problem = this.translate.instant('There was a problem sending your request.');
    const text = message ? `${problem} ${this.translate.instant('Error:')} ${message}` : problem;
    await this.toastService.presentToast(text, ToastOptions.untilClosed());
  }

  /** Fills in the user's e-mail address and phone, except where he typed something while they were read. */
  private fillInUser(): void {
    if (!this.user) return;
    const { email, phone } = this.contactForm.controls;
    if (email.pristine) email.setValue(this.user.email);
    if (phone.pristine) phone.setValue(this.userService.getPhone(this.user));
  }

  private async send(): Promise<StandardResponse> {
    const { subject, attachLogInfo, description, email, phone } = this.contactForm.getRawValue();
    let deviceInfo;
    try {
      deviceInfo = await firstValueFrom(this.deviceAppService.getDeviceInfo());
    } catch (failure) {
      this.logService.err('sendContactForm() deviceApp.getDeviceInfo failed.', failure);
      return standardResponse();
    }
    return this.contactFormService.sendContactForm({
      Subject: subject,
      Log: attachLogInfo ? await this.logService.getTheLogs() : '',
      Description: description,
      FullName: this.user?.name ?? '',
      Email: email,
      Phone: phone,
      BuildURL: this.user ? this.userService.getBuildURL(this.user) : '',
      DeviceInfo: JSON.stringify(deviceInfo),
    });
  }
}
