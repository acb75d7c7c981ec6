import { ServerRecord } from '../../base/store/server-record';

const LONG_FIELDS = ['projectInfo', 'workOrderNotes', 'technicianNotes', 'scheduleNotes', 'materialUsed'];

/** A schedule or running block for the log, which has room for little. */
export function withoutLongFields(record: ServerRecord): ServerRecord {
  const short = { ...record };
  for (const field of LONG_FIELDS) if (short[field]) short[field] = { note: 'removed from data due to size.' };
  if (short['schedule']) short['schedule'] = withoutLongFields(short['schedule']);
  return short;
}
