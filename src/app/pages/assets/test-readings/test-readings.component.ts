import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { FormControl, FormRecord, ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { FIELD_DATE, FIELD_LIST, FIELD_TEXT, FIELD_TYPE_NUMERIC } from '../../../areas/assets/asset-type';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { ServerRecord } from '../../../base/store/server-record';
import { PickedDatePipe } from '../../../components/date-format/picked-date.pipe';
import {
  DateChange,
  DatepickerButtonComponent,
} from '../../../components/datepicker-button/datepicker-button.component';
import { FormCustomValidationErrorComponent } from '../../../components/form-custom-validation-error/form-custom-validation-error.component';

/** What is to be read at a test, each by the control of its kind. */
@Component({
  selector: 'test-readings',
  templateUrl: './test-readings.component.html',
  styleUrl: './test-readings.component.scss',
  imports: [
    DatepickerButtonComponent,
    FormCustomValidationErrorComponent,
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

  /** As the asset's type has them. */
  @Input({ required: true }) readings: ServerRecord[] = [];
  /** By `fieldID`, as they are stored. */
  @Input({ required: true }) form!: FormRecord<FormControl<string | null>>;

  protected readonly FIELD_LIST = FIELD_LIST;
  protected readonly FIELD_TEXT = FIELD_TEXT;
  protected readonly FIELD_DATE = FIELD_DATE;
  protected readonly FIELD_TYPE_NUMERIC = FIELD_TYPE_NUMERIC;

  changeDate(control: FormControl<string | null>, { dateChange }: DateChange): void {
    control.setValue(dateChange && this.dateTimeService.convertToDBdateFormat(dateChange));
    control.markAsDirty();
  }
}
