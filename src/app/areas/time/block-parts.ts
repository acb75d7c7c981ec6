import { DATE_TIME, formatDate, readDate } from '../../base/basics/dates';
import { copyOf } from '../../base/store/copy-of';
import { BlockTimes, ScheduleBlock, endOf } from './schedule-block';
import { endOn } from './time-selection-utils.service';

/** A part of a day without any block. Its times are "HH:mm". */
export interface TimeGap {
  startTime: string;
  endTime: string;
}

export const dayOf = (dateTime: string): string => dateTime.slice(0, 'YYYY-MM-DD'.length);

/**
 * Divides a block into one for each of its cost centres, one after the other. If it is too short, some get none. The
 * first part keeps the id of the whole block.
 */
export function partsOf(block: ScheduleBlock): ScheduleBlock[] {
  const withTime = block.costCenters!.filter(({ hours }) => hours !== 0);
  const entries = withTime.length ? withTime : block.costCenters!.slice(0, 1);
  let startTime = block.startTime!;
  return entries.map((entry, index, { length }) => {
    const isLast = index === length - 1;
    const endTime = isLast ? block.endTime! : timeAfter(startTime, entry.hours! * 60);
    const { costCenterId, labourTypeId, labourTypeName } = entry;
    const part = Object.assign(copyOf(block), {
      id: index ? crypto.randomUUID() : block.id,
      associatedId: costCenterId,
      labourTypeId,
      labourTypeName,
      costCenters: [entry],
    });
    part.setStartTime(startTime);
    part.setEndTime(endTime);
    startTime = endTime;
    return part;
  });
}

/**
 * Splits a block at the first midnight after its start. The second part never goes past the next midnight, even if a
 * forgotten recording did.
 */
export function splitAtMidnight(block: ScheduleBlock): ScheduleBlock[] {
  const midnight = endOn(dayOf(block.startTime!), '00:00');
  if (block.endTime! <= midnight) return [block];
  const next = Object.assign(copyOf(block), { id: crypto.randomUUID() });
  next.setStartTime(midnight);
  next.setEndTime(endOn(dayOf(midnight), block.endTimeHHmm!));
  block.setEndTime(midnight);
  return [block, next];
}

/** Cuts other blocks, which must have an end, out of a block. The first part that is left is the block itself. */
export function cutOut(block: ScheduleBlock, ...others: BlockTimes[]): ScheduleBlock[] {
  return others.reduce((parts, other) => parts.flatMap(part => cutOutOne(part, other)), [block]);
}

function cutOutOne(block: ScheduleBlock, other: BlockTimes): ScheduleBlock[] {
  const { startTime, endTime } = block;
  const [start, end] = [other.startTime!, endOf(other)!];
  const before = startTime! < start && [startTime, block.getEnd()! > start ? start : endTime];
  const after = block.getEnd()! > end && [startTime! < end ? end : startTime, endTime];
  const left = [before, after].filter(times => !!times);
  return left.map(([from, until], index) => {
    const part = index ? Object.assign(copyOf(block), { id: crypto.randomUUID() }) : block;
    part.setStartTime(from);
    part.setEndTime(until);
    return part;
  });
}

/** Makes a copy of a block for each gap of a day. Its cost centres share the time of all gaps evenly. */
export function fillGaps(block: ScheduleBlock, gaps: TimeGap[], date: string, step: number): ScheduleBlock[] {
  const entries = block.costCenters ?? [];
  let turn = 0;
  return gaps.map(gap => {
    const filled = Object.assign(copyOf(block), { id: crypto.randomUUID(), hasChange: true });
    filled.setStartTime(`${date} ${gap.startTime}`);
    filled.setEndTime(endOn(date, gap.endTime));
    if (!entries.length) return filled;
    const steps = entries.map(() => 0);
    for (let dealt = 0; dealt < filled.hours! * 60; dealt += step) steps[turn++ % entries.length]++;
    filled.costCenters = entries.map((entry, index) => ({ ...entry, hours: (steps[index] * step) / 60 }));
    return filled;
  });
}

export const timeAfter = (start: string, minutes: number): string =>
  formatDate(readDate(start).add(minutes, 'minutes').toDate(), DATE_TIME);
