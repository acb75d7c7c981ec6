import { ScheduleBlock } from './schedule-block';

/**
 * Fits a block in among the recorded ones of its day, and gives those that must go. It becomes one with blocks of its own
 * rate that it overlaps or touches. Of other rates it replaces what lies within it and gives way to what reaches beyond;
 * where that leaves nothing of it, it goes itself.
 */
export function mergeBlocks(block: ScheduleBlock, recorded: ScheduleBlock[]): ScheduleBlock[] {
  const start = block.startTime!;
  const end = endOf(block);
  const near = recorded.filter(
    other =>
      other.id !== block.id &&
      // The office may have left it open.
      other.endTime &&
      dayOf(other) === dayOf(block) &&
      other.startTime! <= end &&
      endOf(other) >= start,
  );
  const same = near.filter(other => kindOf(other) === kindOf(block));
  const different = near.filter(other => !same.includes(other));

  const earlier = (blocks: ScheduleBlock[]) => blocks.filter(other => other.startTime! < start);
  const later = (blocks: ScheduleBlock[]) => blocks.filter(other => endOf(other) > end);
  const startTimes = (blocks: ScheduleBlock[]) => blocks.map(({ startTime }) => startTime!).sort();
  const ends = (blocks: ScheduleBlock[]) => blocks.map(endOf).sort();

  const newStart = startTimes(earlier(same))[0] ?? ends(earlier(different)).at(-1) ?? start;
  const newEnd = ends(later(same)).at(-1) ?? startTimes(later(different))[0] ?? end;
  if (newStart >= newEnd) return [block];
  block.setStartTime(newStart);
  // As it was written: midnight has several forms.
  block.setEndTime([block, ...same].find(other => endOf(other) === newEnd)?.endTime ?? newEnd);
  return near.filter(other => same.includes(other) || (other.startTime! >= start && endOf(other) <= end));
}

/** Time for others who worked along is not one with time for the technician alone. */
const kindOf = ({ labourTypeId, employeeIds }: ScheduleBlock) => [labourTypeId, ...employeeIds].join();

const dayOf = ({ startTime }: ScheduleBlock) => startTime!.slice(0, 10);

/** As text that compares: midnight is the end of the block's day. */
const endOf = (block: ScheduleBlock) => (block.endTime!.endsWith(' 00:00') ? `${dayOf(block)} 24:00` : block.endTime!);
