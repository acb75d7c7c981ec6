import { sortedBy } from '../../base/store/sorted-by';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { MINUTES_OF_DAY, minutesOf } from './time-selection-utils.service';

/** A stretch of a day, in minutes by its clock. What goes on past midnight ends after 1440. */
export interface Span {
  start: number;
  end: number;
  /** Tells travel from the visit that it leads to. */
  block?: ScheduleBlock;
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

/** Whether any time on these schedules of a day is in conflict. */
export function isChartHasConflicts(schedules: Schedule[]): boolean {
  const blocks = schedules.flatMap(({ scheduleBlocks }) => scheduleBlocks);
  return runsOf(blocks.map(block => ({ ...spanOf(block.startTime!, block.endTime), block }))).some(hasConflict);
}

/** Whether any two of a run overlap, but for a visit and the travel to it: who left late is still on his way. */
export function hasConflict(run: Span[]): boolean {
  return run.some((span, index) =>
    run.slice(index + 1).some(next => next.start < span.end && !isWayTo(span, next) && !isWayTo(next, span)),
  );
}

const isWayTo = ({ block: travel }: Span, { block: visit }: Span) =>
  !!travel?.isTravel && !!visit && !visit.isJobCard && visit.scheduleId === travel.scheduleId;
