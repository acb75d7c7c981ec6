import { Pipe, PipeTransform, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { readDate } from '../../base/basics/dates';

/** 03 Mar 2030; nothing for what is no date. */
@Pipe({ name: 'storedDate' })
export class StoredDatePipe implements PipeTransform {
  private readonly dateTimeService = inject(DateTimeService);

  transform(value: string | null): string | null {
    return value && readDate(value).isValid() ? this.dateTimeService.formatDatePicker(value) : null;
  }
}
