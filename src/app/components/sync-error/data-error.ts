import type { MobileStatusLog } from '../../areas/projects/mobile-status-log';
import type { Schedule } from '../../areas/time/schedule';
import { ApiMessage } from '../../base/queue/api-message';

/** A message that could not be sent, with those that are retried and discarded along with it. */
export interface DataError {
  message: ApiMessage;
  associatedErrors: ApiMessage[];
}

/**
 * Groups the messages that could not be sent. If the time of a schedule is among them, its materials and statuses are
 * shown with it. Time for a colleague stands alone.
 */
export function groupErrors(messages: ApiMessage[]): DataError[] {
  const isOwnTime = ({ entity, entityType }: ApiMessage) =>
    entityType === 'schedule' && !entity!.entityObj['duplicateEmployeeID'];
  const schedules = messages.filter(isOwnTime);
  return messages
    .filter(message => !schedules.some(schedule => belongs(message, schedule)))
    .map(message => ({
      message,
      associatedErrors: schedules.includes(message) ? messages.filter(other => belongs(other, message)) : [],
    }));
}

const BELONGS: Partial<Record<string, (message: ApiMessage, schedule: Schedule) => boolean>> = {
  'stock-material': ({ entity }, { date, associatedId }) => {
    const other = entity!.entityObj as Schedule;
    return other.date === date && other.associatedId === associatedId;
  },
  'mobile-status-log': ({ entity }, { date, associatedId }) => {
    const log = entity!.entityObj as MobileStatusLog;
    return log.jobCardDate === date && log.costCenterId === associatedId;
  },
};

/**
 * Whether a message belongs to a schedule. Jobs, quotes and activities number their cost centres separately, so the
 * kind must be the same, too.
 */
const belongs = (message: ApiMessage, schedule: ApiMessage) =>
  message.messageType === schedule.messageType &&
  !!BELONGS[message.entityType]?.(message, schedule.entity!.entityObj as Schedule);
