import { StoppedRecording } from './stopped-recordings.service';

/** Named by the button that the pages offer then. */
export const CLOCK_ON = 1;
export const CLOCK_OFF = 2;
export const UNDO_CLOCK_OFF = 3;
/** Clocked off in spite of gaps. */
export const CLOCK_OFF_ANYWAY = 4;

export type ClockStatus = typeof CLOCK_ON | typeof CLOCK_OFF | typeof UNDO_CLOCK_OFF | typeof CLOCK_OFF_ANYWAY;

/** What a technician has clocked today, in the local time of the device. */
export interface ClockRecord {
  userName: string;
  startTimeClockOn: string;
  /** Null right after the clock-on, empty once a clock-off was taken back. */
  endTimeClockOff: string | null;
  clockStatus: ClockStatus;
  /** Of what was reported of the clocked period. */
  recordedHrs?: number;
  totalWorkDay?: string | 0;
  isClockOff?: false;
}

/** Clocked time without a block; its ends are times of day as the technician reads them. */
export interface Gap {
  /** The day of its start. */
  date: string;
  startTime: string;
  endTime: string;
  duration: string;
}

/** Time that is still recorded, which has no end, or was and isn't submitted. */
export interface OpenTime extends Pick<StoppedRecording, 'date' | 'startTime' | 'projectInfo' | 'lostWork'> {
  endTime: string | null;
}

/** As the technician reads them. */
export interface OpenTimeTexts {
  span: string;
  /** For whom, or which activity. */
  work: string;
}

export interface GapResult {
  gapTime: Gap[];
  /** Of what was reported. */
  recordedHrs: number;
  openTimes: OpenTime[];
}

/** A clock-off that waits for the technician's word on its gaps, and on what isn't submitted. */
export interface ClockOffData {
  scd: GapResult;
  clockOnOffData: ClockRecord;
  /** The clocked period in steps of the company. */
  tClockData: { startTimeClockOn: string; endTimeClockOff: string };
}
