import dayjs, { Dayjs } from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';

// The language of dayjs stays English, so that month names, ordinals and am/pm are the same for every user.
dayjs.extend(advancedFormat);

/** A `Date`, or a text in ISO 8601 with local time or an offset. An absent or empty value is the current instant. */
export type DateValue = string | Date | null | undefined;

export const DATE = 'YYYY-MM-DD';
export const DATE_TIME = 'YYYY-MM-DD HH:mm';
export const ISO = 'YYYY-MM-DDTHH:mm:ssZ';
export const TIME_STAMP = 'YYYY-MM-DD HH:mm:ss.SSSZ';

const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];
const ISO_TEXT =
  /^(?<year>\d{4})-(?<month>\d\d)-(?<day>\d\d)([T ](?<hour>\d\d):(?<minute>\d\d)(:(?<second>\d\d)([.,](?<fraction>\d+))?)?(?<offset>Z|[+-]\d\d(:?\d\d)?)?)?$/;
const FIELD = /YYYY|MMMM|MMM|MM|DD|Do|HH|H|hh|h|mm|ss|SSS|a|Z/g;
const FIELDS: Record<string, string> = {
  YYYY: '(?<year>\\d{4})',
  MMMM: '(?<month>[A-Za-z]{3,})',
  MMM: '(?<month>[A-Za-z]{3})',
  MM: '(?<month>\\d{2})',
  DD: '(?<day>\\d{2})',
  Do: '(?<day>\\d{1,2})(st|nd|rd|th)',
  HH: '(?<hour>\\d{2})',
  H: '(?<hour>\\d{1,2})',
  hh: '(?<hour>\\d{2})',
  h: '(?<hour>\\d{1,2})',
  mm: '(?<minute>\\d{2})',
  ss: '(?<second>\\d{2})',
  SSS: '(?<fraction>\\d{3})',
  a: '(?<half>[ap]m)',
  Z: '(?<offset>Z|[+-]\\d\\d(:?\\d\\d)?)',
};
const MAY_BE_MISSING = ['ss', 'SSS', 'Z'];

export function readDate(value?: DateValue): Dayjs {
  if (!value) return dayjs();
  return typeof value === 'string' ? fromParts(ISO_TEXT.exec(value)) : dayjs(value);
}

/** Reads the fields of the format from the text in their order. Anything may stand between them. */
export function readDateAs(text: string, format: string): Dayjs {
  const fields = (format.match(FIELD) ?? []).map(field => {
    const pattern = FIELDS[field].replace('{2}', '{1,2}');
    return MAY_BE_MISSING.includes(field) ? `([:., \\d]*?${pattern})?` : `.*?${pattern}`;
  });
  return fromParts(new RegExp(`^${fields.join('')}`, 'i').exec(text));
}

/** Whether the text is a date or time in exactly this format. */
export function matchesFormat(text: string, format: string): boolean {
  const pattern = format.replace(/[.+*?^$()[\]{}|\\/]/g, '\\$&').replace(FIELD, field => FIELDS[field]);
  return fromParts(new RegExp(`^${pattern}$`).exec(text)).isValid();
}

export function writeDate(date: Dayjs, format: string): string {
  return date.isValid() ? date.format(format) : 'Invalid date';
}

export function formatDate(value?: DateValue, format = DATE): string {
  return writeDate(readDate(value), format);
}

export const addDays = (date: string, days: number): string => readDate(date).add(days, 'days').format(DATE);

/** Hours with two decimals, an exact half rounded away from zero. */
export function hoursBetween(start: Dayjs, end: Dayjs): number {
  const span = end.diff(start);
  return (Math.sign(span) * Math.round(Math.abs(span) / 36_000)) / 100;
}

/** The date that a match describes. Missing parts of the date are those of today, missing parts of the time are 0. */
function fromParts(match: RegExpExecArray | null): Dayjs {
  if (!match?.groups) return dayjs(NaN);
  const { year, month, day, hour, minute, second, fraction = '', half, offset } = match.groups;
  // 24:00 is the end of the day. Times that are rounded up can reach it.
  const isDayEnd = hour === '24' && !Number(minute) && !Number(second);
  const today = new Date();
  const parts = [
    year ? Number(year) : today.getFullYear(),
    month ? monthIndex(month) : today.getMonth(),
    day ? Number(day) : today.getDate(),
    half ? (Number(hour) % 12) + (half.toLowerCase() === 'pm' ? 12 : 0) : Number(isDayEnd ? 0 : (hour ?? 0)),
    Number(minute ?? 0),
    Number(second ?? 0),
    Number(fraction.slice(0, 3).padEnd(3, '0')),
  ] as const;

  // `Date` turns 30 February into 2 March. Such a text counts as no date.
  const utc = new Date(Date.UTC(...parts));
  const kept = [utc.getUTCFullYear(), utc.getUTCMonth(), utc.getUTCDate(), utc.getUTCHours(), utc.getUTCMinutes()];
  if (kept.some((part, index) => part !== parts[index])) return dayjs(NaN);
  const date = offset ? dayjs(utc).subtract(offsetMinutes(offset), 'minutes') : dayjs(new Date(...parts));
  return isDayEnd ? date.add(1, 'day') : date;
}

function monthIndex(month: string): number {
  const named = MONTHS.indexOf(month.slice(0, 3).toLowerCase());
  return named < 0 ? Number(month) - 1 : named;
}

function offsetMinutes(offset: string): number {
  const [, sign, hours, minutes] = /([+-])(\d\d):?(\d\d)?/.exec(offset) ?? ['', '+', '0', '0'];
  return Number(`${sign}1`) * (Number(hours) * 60 + Number(minutes ?? 0));
}
