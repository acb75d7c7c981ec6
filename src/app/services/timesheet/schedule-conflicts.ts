import { ServerRecord } from '../store/server-record';
import { sortedBy } from '../store/sorted-by';
import { Schedule } from './schedule';

/** What the list of conflicts shows of a block's job, quote or activity. */
interface ConflictProject {
  activityName?: string;
  address?: string;
  conflictId?: string | number;
  customerName?: string;
  project?: ServerRecord;
  scheduleType?: number | null;
  tarVEXId?: number | null;
}

/** A block of time as the chart and the list of conflicts show it. */
export interface ConflictItem extends ConflictProject {
  associatedId?: number | null;
  startDateTime: string;
  endDateTime: string;
  /** Times of day. */
  startTime: string;
  endTime: string;
  /** Times of day as numbers: 815 is 08:15, and midnight at the end is 2400. */
  startTimeUnix: number;
  endTimeUnix: number;
  startTimePixel: { original: number; actual: number };
  endTimePixel: { original: number; actual: number };
  recordedTime: number;
  recordedTimeUnix: number;
  recordedTimePixel: number;
  hasConflicts: boolean;
  isJobCard: boolean;
  schedule: Schedule;
  scheduleBlockId: string;
}

/** An item for each block. `stripNonConflicts` finds out which of them conflict. */
export function hasConflicts(schedules: Schedule[], item?: ConflictProject): ConflictItem[] {
  const { activityName, address, conflictId, customerName, project, scheduleType, tarVEXId } = item ?? {};
  const shown = item && { activityName, address, conflictId, customerName, project, scheduleType, tarVEXId };
  return schedules.flatMap(schedule =>
    schedule.scheduleBlocks.map(block => {
      const [startDateTime, endDateTime] = [block.startTime ?? '', block.endTime ?? ''];
      const [startTime, endTime] = [startDateTime.slice(11), endDateTime.slice(11)];
      const hours = block.hours ?? 0;
      return {
        ...shown,
        associatedId: block.associatedId,
        startDateTime,
        endDateTime,
        startTime,
        endTime,
        startTimeUnix: toNumber(startTime),
        endTimeUnix: endTime === '00:00' ? 2400 : toNumber(endTime),
        startTimePixel: { original: 0, actual: 0 },
        endTimePixel: { original: 0, actual: 0 },
        recordedTime: hours,
        recordedTimeUnix: hours,
        recordedTimePixel: 100 * hours,
        hasConflicts: true,
        isJobCard: true,
        schedule,
        scheduleBlockId: block.id,
      };
    }),
  );
}

/** Those that overlap another one, of items in the order of their starts. */
export function stripNonConflicts(items: ConflictItem[]): ConflictItem[] {
  let latestEnd = 0;
  for (const [index, item] of items.entries()) {
    const next = items[index + 1];
    item.hasConflicts = item.startTimeUnix < latestEnd || item.endTimeUnix > next?.startTimeUnix;
    // What has no end yet is no number.
    latestEnd = Math.max(latestEnd, item.endTimeUnix || 0);
  }
  return items.filter(item => item.hasConflicts);
}

export function isChartHasConflicts(schedules: Schedule[]): boolean {
  return stripNonConflicts(sortedBy(hasConflicts(schedules), ['startTimeUnix'])).length > 1;
}

const toNumber = (time: string) => parseInt(time.replace(':', ''), 10);
