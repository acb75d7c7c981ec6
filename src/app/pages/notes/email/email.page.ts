import { ChangeDetectionStrategy, Component, ViewChild, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { EmailForm } from '../../../areas/notes/email-form';
import { EmailFormsService } from '../../../areas/notes/email-forms.service';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { EventService } from '../../../base/basics/event.service';
import { FormValidationService } from '../../../base/basics/form-validation.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { FormCustomValidationErrorComponent } from '../../../components/form-custom-validation-error/form-custom-validation-error.component';
import { InputTagsComponent } from '../../../components/input-tags/input-tags.component';
import { NextStepsService, RETRY } from '../../../components/next-steps/next-steps.service';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RichTextEditorComponent } from '../../../components/rich-text-editor/rich-text-editor.component';
import { EmailService } from './email.service';

const CANCEL = translatable('Cancel');
const SCHEDULE = translatable('Go to schedule');
const CONVERT = translatable('Convert to a job');

/** Sends a quote to the customer, in one of the forms of the office. */
@Component({
  selector: 'page-email',
  templateUrl: './email.page.html',
  styleUrl: './email.page.scss',
  imports: [
    FormCustomValidationErrorComponent,
    InputTagsComponent,
    IonButton,
    IonCard,
    IonContent,
    IonInput,
    IonSelect,
    IonSelectOption,
    PageHeaderComponent,
    ReactiveFormsModule,
    RichTextEditorComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class EmailPage implements ViewWillEnter {
  private readonly emailFormsService = inject(EmailFormsService);
  private readonly emailService = inject(EmailService);
  private readonly eventService = inject(EventService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly nextSteps = inject(NextStepsService);
  private readonly numbersService = inject(NumbersService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  @ViewChild(InputTagsComponent) private readonly addressInput!: InputTagsComponent;

  private readonly project = inject(ProjectsService).project!;
  private readonly isQuotesInService = inject(NavParamsService).get('isQuotesInService', false);

  protected emailAddressList: string[] = [];
  protected emailForms: EmailForm[] = [];
  protected totalCost = '--.--';
  protected clickDisabled = false;

  protected readonly form = new FormGroup({
    emailSubject: new FormControl('', { nonNullable: true }),
    emailForm: new FormControl<EmailForm | null>(
      null,
      inject(FormValidationService).mandatory(
        this.translate.instant('No form templates available please contact your administrator'),
      ),
    ),
    emailMessage: new FormControl('', { nonNullable: true }),
  });

  async ionViewWillEnter(): Promise<void> {
    const { companyId, type } = this.project;
    const { totalInc } = this.project.getProjectTotals(true, this.isQuotesInService);
    this.totalCost = this.numbersService.formatCurrency(totalInc, { companyId });
    this.emailAddressList = this.emailService.getEmailRecepient(this.project);
    await this.loadingService.present({ content: this.translate.instant('Loading emails...') });
    try {
      this.emailForms = await this.emailFormsService.getFormsByType(companyId, type || undefined);
      this.form.controls.emailForm.setValue(this.emailForms[0] ?? null);
    } catch (error) {
      this.logService.err('The forms of e-mails can’t be read.', error);
    } finally {
      await this.loadingService.dismiss();
    }
  }

  protected async send(): Promise<void> {
    const { emailForm } = this.form.controls;
    emailForm.markAsDirty();
    this.addressInput.addEmailAddress();
    if (this.clickDisabled || !emailForm.value) return;
    if (!this.emailAddressList.length) return this.warn(translatable('Please add a recipient email address.'));
    if (this.addressInput.emailAddressForm.invalid) return this.warn(translatable('Please use a valid email address.'));

    const { emailSubject, emailMessage } = this.form.getRawValue();
    const email = {
      To: this.emailAddressList,
      FormId: emailForm.value.tarVEXId,
      FormTemplateType: emailForm.value.templateType || 'csv',
      Subject: emailSubject,
      Body: emailMessage,
    };
    this.clickDisabled = true;
    const { success, message } = await this.emailService.emailQuote(this.project, email);
    this.clickDisabled = false;
    if (success) await this.leave();
    else if (message) await this.askWhatNext(message);
  }

  private async leave(): Promise<void> {
    const text = this.translate.instant('Email sent');
    if (this.isQuotesInService) {
      void this.toastService.presentToast(text);
      await this.navController.pop();
      return;
    }
    const step = await this.nextSteps.ask(text, [...(this.project.isQuote ? [CONVERT] : []), SCHEDULE], 'success');
    // The billing page beneath this one does the conversion.
    if (step === CONVERT) this.eventService.publish('CONVERT_TO_JOB');
    if (step === SCHEDULE) await this.nextSteps.openSchedule();
  }

  private async askWhatNext(failure: string): Promise<void> {
    const step = await this.nextSteps.ask(failure, [RETRY, this.isQuotesInService ? CANCEL : SCHEDULE], 'warning');
    if (step === RETRY) await this.send();
    if (step === SCHEDULE) await this.nextSteps.openSchedule();
  }

  private async warn(text: string): Promise<void> {
    await this.toastService.presentToast(this.translate.instant(text), ToastOptions.untilClosed('bottom'));
  }
}
