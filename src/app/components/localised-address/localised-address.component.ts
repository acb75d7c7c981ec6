import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  OnChanges,
  OnInit,
  Output,
  inject,
} from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { Address } from '../../areas/customers/address';
import { Customer } from '../../areas/customers/customer';
import { LogService } from '../../base/basics/log.service';
import { ConfigService } from '../../base/server/config.service';
import { ValidationErrorComponent } from '../validation-error/validation-error.component';
import { AddressForm, AddressFormat, addressFormat, createAddressForm } from './address-form';

/** The fields of a new address, as the tenant's country writes them. */
@Component({
  selector: 'localised-address',
  templateUrl: './localised-address.component.html',
  imports: [
    IonCheckbox,
    IonInput,
    IonItem,
    IonList,
    IonListHeader,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
    TranslatePipe,
    ValidationErrorComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LocalisedAddressComponent implements OnChanges, OnInit {
  private readonly configService = inject(ConfigService);
  private readonly logService = inject(LogService);
  private readonly translate = inject(TranslateService);

  /** The customer whose address can be taken over. */
  @Input() customer?: Customer | null;
  /** The address that the form begins with. */
  @Input() address?: Address | null;

  /** Gives the form as soon as there is one, and again whenever a value has changed. */
  @Output() readonly formChanges = new EventEmitter<AddressForm>();

  protected form?: AddressForm;
  protected format!: AddressFormat;
  protected states: { id: string; name: string }[] = [];
  /**
   * If this state is chosen, a field appears in which another one can be typed. It is "Other", or an empty choice if
   * the list has no "Other".
   */
  protected unlistedState = '';

  protected hasAddress = false;
  protected checkboxLabel = '';
  protected isSiteAndCustomerAddressIdentical = false;

  ngOnChanges(): void {
    this.hasAddress = !!this.customer?.addressDetails.getFullAddress();
    this.checkboxLabel = this.translate
      .instant('Site Address is same as %s Address')
      .replace('%s', () => this.customer?.getFullName());
  }

  async ngOnInit(): Promise<void> {
    try {
      const [country = '', countries, states] = await Promise.all([
        this.configService.getCountry(),
        this.configService.getSupportedCountries(),
        this.configService.getStates(),
      ]);
      this.states = states;
      this.unlistedState = states.some(({ id }) => id === 'Other') ? 'Other' : '';
      this.format = addressFormat(country, countries);
      this.showForm(createAddressForm(country, this.format));
      if (this.address) this.fill(this.address);
    } catch (failure) {
      this.logService.err('The address form has no company settings.', failure);
    }
  }

  protected onCheckboxChange(isTicked: boolean): void {
    if (isTicked) this.copyAddress();
    this.isSiteAndCustomerAddressIdentical = isTicked;
  }

  private showForm(form: AddressForm): void {
    this.form = form;
    this.formChanges.emit(form);
    form.valueChanges.subscribe(() => {
      this.isSiteAndCustomerAddressIdentical = false;
      this.formChanges.emit(form);
    });
  }

  private copyAddress(): void {
    this.fill(this.customer!.addressDetails);
  }

  private fill({ address, city, state, otherState, postalCode, country }: Address): void {
    // The server sends null for some empty texts.
    this.form!.patchValue({
      streetAddress: address ?? '',
      suburb: city ?? '',
      state: (this.format.state && state) ?? '',
      otherState: (state === this.unlistedState && otherState) || '',
      postcode: postalCode ?? '',
      country: country ?? '',
    });
    // Shows at once what is wrong with the new postcode.
    this.form!.controls.postcode.markAsTouched();
  }
}
