/*
 * Shows one row for each field of an asset's type and writes what is entered into a form that the
 * page owns. Dates and scanned codes go through `setValue`, so that they count as changes by the
 * user. The page calls `showFaults` when the form can't be submitted. Fields, controls and rows
 * belong together: controls are found by `fieldID`, rows by their position.
 */
import { ChangeDetectionStrategy, Component, ElementRef, Input, QueryList, ViewChildren, inject } from '@angular/core';
import { FormControl, FormRecord, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { BARCODE_TEXT, FIELD_DATE, FIELD_LIST, FIELD_TYPE_NUMERIC } from '../../areas/assets/asset-type';
import { AssetService } from '../../areas/assets/asset.service';
import { DateTimeService } from '../../base/basics/date-time.service';
import { LogService } from '../../base/basics/log.service';
import { readNumber } from '../../base/basics/read-number';
import { ToastService } from '../../base/basics/toast.service';
import { BarcodeScannerService } from '../../base/device/barcode-scanner.service';
import { ServerRecord } from '../../base/store/server-record';
import { DatepickerButtonComponent } from '../datepicker-button/datepicker-button.component';
import { FormCustomValidationErrorComponent } from '../form-custom-validation-error/form-custom-validation-error.component';
import { StoredDatePipe } from './stored-date.pipe';

/** The controls by the ids of the fields. Their values are as they are stored: a date is `YYYY-MM-DD`. */
export type CustomFieldsForm = FormRecord<FormControl<string | null>>;

/** The fields that the office has set up for a type of asset. Rows between the tags come first. */
@Component({
  selector: 'custom-fields',
  templateUrl: './custom-fields.component.html',
  styleUrl: './custom-fields.component.scss',
  imports: [
    DatepickerButtonComponent,
    FormCustomValidationErrorComponent,
    IonButton,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonList,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
    StoredDatePipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CustomFieldsComponent {
  private readonly assetService = inject(AssetService);
  private readonly barcodeScannerService = inject(BarcodeScannerService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly logService = inject(LogService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** The fields of the asset's type, in the order of the type. */
  @Input({ required: true }) fields: ServerRecord[] = [];
  /**
   * Needs a control for each of the `fields` under its `fieldID`, since `showFaults` reads them
   * without checking that they exist.
   */
  @Input({ required: true }) form!: CustomFieldsForm;

  /**
   * Read as elements, because a reference on a component would otherwise give its instance, which
   * has no `scrollIntoView`. There has to be one row per field, in the same order.
   */
  @ViewChildren('row', { read: ElementRef }) private readonly rows!: QueryList<ElementRef<HTMLElement>>;

  /**
   * A template reaches only members of its class, so the imported function and the constants below
   * are put here.
   */
  protected readonly readNumber = readNumber;
  protected readonly types = {
    list: FIELD_LIST,
    date: FIELD_DATE,
    barcode: BARCODE_TEXT,
    number: FIELD_TYPE_NUMERIC,
  };

  /** Shows every fault of the form, and scrolls to the first one. */
  showFaults(): void {
    this.assetService.handleInvalidFormSubmission(this.form);
    // The position of the first invalid field is also that of its row. If no field is invalid it
    // is -1, for which there is no row, and nothing scrolls.
    const at = this.fields.findIndex(({ fieldID }) => this.form.controls[fieldID].invalid);
    this.rows.get(at)?.nativeElement.scrollIntoView({ block: 'center' });
  }

  protected setValue(control: FormControl<string | null>, value: string | null): void {
    control.setValue(value);
    // Setting a value from code doesn't make a control dirty, as typing does. Without this, a form
    // changed only by a date or a scan would still look untouched.
    control.markAsDirty();
  }

  protected setDate(control: FormControl<string | null>, date: string | null): void {
    // Null and an empty text skip the conversion and are stored as they are, which is how a date
    // is cleared.
    this.setValue(control, date && this.dateTimeService.convertToDBdateFormat(date));
  }

  protected async barCodeScan(control: FormControl<string | null>): Promise<void> {
    try {
      // Takes the first code and ends the subscription. If the scanner ends without giving any
      // value, this rejects and the catch below takes over.
      const code = await firstValueFrom(this.barcodeScannerService.scanCode$());
      // An empty code leaves the present value of the field alone.
      if (code) this.setValue(control, code);
    } catch (error) {
      this.logService.err('barCodeScan() barcodeScannerService.scanCode()', error);
      const text = this.translate.instant('The required permission for Camera was not granted.');
      await this.toastService.presentToast(text);
    }
  }
}
