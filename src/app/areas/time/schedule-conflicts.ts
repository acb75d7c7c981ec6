import { sortedBy } from '../../base/store/sorted-by';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { MINUTES_OF_DAY, minutesOf } from './time-selection-utils.service';

/** A stretch of a day, in minutes by its clock. What goes on past midnight ends after 1440. */
export interface Span {
  start: number;
  end: number;
}

/** Takes the times with their dates. What has not ended yet has no length. */
export function spanOf(startTime: string, endTime?: string | null): Span {
  const start = minutesOf(startTime.slice(11));
  if (!endTime) return { start, end: start };
  const end = minutesOf(endTime.slice(11));
  // Midnight at the end carries the date of either day.
  const isNextDay = !end || endTime.slice(0, 10) > startTime.slice(0, 10);
  return { start, end: isNextDay ? end + MINUTES_OF_DAY : end };
}

/** In the order of their starts, those together that overlap one another. What only touches doesn't. */
export function runsOf<T extends Span>(spans: T[]): T[][] {
  const runs: T[][] = [];
  let latestEnd = 0;
  for (const span of sortedBy(spans, ['start'])) {
    if (span.start < latestEnd) runs.at(-1)!.push(span);
    else runs.push([span]);
    latestEnd = Math.max(latestEnd, span.end);
  }
  return runs;
}

/** Whether any time on these schedules of a day overlaps. */
export function isChartHasConflicts(schedules: Schedule[]): boolean {
  return doOverlap(...schedules.flatMap(({ scheduleBlocks }) => scheduleBlocks));
}

/** Whether any of these blocks of a day do. */
export function doOverlap(...blocks: ScheduleBlock[]): boolean {
  return runsOf(blocks.map(({ startTime, endTime }) => spanOf(startTime!, endTime))).some(({ length }) => length > 1);
}
