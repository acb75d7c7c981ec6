import { sortedBy } from '../../base/store/sorted-by';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { MINUTES_OF_DAY, minutesOf } from './time-selection-utils.service';

/**
 * A stretch of time, in minutes since the midnight before its start. If it goes on past the next midnight, it ends
 * after 1440.
 */
export interface Span {
  start: number;
  end: number;
  /**
   * The block to which the time belongs. It shows whether the time is travel, which may overlap the visit that it leads
   * to.
   */
  block?: ScheduleBlock;
}

/** The span between two times with their dates. Without an end, its length is zero. */
export function spanOf(startTime: string, endTime?: string | null): Span {
  const start = minutesOf(startTime.slice(11));
  if (!endTime) return { start, end: start };
  const end = minutesOf(endTime.slice(11));
  // An end at midnight may carry the date of the day that ends or of the day that begins.
  const isNextDay = !end || endTime.slice(0, 10) > startTime.slice(0, 10);
  return { start, end: isNextDay ? end + MINUTES_OF_DAY : end };
}

/** Groups the spans that overlap one another, in the order of their starts. Spans that only touch don't overlap. */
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

/** Whether any time on these schedules of a day is in conflict. */
export function isChartHasConflicts(schedules: Schedule[]): boolean {
  const blocks = schedules.flatMap(({ scheduleBlocks }) => scheduleBlocks);
  return runsOf(blocks.map(block => ({ ...spanOf(block.startTime!, block.endTime), block }))).some(hasConflict);
}

/**
 * Whether any two of the spans are in conflict. Travel may overlap the visit that it leads to: a technician who left
 * late is still on his way when the visit is to begin.
 */
export function hasConflict(run: Span[]): boolean {
  return run.some((span, index) =>
    run.slice(index + 1).some(next => next.start < span.end && !isWayTo(span, next) && !isWayTo(next, span)),
  );
}

const isWayTo = ({ block: travel }: Span, { block: visit }: Span) =>
  !!travel?.isTravel && !!visit && !visit.isJobCard && visit.scheduleId === travel.scheduleId;
