import { Pipe, PipeTransform, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { DateValue } from '../../base/basics/dates';

/** A date as `03 March 2030`. Empty for a missing date. */
@Pipe({ name: 'dateFormat' })
export class DateFormatPipe implements PipeTransform {
  private readonly dateTimeService = inject(DateTimeService);

  transform(value: DateValue): string {
    return value ? this.dateTimeService.formatDateStandard(value) : '';
  }
}
