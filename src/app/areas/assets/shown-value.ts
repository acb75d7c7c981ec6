import { formatDate, readDate } from '../../base/basics/dates';
import { ServerRecord } from '../../base/store/server-record';
import { FIELD_DATE } from './asset-type';

/** The stored value of a custom field as a list shows it. */
export function shownValue({ type }: ServerRecord, value: string | null): string {
  if (type !== FIELD_DATE || !value) return value ?? '';
  return readDate(value).isValid() ? formatDate(value, 'DD MMM YYYY') : `Invalid date: ${value}`;
}
