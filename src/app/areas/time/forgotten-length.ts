import { hoursBetween, readDate } from '../../base/basics/dates';
import { textOfHours } from '../company/time-steps';

/** The hours after which a recording was most likely forgotten. */
const LONG = 12;

/** The length of a recording as text, if it was most likely forgotten. Without an end, it still runs. */
export function forgottenLengthOf({ startTime, endTime }: { startTime: string; endTime?: string }): string | undefined {
  const hours = hoursBetween(readDate(startTime), readDate(endTime));
  return hours > LONG ? textOfHours(hours) : undefined;
}
