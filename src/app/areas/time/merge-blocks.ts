import { cutOut, dayOf } from './block-parts';
import { ScheduleBlock } from './schedule-block';

/**
 * Fits a new block in among the recorded ones of its day, and gives those that remain. Blocks of its own kind become
 * one with it, unless they were submitted for others and only touch it. Blocks of another kind within the new one are
 * removed, and one that lies around it is cut.
 *
 * Where only one end overlaps, the new block gets shorter. But if others worked along in it, the other block does, and
 * with `endsTravel` so does travel that began before it.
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
  // The others may have the time of one block while that of the next still waits to be sent. As one block, all of it
  // would be reported for them again.
  const isApart = (other: ScheduleBlock) => other.submittedFor?.length && !other.overlaps(block);
  const same = near.filter(other => kindOf(other) === kindOf(block) && !isApart(other));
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
