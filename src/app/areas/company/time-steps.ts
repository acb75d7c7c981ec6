import { DATE_TIME, formatDate } from '../../base/basics/dates';

/** How a company rounds time, in minutes. */
export interface TimeSteps {
  step: number;
  threshold: number;
}

export interface RoundedLength {
  mins: number;
  scheduleFormat: number;
  timeBlockThreshold: number;
  /** The part of the last step that was recorded, where it counts as a whole one. */
  timeTobeAddedToStartWork: number;
  /** The length itself where it is shorter than a step. */
  timeDiff: number;
}

/** To the nearest step. Reckoned by the clock, which on two days a year isn't the time since midnight. */
export function roundStart(dateTime: string, { step }: TimeSteps): string {
  const [date, time] = dateTime.split(' ');
  const [hours, minutes, seconds = 0] = time.split(':').map(Number);
  const rounded = Math.round((hours * 60 + minutes + seconds / 60) / step) * step;
  return formatDate(`${date} ${clockTime(Math.floor(rounded / 60), rounded % 60)}`, DATE_TIME);
}

/** At least one step. What exceeds the steps counts as another only above the threshold. */
export function roundLength(length: number, { step, threshold }: TimeSteps): RoundedLength {
  const counted = Math.max(length, step);
  const rest = counted % step;
  const isRoundedUp = rest > threshold;
  return {
    mins: counted - rest + (isRoundedUp ? step : 0),
    scheduleFormat: step,
    timeBlockThreshold: threshold,
    timeTobeAddedToStartWork: isRoundedUp ? rest : 0,
    timeDiff: length < step ? length : 0,
  };
}

/** What the next block takes over of a length that was rounded. */
export function carryOver({ timeDiff, timeTobeAddedToStartWork, timeBlockThreshold }: RoundedLength): number {
  if (!timeDiff) return timeTobeAddedToStartWork;
  return timeDiff > timeBlockThreshold ? timeDiff : 0;
}

/** Rounds up from the threshold on, unlike a length. The end of the day is 24:00. */
export function roundClockTime(time: string, { step, threshold }: TimeSteps): string {
  const [hours, minutes] = time.split(':').map(Number);
  const rest = minutes % step;
  const rounded = minutes - rest + (rest && rest >= threshold ? step : 0);
  return rounded < 60 ? clockTime(hours, rounded) : clockTime(hours + 1, 0);
}

/** Without text where there is no time. */
export function textOfHours(decimalHours: number): string | undefined {
  // Two decimals are exact enough to tell the minute.
  const length = Math.round(Math.abs(decimalHours) * 60);
  const hours = Math.floor(length / 60);
  const minutes = length % 60;
  return [hours && `${hours} hr`, minutes && `${minutes} mins`].filter(Boolean).join(' ') || undefined;
}

export const twoDigits = (value?: number | string | null): string => String(value || 0).padStart(2, '0');

const clockTime = (hours: number, minutes: number) => `${twoDigits(hours)}:${twoDigits(minutes)}`;
