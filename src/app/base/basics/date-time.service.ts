import { Injectable, inject } from '@angular/core';
import { Dayjs, ManipulateType } from 'dayjs';
import {
  DATE,
  DATE_TIME,
  DateValue,
  ISO,
  TIME_STAMP,
  formatDate,
  hoursBetween,
  matchesFormat,
  readDate,
  readDateAs,
  writeDate,
} from './dates';
import { ErrorService } from './error.service';

type DateTimeKind = 'DateTime' | 'Time' | 'Neither';

export const DATE_PICKER_SETTINGS = {
  closeOnSelect: true,
  clearButton: false,
  todayLabel: 'Today',
  closeLabel: 'Close',
  titleLabel: 'Select a Date',
  dateFormat: 'DD MMM YYYY',
  fromDate: '01 Jan 2000',
  toDate: '01 Jan 2030',
};

/** Writes and reads dates and times as they are stored, sent and shown: in the device's time zone and in English. */
@Injectable({ providedIn: 'root' })
export class DateTimeService {
  private readonly errorService = inject(ErrorService);

  readonly FORMAT_TYPE_TIME_STAMP = TIME_STAMP;
  readonly FORMAT_TYPE_ISO_LOCALE = ISO;
  readonly FORMAT_TYPE_DATE = DATE;
  readonly FORMAT_TYPE_FANCY_DATE = 'Do MMMM YYYY';
  readonly FORMAT_TYPE_FULL_HOURS = 'HH:mm';
  readonly FORMAT_TYPE_FULL_TIME = 'HH:mm:ss';
  readonly FORMAT_TYPE_STANDARD = 'DD MMMM YYYY';
  readonly FORMAT_MONTH_TEXT = 'MMMM';
  readonly FORMAT_MONTH_NUMBER = 'MM';
  readonly FORMAT_YEAR = 'YYYY';
  readonly FORMAT_DATE = 'DD/MM/YYYY';
  readonly FORMAT_DATE_PICKER = 'DD MMM YYYY';
  readonly FORMAT_DATE_TIME = DATE_TIME;
  readonly FORMAT_MINUTES = 'mm';
  readonly FORMAT_HOURS = 'HH';

  private dateForTimeSheet?: string;

  today(): string {
    return formatDate();
  }

  now(): string {
    return formatDate(null, ISO);
  }

  timeStamp(): string {
    return formatDate(null, TIME_STAMP);
  }

  timeSubtractStamp(days: number): string {
    return readDate().subtract(days, 'days').format(TIME_STAMP);
  }

  getFileTimeStamp(): string {
    return formatDate(null, 'YYYYMMDDHHmmss');
  }

  getNextDay(): string {
    return readDate().add(1, 'day').format(DATE);
  }

  getNextDayMidnight(day?: DateValue, format = DATE): string | undefined {
    if (!day && !format && this.lacks({ day, format })) return undefined;
    return writeDate(readDate(day).add(1, 'day').startOf('day'), format);
  }

  getNextDayOf(day: string, format = DATE): string | undefined {
    if (this.lacks({ day })) return undefined;
    return writeDate(readDateAs(day, format).add(1, 'day'), format);
  }

  /** The Sunday before the Monday with which the current week began. On a Sunday, that is the Sunday a week ago. */
  getFirstSundayOfTheWeek(_day?: unknown): string {
    return this.sundayBeforeMonday().format(DATE);
  }

  getLastSaturdayOfTheWeek(_day?: unknown): string {
    return this.sundayBeforeMonday().add(6, 'days').format(DATE);
  }

  format(value?: DateValue, format = DATE): string {
    return formatDate(value, format);
  }

  formatDate(value?: DateValue): string {
    return formatDate(value);
  }

  formatFancyDate(value?: DateValue): string {
    return formatDate(value, this.FORMAT_TYPE_FANCY_DATE);
  }

  formatMonthText(value?: DateValue): string {
    return formatDate(value, this.FORMAT_MONTH_TEXT);
  }

  formatMonthNumber(value?: DateValue): string {
    return formatDate(value, this.FORMAT_MONTH_NUMBER);
  }

  formatYear(value?: DateValue): string {
    return formatDate(value, this.FORMAT_YEAR);
  }

  formatNumberDate(value?: DateValue): string {
    return formatDate(value, this.FORMAT_DATE);
  }

  formatDateStandard(value?: DateValue): string {
    return formatDate(value, this.FORMAT_TYPE_STANDARD);
  }

  formatFullHours(value?: DateValue): string {
    return formatDate(value, this.FORMAT_TYPE_FULL_HOURS);
  }

  formatFullFancyDateUserTime(value: DateValue, userTimeFormat: string): string {
    return formatDate(value, `${this.FORMAT_TYPE_FANCY_DATE} ${userTimeFormat}`);
  }

  formatDatePicker(value?: DateValue): string | null {
    return value ? formatDate(value, this.FORMAT_DATE_PICKER) : null;
  }

  formatDateTime(date: string, time: string): string | undefined {
    return this.lacks({ date, time }) ? undefined : formatDate(`${date} ${time}`, DATE_TIME);
  }

  formatDateToIso(value?: string | null, format?: string): string | null {
    if (!value) return null;
    return writeDate(format ? readDateAs(value, format) : readDate(value), ISO);
  }

  convertToDBdateFormat(text: string): string {
    return writeDate(readDateAs(text, this.FORMAT_DATE_PICKER), DATE);
  }

  getHours(value?: DateValue): string {
    return formatDate(value, this.FORMAT_HOURS);
  }

  getMinutes(value?: DateValue): string {
    return formatDate(value, this.FORMAT_MINUTES);
  }

  getToupleFromDateTime(value?: DateValue): [date: string, time: string] {
    return value ? [this.formatDate(value), this.formatFullHours(value)] : ['', ''];
  }

  /**
   * Writes a time such as 9:05, 09:05, 9:05 am or 09:05 am in another format. Any other text stays as it is, and so
   * does null, which a record may hold.
   */
  formatTime(time: string, format: string): string {
    const given = { 4: 'H:mm', 5: 'HH:mm', 7: 'h:mm a', 8: 'hh:mm a' }[time?.length];
    // The time is read on a fixed date: an hour of today may be missing because the clocks change.
    return given ? writeDate(readDateAs(`2000-01-01 ${time}`, `${DATE} ${given}`), format) : time;
  }

  addToIso(
    amount: number,
    unit: ManipulateType = 'minutes',
    base: DateValue = null,
    format: string | null = null,
  ): string | null | undefined {
    if (!base) return null;
    if (this.lacks({ amount })) return undefined;
    return writeDate(readDate(base).add(amount, unit), format ?? ISO);
  }

  addMinutesToDateTime(minutes: number, dateTime: string): string | undefined {
    if (this.lacks({ minutes, dateTime })) return undefined;
    return writeDate(readDateAs(dateTime, DATE_TIME).add(minutes, 'minutes'), DATE_TIME);
  }

  setMinutesToDateTimeLocale(minutes: number, dateTime: string, format = ISO): string {
    return writeDate(readDateAs(dateTime, format).minute(minutes), format);
  }

  getTimeDifference(start: DateValue, end: DateValue, unit: ManipulateType = 'minutes'): number | undefined {
    return this.lacks({ start, end }) ? undefined : readDate(end).diff(readDate(start), unit);
  }

  recordedHours(startDate: string, startTime: string, endDate: string, endTime: string): number | undefined {
    if (this.lacks({ startDate, startTime, endDate, endTime })) return undefined;
    return hoursBetween(this.readFull(startDate, startTime), this.readFull(endDate, endTime));
  }

  /**
   * The time between two moments as a running clock, such as 26:05:09. If the end is before the start, only the hours
   * are negative: minus 30 seconds is -1:59:30.
   */
  recordedTime(start: DateValue, end: DateValue): string {
    const seconds = Math.floor(readDate(end).diff(readDate(start)) / 1000);
    const hours = Math.floor(seconds / 3600);
    const rest = seconds - hours * 3600;
    return [hours, twoDigits(Math.floor(rest / 60)), twoDigits(rest % 60)].join(':');
  }

  getBetweenDates(startDate: string, endDate: string): string[] {
    const dates: string[] = [];
    const end = readDate(endDate).endOf('day').valueOf();
    for (let day = readDate(startDate); day.valueOf() <= end; day = day.add(1, 'day')) dates.push(day.format(DATE));
    return dates;
  }

  isMidnight(value: DateValue): boolean {
    return !!value && this.formatFullHours(value) === '00:00';
  }

  isSameOrBefore(a: DateValue, b: DateValue): boolean {
    return !!a && !!b && readDate(a).valueOf() <= readDate(b).valueOf();
  }

  isOnSameDay(a: DateValue, b: DateValue): boolean {
    return !!a && !!b && readDate(a).isSame(readDate(b), 'day');
  }

  isValidTime(text: string, format = DATE): boolean | undefined {
    return this.lacks({ text, format }) ? undefined : matchesFormat(text, format);
  }

  isDateTimeOrTime(text: string): DateTimeKind {
    if (matchesFormat(text, DATE_TIME)) return 'DateTime';
    return matchesFormat(text, this.FORMAT_TYPE_FULL_HOURS) ? 'Time' : 'Neither';
  }

  convertDateAndTimeToDateTime(date: string, timeOrDateTime?: string | null): string | null {
    if (!timeOrDateTime) return null;
    const kind = this.isDateTimeOrTime(timeOrDateTime);
    if (kind === 'Neither') return null;
    return kind === 'Time' ? `${date} ${timeOrDateTime}` : timeOrDateTime;
  }

  getDatePickerSettings(): typeof DATE_PICKER_SETTINGS {
    return DATE_PICKER_SETTINGS;
  }

  /** Remembers the day that the agenda shows, so that the times page opens with the same day. */
  setDateForTimesheet(date: string): void {
    this.dateForTimeSheet = date;
  }

  getDateForTimesheet(): string | undefined {
    return this.dateForTimeSheet;
  }

  private sundayBeforeMonday(): Dayjs {
    const today = readDate();
    return today.subtract(((today.day() + 6) % 7) + 1, 'days');
  }

  private readFull(date: string, time: string): Dayjs {
    return readDateAs(`${date} ${time}`, 'YYYY-MM-DD HH:mm:ss');
  }

  /** Whether an argument is missing, which is also logged. An amount of 0 counts as missing. */
  private lacks(parameters: Record<string, unknown>): boolean {
    if (Object.values(parameters).every(Boolean)) return false;
    this.errorService.throw(this.errorService.errors.ParameterIsFalsy, { parameters });
    return true;
  }
}

const twoDigits = (value: number): string => String(value).padStart(2, '0');
