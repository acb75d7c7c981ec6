import { cutOut, dayOf } from './block-parts';
import { ScheduleBlock } from './schedule-block';

/**
 * Fits a new block in among the other recorded blocks of its day. Gives `recorded` without the blocks that are gone.
 *
 * - A block of the same kind that it overlaps or touches becomes one with it.
 * - A block of another kind within the new one is removed. If it lies around the new one, the new time is cut out of
 *   it.
 * - If a block of another kind overlaps only one end, the new block gets shorter. But if others worked along in the new
 *   block, the other one gets shorter instead. With `endsTravel`, so does travel that began before the new block.
 */
export function mergeBlocks(block: ScheduleBlock, recorded: ScheduleBlock[], endsTravel = false): ScheduleBlock[] {
  const start = block.startTime!;
  const end = block.getEnd()!;
  const near = recorded.filter(
    other =>
      other.id !== block.id &&
      // The office may have recorded a block without an end.
      other.endTime &&
      dayOf(other.startTime!) === dayOf(block.startTime!) &&
      other.startTime! <= end &&
      other.getEnd()! >= start,
  );
  const same = near.filter(other => kindOf(other) === kindOf(block));
  const different = near.filter(other => !same.includes(other));
  const isAround = (other: ScheduleBlock) => other.startTime! <= start && other.getEnd()! >= end;
  const isShared = block.employeeIds.length || block.submittedFor?.length;
  const isEnded = (other: ScheduleBlock) => endsTravel && other.isTravel && other.startTime! < start;
  const firm = isShared ? [] : different.filter(other => !isAround(other) && !isEnded(other));

  const earlier = (blocks: ScheduleBlock[]) => blocks.filter(other => other.startTime! < start);
  const later = (blocks: ScheduleBlock[]) => blocks.filter(other => other.getEnd()! > end);
  const startTimes = (blocks: ScheduleBlock[]) => blocks.map(({ startTime }) => startTime!).sort();
  const ends = (blocks: ScheduleBlock[]) => blocks.map(other => other.getEnd()!).sort();

  const newStart = startTimes(earlier(same))[0] ?? ends(earlier(firm)).at(-1) ?? start;
  const newEnd = ends(later(same)).at(-1) ?? startTimes(later(firm))[0] ?? end;
  // The blocks at both ends may leave no time for the new one. It then keeps its times, and those blocks are cut.
  if (newStart < newEnd) {
    block.setStartTime(newStart);
    if (newEnd !== end) block.setEndTime(newEnd);
  }
  return recorded.flatMap(other => {
    if (same.includes(other)) return [];
    return different.includes(other) ? cutOut(other, block) : other;
  });
}

/** Only blocks of the same kind become one: with the same rate, both travel or both work, and for the same people. */
const kindOf = ({ labourTypeId, isTravel, employeeIds, submittedFor = [] }: ScheduleBlock) =>
  JSON.stringify([labourTypeId, isTravel, employeeIds, submittedFor]);
