import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { FormControl, FormRecord, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe } from '@ngx-translate/core';
import { FIELD_DATE, FIELD_LIST, FIELD_TEXT, FIELD_TYPE_NUMERIC } from '../../../areas/assets/asset-type';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { readNumber } from '../../../base/basics/read-number';
import { ServerRecord } from '../../../base/store/server-record';
import { PickedDatePipe } from '../../../components/date-format/picked-date.pipe';
import {
  DateChange,
  DatepickerButtonComponent,
} from '../../../components/datepicker-button/datepicker-button.component';
import { FormCustomValidationErrorComponent } from '../../../components/form-custom-validation-error/form-custom-validation-error.component';

/** The fields for the readings of a test. */
@Component({
  selector: 'test-readings',
  templateUrl: './test-readings.component.html',
  styleUrl: './test-readings.component.scss',
  imports: [
    DatepickerButtonComponent,
    FormCustomValidationErrorComponent,
    IonButton,
    IonInput,
    IonItem,
    IonList,
    IonSelect,
    IonSelectOption,
    PickedDatePipe,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TestReadingsComponent {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly platform = inject(Platform);

  /** The readings that the asset's type asks for. */
  @Input({ required: true }) readings: ServerRecord[] = [];
  /** The entered values by `fieldID`, in the form in which they are stored. */
  @Input({ required: true }) form!: FormRecord<FormControl<string | null>>;

  /** Whether a number may be negative. */
  @Input() areNumbersSigned = false;

  protected readonly readNumber = readNumber;
  protected readonly FIELD_LIST = FIELD_LIST;
  protected readonly FIELD_TEXT = FIELD_TEXT;
  protected readonly FIELD_DATE = FIELD_DATE;
  protected readonly FIELD_TYPE_NUMERIC = FIELD_TYPE_NUMERIC;

  /** Whether a button changes the sign: the numeric keyboard of an iPhone has no minus. */
  protected get hasSignButton(): boolean {
    return this.areNumbersSigned && this.platform.is('ios');
  }

  changeSign(control: FormControl<string | null>): void {
    const number = String(control.value ?? '');
    control.setValue(number.startsWith('-') ? number.slice(1) : `-${number}`);
    control.markAsDirty();
  }

  changeDate(control: FormControl<string | null>, { dateChange }: DateChange): void {
    control.setValue(dateChange && this.dateTimeService.convertToDBdateFormat(dateChange));
    control.markAsDirty();
  }
}
