import { KeyValuePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, DestroyRef, OnInit, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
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
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { startWith } from 'rxjs';
import { Customer } from '../../../areas/customers/customer';
import { NewCustomersService } from '../../../areas/customers/new-customers.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { FormHelper } from '../../../base/basics/form-helper';
import { LogService } from '../../../base/basics/log.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { MobileActivityLogAPIService } from '../../../base/server/mobile-activity-log-api.service';
import { UnsavedInputService } from '../../../base/store/unsaved-input.service';
import { AddressForm, addressOf } from '../../../components/localised-address/address-form';
import { LocalisedAddressComponent } from '../../../components/localised-address/localised-address.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { ValidationErrorComponent } from '../../../components/validation-error/validation-error.component';

/** The labels and errors of the name fields, by the names of their controls. */
const NAMES = translatable({
  individual: {
    firstName: { label: 'First name', error: 'First name must be provided' },
    lastName: { label: 'Last name', error: 'Last name must be provided' },
  },
  company: { companyName: { label: 'Company name', error: 'Company name must be provided' } },
});

const text = () => new FormControl('', { nonNullable: true });

/**
 * The form for the customer of a new job or quote. It also works without a signal. Until the server has the customer,
 * he can be corrected here.
 */
@Component({
  selector: 'page-new-customer',
  templateUrl: './new-customer.page.html',
  imports: [
    IonButton,
    IonContent,
    IonInput,
    IonItem,
    IonList,
    IonListHeader,
    IonRadio,
    IonRadioGroup,
    KeyValuePipe,
    LocalisedAddressComponent,
    PageHeaderComponent,
    ReactiveFormsModule,
    TranslatePipe,
    ValidationErrorComponent,
  ],
  providers: [FormHelper],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class NewCustomerPage implements OnInit {
  private readonly activityLog = inject(MobileActivityLogAPIService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly formHelper = inject(FormHelper);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly newCustomersService = inject(NewCustomersService);
  private readonly projectsService = inject(ProjectsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsavedInput = inject(UnsavedInputService);

  protected readonly names = NAMES;

  protected readonly newCustomerFormGroup = new FormGroup({
    type: new FormControl<'individual' | 'company'>('individual', {
      nonNullable: true,
      validators: [Validators.required],
    }),
    firstName: text(),
    lastName: text(),
    primaryPhone: text(),
    altPhone: text(),
    mobile: text(),
    email: text(),
    companyName: text(),
    companyPhone: text(),
  });
  protected localisedAddressValid = true;
  protected isCreating = false;

  private readonly dataForProject = this.projectsService.navParams.dataForProject!;
  protected readonly isCorrecting = !!this.dataForProject.customer;
  /** The same record at every attempt, so that the customer is never created twice. */
  protected readonly customer = new Customer(this.dataForProject.customer ?? undefined);
  private readonly unsavedId = `new-customer ${this.dataForProject.customer?.id ?? ''}`;
  private address?: AddressForm;

  ngOnInit(): void {
    const { type } = this.newCustomerFormGroup.controls;
    this.formHelper.setForm(this.newCustomerFormGroup);
    if (this.isCorrecting) this.fillForm();
    type.valueChanges
      .pipe(startWith(type.value), takeUntilDestroyed(this.destroyRef))
      .subscribe(chosen => (chosen === 'company' ? this.setCompanyValidators() : this.setIndividualValidators()));
  }

  protected updateAddress(address: AddressForm): void {
    const { newCustomerFormGroup: customer, unsavedId } = this;
    if (!this.address) void this.unsavedInput.keepForm(unsavedId, new FormGroup({ customer, address }));
    this.address = address;
    this.localisedAddressValid = this.formHelper.areControlsValid(address);
  }

  protected async onCreateCustomer(): Promise<void> {
    if (this.isCreating) return;
    this.isCreating = true;
    // Closes the message of the last try, which would still show during this one.
    void this.toastService.dismissToast();
    try {
      this.fillCustomer();
      if (await this.validateCustomerName()) {
        await this.newCustomersService.create(this.customer);
        await this.unsavedInput.forget(this.unsavedId);
        await this.sendToProject();
      }
    } catch (error) {
      this.logService.err('A new customer could not be stored.', error);
      const message = this.translate.instant('This device could not save the customer. Please try again.');
      void this.toastService.presentToast(message, ToastOptions.untilClosed());
    } finally {
      this.isCreating = false;
    }
  }

  protected async goBack(): Promise<void> {
    await this.unsavedInput.forget(this.unsavedId);
    await this.navController.pop();
  }

  private fillForm(): void {
    const { isCompany, givenName, familyName, phone, altPhone, mobile, email, companyName } = this.customer;
    this.newCustomerFormGroup.setValue({
      type: isCompany ? 'company' : 'individual',
      firstName: givenName,
      lastName: familyName,
      primaryPhone: isCompany ? '' : phone,
      companyPhone: isCompany ? phone : '',
      altPhone,
      mobile,
      email,
      companyName,
    });
  }

  private fillCustomer(): void {
    const { type, companyName, companyPhone, firstName, lastName, primaryPhone, mobile, altPhone, email } =
      this.newCustomerFormGroup.getRawValue();
    const { companyId = 0, moduleName = 'SA' } = this.dataForProject;
    const isCompany = type === 'company';
    Object.assign(this.customer, {
      companyId: Number(companyId),
      moduleName,
      isCompany,
      altPhone,
      email,
      companyName: isCompany ? companyName.replace(/\s+/g, ' ').trim() : '',
      givenName: isCompany ? '' : firstName,
      familyName: isCompany ? '' : lastName,
      phone: isCompany ? companyPhone : primaryPhone,
      mobile: isCompany ? '' : mobile,
      addressDetails: this.address ? addressOf(this.address) : this.customer.addressDetails,
    });
  }

  /** Whether the customer may have this name. People may share a name, companies may not. */
  private async validateCustomerName(): Promise<boolean> {
    if (!this.customer.isCompany || !(await this.newCustomersService.isNameTaken(this.customer))) return true;
    const message = this.translate.instant('The customer already exists, please select from the customer list.');
    void this.toastService.presentToast(message, ToastOptions.untilClosed());
    return false;
  }

  private async sendToProject(): Promise<void> {
    const { dataForProject, customer } = this;
    if (dataForProject.customer) {
      Object.assign(dataForProject.customer, customer);
      await this.projectsService.updateCustomersSitesDetails([customer], []);
      this.projectsService.navParams = {};
    } else {
      void this.activityLog.submitMobileActivityLog('create_customer', dataForProject.moduleName);
      this.projectsService.navParams = { dataForProject, customer, action: 'addCustomer' };
    }
    await this.navController.navigateBack(dataForProject.source);
  }

  private setCompanyValidators(): void {
    this.formHelper.clearValidators(['firstName', 'lastName']);
    this.formHelper.setValidators([{ name: 'companyName', validator: Validators.required }]);
    this.formHelper.updateAndValidateFields(['companyName', 'firstName', 'lastName']);
  }

  private setIndividualValidators(): void {
    this.formHelper.clearValidators(['companyName']);
    this.formHelper.setValidators(['firstName', 'lastName'].map(name => ({ name, validator: Validators.required })));
    this.formHelper.updateAndValidateFields(['companyName', 'firstName', 'lastName']);
  }
}
