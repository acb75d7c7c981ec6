/*
 * Shows form widgets with sample values and acts as their ConfigService at the same time. Widgets
 * inside this component that inject ConfigService receive this very instance, so their questions
 * about countries and states are answered by the functions at the end of the class. The chosen
 * country is the state that links the two roles.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { Address } from '../../../areas/customers/address';
import { Customer } from '../../../areas/customers/customer';
import { SupportedCountries } from '../../../base/server/config';
import { ConfigService } from '../../../base/server/config.service';
import { CompanySelectComponent } from '../../../components/company-select/company-select.component';
import { DatepickerButtonComponent } from '../../../components/datepicker-button/datepicker-button.component';
import { InputTagsComponent } from '../../../components/input-tags/input-tags.component';
import { LocalisedAddressComponent } from '../../../components/localised-address/localised-address.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { TruncatePipe } from '../../../components/truncate/truncate.pipe';

/**
 * The values double as the choices in countries, so the initial country has to be spelled exactly
 * like one of them.
 */
const COUNTRIES: SupportedCountries = {
  australia: 'Australia',
  newZealand: 'New Zealand',
  unitedKingdom: 'United Kingdom',
  unitedStates: 'United States',
};

/**
 * The useExisting provider hands out the component itself and not a second object, which is why a
 * change of its country reaches the widgets' next getCountry call. Angular does not compare the
 * types here; the implements clause does that for the three picked members. A widget that calls
 * another member of ConfigService needs it added to both the clause and the class.
 */
@Component({
  selector: 'gallery-forms',
  templateUrl: './forms.component.html',
  imports: [
    CompanySelectComponent,
    DatepickerButtonComponent,
    FormsModule,
    InputTagsComponent,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    LocalisedAddressComponent,
    SafeHtmlPipe,
    TruncatePipe,
  ],
  providers: [{ provide: ConfigService, useExisting: GalleryFormsComponent }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryFormsComponent implements Pick<
  ConfigService,
  'getCountry' | 'getStates' | 'getSupportedCountries'
> {
  /**
   * A text, or null for no date.
   */
  date: string | null = '03 Mar 2030';

  /**
   * The second entry is long and has no spaces, which shows how a tag copes with a text that
   * cannot wrap between words.
   */
  readonly recipients = ['ann@acme.example', 'accounts.payable.for.all.branches@acme-property-group.example'];
  /**
   * A heading and a list of eight equal lines, enough markup to be worth cutting short.
   */
  readonly note = `<div><b>Done</b></div><ul>${'<li>Flushed one more of the radiators</li>'.repeat(8)}</ul>`;

  /**
   * The ids count from 1, so the first company has id 1 and the second id 2.
   */
  readonly companies = ['Riverbend Plumbing', 'Riverbend Gas & Heating'].map((name, at) => ({ id: at + 1, name }));

  readonly countries = Object.values(COUNTRIES);
  country = 'Australia';
  /**
   * Assigned onto real instances, so that customer and address keep the methods of their classes,
   * which plain objects would lack.
   */
  readonly customer = Object.assign(new Customer(), {
    isCompany: true,
    companyName: 'Acme Pty Ltd',
    addressDetails: Object.assign(new Address(), {
      address: '12 Wharf Street',
      city: 'Brisbane City',
      state: 'QLD',
      postalCode: '4000',
      country: 'Australia',
    }),
  });

  // Stands in for the settings of a tenant in the chosen country.
  getCountry = async () => this.country;
  /**
   * Async like the other two, so callers get a promise although the answer is at hand.
   */
  getSupportedCountries = async () => COUNTRIES;
  /**
   * The same three for any country. The customer's state QLD is one of these ids.
   */
  getStates = async () => [
    { id: 'NSW', name: 'New South Wales' },
    { id: 'QLD', name: 'Queensland' },
    { id: 'Other', name: 'Other' },
  ];
}
