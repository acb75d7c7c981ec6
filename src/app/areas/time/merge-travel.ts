import { copyOf } from '../../base/store/copy-of';
import { ScheduleBlock } from './schedule-block';

/** Shows travel as part of the work that begins when the travel ends. The given blocks aren't changed. */
export function mergeTravel(blocks: ScheduleBlock[], travelRates: string[]): ScheduleBlock[] {
  const isTravel = ({ labourTypeName }: ScheduleBlock) => travelRates.includes(labourTypeName);
  if (!blocks.some(isTravel)) return blocks;
  const copies = copyOf(blocks);
  const work = copies.filter(block => !isTravel(block));
  const merged = copies.filter(isTravel).filter(travel => {
    const reached = work.filter(({ startTime }) => startTime === travel.endTime);
    for (const block of reached) block.setStartTime(travel.startTime);
    return reached.length > 0;
  });
  return copies.filter(block => !merged.includes(block));
}
