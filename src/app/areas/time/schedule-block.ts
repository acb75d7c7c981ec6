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
  /** The length of this part. Not set until the time is divided among its cost centres. */
  hours?: number;
}

export type BlockTimes = Pick<ScheduleBlock, 'startTime' | 'endTime'>;

/** Cuts off the seconds that the server may send. */
const toMinutes = (time?: string | null): string | null => time?.slice(0, DATE_TIME.length) || null;

/** A stretch of time, scheduled or recorded. */
export class ScheduleBlock extends model(
  {
    id: uuid(),
    startTime: converted('StartTime', toMinutes),
    endTime: converted('EndTime', toMinutes),
    // This field stands after the times because their setters work out the hours. So a block from the server keeps the
    // hours that the server gives.
    hours: number('Hours', null),
    labourTypeId: labourTypeId(),
    labourTypeName: text('LabourTypeName'),
    /** Whether the time was recorded, not only scheduled. */
    isJobCard: converted('IsJobCard', Boolean),
    /** Whether the time is travel, whichever rate it has. */
    isTravel: local(false),
    /** The local id of the schedule that the block belongs to. */
    scheduleId: text('scheduleId', null),
    hasChange: flag('hasChange').notRestored(),
    /** The start and the end as times of day, such as "08:15". */
    startTimeHHmm: local<string>(),
    endTimeHHmm: local<string>(),
    /** The id of the cost centre or activity that the time is for. */
    associatedId: local<number | null>(),
    costCenters: local<CostCenterTime[] | null>().as('Costcenters'),
    /** The ids of others who worked along, and for whom the same time is still to be submitted. */
    employeeIds: local<number[]>([]),
    /** The ids of others for whom the same time was submitted already. */
    submittedFor: local<number[]>(),
    /** The text of `asText` when the time was submitted for others. */
    submittedAs: local<string>(),
    /** The id of the cost centre or activity on which the time was submitted for others. */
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

  /** A block without an end overlaps nothing. */
  overlaps(other: BlockTimes): boolean {
    const [end, otherEnd] = [endOf(this), endOf(other)];
    return !!end && !!otherEnd && this.startTime! < otherEnd && other.startTime! < end;
  }

  /**
   * Whether this time counts as the planned visit from which it was recorded: it reached the planned start, or took
   * half as long as planned. A single step is too little, because even the shortest stop is rounded up to one.
   */
  hasMade(visit: ScheduleBlock, step: number): boolean {
    const half = (visit.hoursFromTimes() ?? Infinity) / 2;
    const isLong = this.hours! >= half && this.hours! * 60 > step;
    return !this.isTravel && (isLong || this.getEnd()! >= visit.startTime!);
  }

  isSameTime({ startTime, endTime }: BlockTimes): boolean {
    return startTime === this.startTime && endTime === this.endTime;
  }

  /**
   * The start, the end and the rate as one text. Blocks are compared by this text, because the server knows nothing
   * else of recorded time.
   */
  asText(): string {
    return `${this.startTime} ${this.getEnd()} ${this.labourTypeId || 0}`;
  }

  isValid(): boolean {
    return !!this.associatedId;
  }

  /**
   * Whether the block can be saved. With `isRelaxed`, it only has to say what the time is for, and needs no times and
   * no rate.
   */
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

/** Gives the real end: 00:00 with the date of the start means the end of that day. */
export const endAfter = (start: Dayjs, end: Dayjs) =>
  end.isBefore(start) && end.isSame(start.startOf('day')) ? end.add(1, 'day') : end;

/** The end of a block in a form that can be compared as text, even if it is a midnight with the date of the start. */
export const endOf = ({ startTime, endTime }: BlockTimes) =>
  endTime && endAfter(readDate(startTime), readDate(endTime)).format(DATE_TIME);
