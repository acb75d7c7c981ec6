import { Pipe, PipeTransform, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { readDate } from '../../base/basics/dates';

/** A date as `03 Mar 2030`, which `app-datepicker-button` takes. A text that is no date stays as it is. */
@Pipe({ name: 'pickedDate' })
export class PickedDatePipe implements PipeTransform {
  private readonly dateTimeService = inject(DateTimeService);

  transform(value?: string | null): string {
    return value && readDate(value).isValid() ? this.dateTimeService.formatDatePicker(value)! : (value ?? '');
  }
}
