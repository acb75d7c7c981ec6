import { ServerRecord } from '../../base/store/server-record';

const LONG_FIELDS = ['projectInfo', 'workOrderNotes', 'technicianNotes', 'scheduleNotes', 'materialUsed'];

/** Copies a schedule or a running block for the log, which has no room for long fields. */
export function withoutLongFields(record: ServerRecord): ServerRecord {
  const short = { ...record };
  for (const field of LONG_FIELDS) if (short[field]) short[field] = { note: 'removed from data due to size.' };
  if (short['schedule']) short['schedule'] = withoutLongFields(short['schedule']);
  return short;
}
