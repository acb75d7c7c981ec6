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
  /** How many minutes of the last step were recorded, if it counts as a whole step. Otherwise 0. */
  timeTobeAddedToStartWork: number;
  /** The length if it is shorter than a step. Otherwise 0. */
  timeDiff: number;
}

/**
 * Rounds a start to the nearest step of the clock. Works with the time that the clock shows, because the time since
 * midnight is an hour off on the days when the clock changes.
 */
export function roundStart(dateTime: string, { step }: TimeSteps): string {
  const [date, time] = dateTime.split(' ');
  const [hours, minutes, seconds = 0] = time.split(':').map(Number);
  const rounded = Math.round((hours * 60 + minutes + seconds / 60) / step) * step;
  return formatDate(`${date} ${clockTime(Math.floor(rounded / 60), rounded % 60)}`, DATE_TIME);
}

/**
 * Rounds a length to whole steps, and to at least one. What is left over counts as another step only if it exceeds the
 * threshold.
 */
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

/** How many minutes earlier the next block begins, because the length of this one was rounded. */
export function carryOver({ timeDiff, timeTobeAddedToStartWork, timeBlockThreshold }: RoundedLength): number {
  if (!timeDiff) return timeTobeAddedToStartWork;
  return timeDiff > timeBlockThreshold ? timeDiff : 0;
}

/**
 * Rounds a time of day to a whole step. At the threshold it is rounded up, while a length must exceed the threshold.
 * The end of the day is 24:00.
 */
export function roundClockTime(time: string, { step, threshold }: TimeSteps): string {
  const [hours, minutes] = time.split(':').map(Number);
  const rest = minutes % step;
  const rounded = minutes - rest + (rest && rest >= threshold ? step : 0);
  return rounded < 60 ? clockTime(hours, rounded) : clockTime(hours + 1, 0);
}

/** A length in words, such as "1 hr 15 mins". Gives nothing if there is no time. */
export function textOfHours(decimalHours: number): string | undefined {
  // The hours may be rounded to two decimals. That is still exact enough to give the right minute.
  const length = Math.round(Math.abs(decimalHours) * 60);
  const hours = Math.floor(length / 60);
  const minutes = length % 60;
  return [hours && `${hours} hr`, minutes && `${minutes} mins`].filter(Boolean).join(' ') || undefined;
}

export const twoDigits = (value?: number | string | null): string => String(value || 0).padStart(2, '0');

const clockTime = (hours: number, minutes: number) => `${twoDigits(hours)}:${twoDigits(minutes)}`;
