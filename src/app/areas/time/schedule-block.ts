import { Dayjs } from 'dayjs';
import { DATE_TIME, formatDate, hoursBetween, readDate } from '../../base/basics/dates';
import { converted, flag, local, model, number, text, uuid } from '../../base/store/model';
import { labourTypeId } from '../projects/labour-type-id';

/** The part of a block's time that goes to one cost centre. */
export interface CostCenterTime {
  costCenterId: number;
  labourTypeId?: number | null;
  labourTypeName?: string;
  workNotes?: string | null;
  /** Known once the time is split. */
  hours?: number;
}

export type BlockTimes = Pick<ScheduleBlock, 'startTime' | 'endTime'>;

/** The server may send seconds. */
const toMinutes = (time?: string | null): string | null => time?.slice(0, DATE_TIME.length) || null;

/** A stretch of time, scheduled or recorded. */
export class ScheduleBlock extends model(
  {
    id: uuid(),
    startTime: converted('StartTime', toMinutes),
    endTime: converted('EndTime', toMinutes),
    // After the times, whose setters work it out: a block of the server keeps the server's.
    hours: number('Hours', null),
    labourTypeId: labourTypeId(),
    labourTypeName: text('LabourTypeName'),
    /** Recorded, not only scheduled. */
    isJobCard: converted('IsJobCard', Boolean),
    /** Whatever its rate is. */
    isTravel: local(false),
    /** The local id. */
    scheduleId: text('scheduleId', null),
    hasChange: flag('hasChange').notRestored(),
    /** The times of day. */
    startTimeHHmm: local<string>(),
    endTimeHHmm: local<string>(),
    /** The cost centre or activity of its schedule. */
    associatedId: local<number | null>(),
    costCenters: local<CostCenterTime[] | null>().as('Costcenters'),
    /** Others whom the same time is recorded for. */
    employeeIds: local<number[]>([]),
    /** Those for whom it was submitted already, and what it said then, on which cost centre. */
    submittedFor: local<number[]>(),
    submittedAs: local<string>(),
    submittedOn: local<number | null>(),
    isOpen: local(false).notRestored(),
    isActivity: local(false).notRestored(),
    hasArchivedScheduleRate: local(false).notRestored(),
  },
  'setStartTime',
  'setEndTime',
) {
  setStartTime(time: string | null): void {
    if (time === this.startTime) return;
    this.startTime = time;
    this.startTimeHHmm = timeOfDay(time);
    this.hours = this.hoursFromTimes();
  }

  setEndTime(time: string | null): void {
    if (time === this.endTime) return;
    this.endTime = time;
    this.endTimeHHmm = timeOfDay(time);
    this.hours = this.hoursFromTimes();
  }

  getEnd(): string | null {
    return endOf(this);
  }

  /** What has no end yet overlaps nothing. */
  overlaps(other: BlockTimes): boolean {
    const [end, otherEnd] = [endOf(this), endOf(other)];
    return !!end && !!otherEnd && this.startTime! < otherEnd && other.startTime! < end;
  }

  /**
   * Whether this recorded time counts as the visit that it was started from: it went on until the visit was to begin,
   * or took at least half as long. In the second case it must exceed `step` minutes, to which the shortest stop is
   * rounded up. Travel never counts.
   */
  hasMade(visit: ScheduleBlock, step: number): boolean {
    const half = (visit.hoursFromTimes() ?? Infinity) / 2;
    const isLong = this.hours! >= half && this.hours! * 60 > step;
    return !this.isTravel && (isLong || this.getEnd()! >= visit.startTime!);
  }

  isSameTime({ startTime, endTime }: BlockTimes): boolean {
    return startTime === this.startTime && endTime === this.endTime;
  }

  /** What the server knows of recorded time, in one form. */
  asText(): string {
    return `${this.startTime} ${this.getEnd()} ${this.labourTypeId || 0}`;
  }

  isValid(): boolean {
    return !!this.associatedId;
  }

  /** Whether it can be saved; the relaxed answer asks only what the time is for. */
  isComplete(isRelaxed = false): boolean {
    if (!this.isActivity && !this.associatedId && !this.costCenters?.length) return false;
    return isRelaxed || ((this.isActivity || !!this.labourTypeId) && (this.hoursFromTimes() ?? 0) > 0);
  }

  private hoursFromTimes(): number | null {
    if (!this.startTime || !this.endTime) return null;
    const start = readDate(this.startTime);
    return hoursBetween(start, endAfter(start, readDate(this.endTime)));
  }
}

export const timeOfDay = (time: string | null) => (time ? formatDate(time, 'HH:mm') : undefined);

/** Midnight on the day of the start is the end of that day. */
export const endAfter = (start: Dayjs, end: Dayjs) =>
  end.isBefore(start) && end.isSame(start.startOf('day')) ? end.add(1, 'day') : end;

/** In the form that compares: midnight may be written with the day of the start. */
export const endOf = ({ startTime, endTime }: BlockTimes) =>
  endTime && endAfter(readDate(startTime), readDate(endTime)).format(DATE_TIME);
