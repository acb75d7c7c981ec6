import { cutOut, dayOf } from './block-parts';
import { ScheduleBlock } from './schedule-block';

/**
 * Fits a block in among the recorded ones of its day, and gives them all. It becomes one with those of its own kind that it
 * overlaps or touches. Others lose what lies within it, and it is cut out of those around it. Where the two only overlap, time
 * for others who worked along keeps its length; any other gives way.
 */
export function mergeBlocks(block: ScheduleBlock, recorded: ScheduleBlock[]): ScheduleBlock[] {
  const start = block.startTime!;
  const end = block.getEnd()!;
  const near = recorded.filter(
    other =>
      other.id !== block.id &&
      // The office may have left it open.
      other.endTime &&
      dayOf(other.startTime!) === dayOf(block.startTime!) &&
      other.startTime! <= end &&
      other.getEnd()! >= start,
  );
  const same = near.filter(other => kindOf(other) === kindOf(block));
  const different = near.filter(other => !same.includes(other));
  const isAround = (other: ScheduleBlock) => other.startTime! <= start && other.getEnd()! >= end;
  const isShared = block.employeeIds.length || block.submittedFor?.length;
  const firm = isShared ? [] : different.filter(other => !isAround(other));

  const earlier = (blocks: ScheduleBlock[]) => blocks.filter(other => other.startTime! < start);
  const later = (blocks: ScheduleBlock[]) => blocks.filter(other => other.getEnd()! > end);
  const startTimes = (blocks: ScheduleBlock[]) => blocks.map(({ startTime }) => startTime!).sort();
  const ends = (blocks: ScheduleBlock[]) => blocks.map(other => other.getEnd()!).sort();

  const newStart = startTimes(earlier(same))[0] ?? ends(earlier(firm)).at(-1) ?? start;
  const newEnd = ends(later(same)).at(-1) ?? startTimes(later(firm))[0] ?? end;
  // Those on its two sides may leave nothing of it, and then give way themselves.
  if (newStart < newEnd) {
    block.setStartTime(newStart);
    if (newEnd !== end) block.setEndTime(newEnd);
  }
  return recorded.flatMap(other => {
    if (same.includes(other)) return [];
    return different.includes(other) ? cutOut(other, block) : other;
  });
}

/** Time for others who worked along is not one with time for the technician alone, nor travel with work of its rate. */
const kindOf = ({ labourTypeId, isTravel, employeeIds, submittedFor = [] }: ScheduleBlock) =>
  JSON.stringify([labourTypeId, isTravel, employeeIds, submittedFor]);
