/*
 * Declares dates and time stamps as text; the pattern defaults to `YYYY-MM-DD`.
 */
import { Injectable } from '@angular/core';

@Injectable({ providedIn: 'root' })
export class DateTimeService {
  format(_value?: string | Date | null, _format = 'YYYY-MM-DD'): string {
    return '';
  }

  timeStamp(): string {
    return '';
  }
}
