import { StoppedRecording } from './stopped-recordings.service';

/** Each status is named after the button that the pages offer next. */
export const CLOCK_ON = 1;
export const CLOCK_OFF = 2;
export const UNDO_CLOCK_OFF = 3;
/** The technician has clocked off in spite of gaps. The pages then don't offer to undo that. */
export const CLOCK_OFF_ANYWAY = 4;

export type ClockStatus = typeof CLOCK_ON | typeof CLOCK_OFF | typeof UNDO_CLOCK_OFF | typeof CLOCK_OFF_ANYWAY;

/** When a technician clocked on and off, in the local time of the device. */
export interface ClockRecord {
  userName: string;
  startTimeClockOn: string;
  /** Null right after the clock-on, empty once a clock-off was taken back. */
  endTimeClockOff: string | null;
  clockStatus: ClockStatus;
  /** The hours that were reported for the clocked period. */
  recordedHrs?: number;
  totalWorkDay?: string | 0;
  isClockOff?: false;
}

/** Clocked time in which nothing was recorded. Its start and end are times of day in the technician's format. */
export interface Gap {
  /** The day on which the gap begins. */
  date: string;
  startTime: string;
  endTime: string;
  duration: string;
}

/** Time that isn't submitted yet. It has no end while it is still being recorded. */
export interface OpenTime extends Pick<StoppedRecording, 'date' | 'startTime' | 'projectInfo' | 'lostWork'> {
  endTime: string | null;
}

/** An `OpenTime` as the technician reads it. */
export interface OpenTimeTexts {
  span: string;
  /** The customer of the job or quote, or the name of the activity. */
  work: string;
}

export interface GapResult {
  gapTime: Gap[];
  /** The hours that were reported for the clocked period. */
  recordedHrs: number;
  openTimes: OpenTime[];
}

/** A clock-off for which the technician still has to say what to do about gaps and about time that isn't submitted. */
export interface ClockOffData {
  scd: GapResult;
  clockOnOffData: ClockRecord;
  /** The clocked period, rounded to the steps of the company. */
  tClockData: { startTimeClockOn: string; endTimeClockOff: string };
}
