import { Pipe, PipeTransform, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { readDate } from '../../base/basics/dates';

/** A stored date as `03 Mar 2030`. Null for anything that is not a date. */
@Pipe({ name: 'storedDate' })
export class StoredDatePipe implements PipeTransform {
  private readonly dateTimeService = inject(DateTimeService);

  transform(value: string | null): string | null {
    return value && readDate(value).isValid() ? this.dateTimeService.formatDatePicker(value) : null;
  }
}
