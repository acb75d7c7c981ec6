import { Injectable, inject } from '@angular/core';
import { Dayjs } from 'dayjs';
import { DateTimeService } from '../../base/basics/date-time.service';
import { DATE_TIME, formatDate, readDate } from '../../base/basics/dates';
import { ErrorService } from '../../base/basics/error.service';
import { EventService } from '../../base/basics/event.service';
import { ServerRecord } from '../../base/store/server-record';
import { QueryOptions } from '../../base/store/table-types';
import { SingleObjectTableService } from '../../base/store/table.service';
import { RoundedLength, carryOver, roundClockTime, roundLength, roundStart, textOfHours } from '../company/time-steps';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ProjectTS } from '../projects/project-ts';
import { withoutLongFields } from '../projects/without-long-fields';
import { BlockChoices } from './block-choices';
import { SCHEDULE_JOB_TYPE, Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { TravelRatesService } from './travel-rates.service';

/** The minutes that a time picker offers. */
const SCHEDULE_FORMAT_15_MIN_VALUES = '0,15,30,45';
const SCHEDULE_FORMAT_30_MIN_VALUES = '0,30';

/** The block of time that is being recorded, as a plain record. */
export interface RunningBlock {
  date?: string;
  /** Rounded, with its date or as a time on `date`. */
  startTime?: string;
  endTime?: string | null;
  endDate?: string | null;
  /** The times as they were, of which the length is reckoned. */
  actualStartDate?: string;
  actualStartTime?: string;
  /** As "+10:00", the time zone of all these times. */
  zone?: string;
  actualEndDate?: string | null;
  actualEndTime?: string | null;
  isEnded?: boolean | null;
  /** Known in Service alone. */
  mobileStatus?: 'Travelling' | 'Onsite';
  /** Travel where false; in Timesheet neither. */
  isWork?: boolean | null;
  isServiceModule?: boolean;
  /** The status of the midnight that it went past is queued. */
  isMidnightLogged?: boolean;
  /** In Service, as its card or Timesheet has chosen it last. */
  labourTypeId?: number | null;
  labourTypeName?: string;
  /** The local id of the block that is filled. In Service, that of a visit alone: recorded time would be lost to it. */
  scheduleBlockId?: string | null;
  /** What Timesheet has chosen for it. */
  choices?: Partial<BlockChoices>;
  /** The job, quote or activity as it was then: `MissingProjectsService.getStored` gives it as it is. */
  projectInfo?: ServerRecord | null;
  /** In Service, what the schedule that it belongs to is known by, and the travel that the work has ended. */
  schedule?: ServerRecord | null;
}

type CompanyId = number | null | undefined;
type DayOfWork = Pick<Schedule, 'date' | 'associatedId'>;
/** What the pages have open, or the record of it in the running block: both still say which of them is an activity. */
type ProjectKey = Pick<ProjectTS, 'tarVEXId' | 'isQuote'> & { isActivity?: boolean };

/** What a page of Service shows where a recording begins: its day, and the block that was opened. */
export type ShownBlock = Pick<RunningBlock, 'date' | 'scheduleBlockId'>;

/** What is being recorded now, if anything, and how the company rounds it. */
@Injectable({ providedIn: 'root' })
export class ScheduleBlockTSService extends SingleObjectTableService<RunningBlock> {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly errorService = inject(ErrorService);
  private readonly eventService = inject(EventService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly travelRatesService = inject(TravelRatesService);

  readonly DB_KEY = 'ScheduleBlockTS';

  createObject(record: ServerRecord): RunningBlock {
    return record as RunningBlock;
  }

  /**
   * For whoever ends it or begins another in its place: what can't be read would be lost. Waits for its turn, and so sees what
   * is still being written.
   */
  read(): Promise<RunningBlock | null> {
    return this.inTurn(() => this.get());
  }

  /** What can't be read counts as none. */
  async getDbData(): Promise<RunningBlock | null> {
    try {
      return await this.read();
    } catch (error) {
      this.logService.err('loadData() get() in schedule-blockTS service', error);
      return null;
    }
  }

  override async store(block: RunningBlock): Promise<void> {
    await super.store(block);
    this.eventService.publish('EVENT_TIMESHEET_IS_RECORDING_CHANGE');
  }

  override async delete(options?: QueryOptions<RunningBlock>): Promise<void> {
    await super.delete(options);
    this.eventService.publish('EVENT_TIMESHEET_IS_RECORDING_CHANGE');
  }

  /** Changes the running block as one step. Nothing is written where there is none, or no answer. */
  async mutate(mutationFn: (block: RunningBlock) => RunningBlock | undefined): Promise<void> {
    if (!mutationFn) throw this.reportMissing('ScheduleBlockTS.mutate', 'mutationFn');
    const isChanged = await this.inTurn(async () => {
      const block = await this.get();
      const changed = block && mutationFn(block);
      if (changed) await this.write(changed);
      return !!changed;
    });
    if (isChanged) this.eventService.publish('EVENT_TIMESHEET_IS_RECORDING_CHANGE');
  }

  async onIsRecording(): Promise<boolean> {
    return !!(await this.getDbData());
  }

  /** The running block as one of a schedule, with a new local id. */
  async getScheduleBlock(): Promise<ScheduleBlock | null> {
    const running = await this.getDbData();
    if (!running) return null;
    const { date = '', startTime, endDate, endTime } = running;
    const block = new ScheduleBlock();
    if (startTime) block.setStartTime(this.dateTimeService.convertDateAndTimeToDateTime(date, startTime));
    if (endTime) block.setEndTime(this.dateTimeService.convertDateAndTimeToDateTime(endDate ?? date, endTime));
    return block;
  }

  /** Until the card is saved, the travel that the work on it has ended is stored with the recording alone. */
  async getTravel(schedule: Schedule): Promise<ScheduleBlock[]> {
    const stored = (await this.read())?.schedule;
    return stored && this.isRunningblockForSchedule(schedule, stored) ? new Schedule(stored).jobcardBlocks : [];
  }

  isRunningblockForSchedule(currentSchedule?: DayOfWork | null, runningSchedule?: ServerRecord | null): boolean {
    if (currentSchedule && runningSchedule)
      return (
        currentSchedule.date === runningSchedule['date'] &&
        currentSchedule.associatedId === runningSchedule['associatedId']
      );
    this.reportMissing('ScheduleBlockTS.isRunningblockForSchedule', 'currentSchedule, runningBlockScheudle');
    return false;
  }

  /** The card is saved, with the travel before the work. */
  async updateScheduleInfo(schedule: Schedule): Promise<void> {
    if (!schedule) throw this.reportMissing('ScheduleBlockTS.updateScheduleInfo', 'schedule');
    await this.mutate(block =>
      block.schedule && this.isRunningblockForSchedule(schedule, block.schedule)
        ? { ...block, schedule: toKey(schedule) }
        : undefined,
    );
  }

  async isTravelBlockRunning(project: ProjectKey): Promise<boolean> {
    const block = await this.read();
    this.logService.log('isTravelBlockRunning()', null, block && withoutLongFields(block));
    return !!block?.projectInfo && isSameProject(project, block.projectInfo) && !block.isWork;
  }

  isScheduleBlockRunning(
    { projectInfo, date: runningDate }: RunningBlock,
    project: ProjectKey | null | undefined,
    date: string,
  ): boolean {
    if (!projectInfo || !project) return !projectInfo && !project;
    return isSameProject(project, projectInfo) && runningDate === date;
  }

  /** The cost centres of a quote have become those of a job, and the work on them goes on there. */
  moveToJob(quote: ProjectKey, job: ProjectTS): Promise<void> {
    return this.mutate(block => {
      const { projectInfo, schedule } = block;
      const isMoved =
        projectInfo && isSameProject(quote, projectInfo) && job.getCostCenterById(schedule?.['associatedId']);
      const ofJob = { ...schedule, projectId: job.tarVEXId, scheduleType: SCHEDULE_JOB_TYPE };
      return isMoved ? { ...block, projectInfo: job, schedule: ofJob } : undefined;
    });
  }

  /** From one of Service's panels. A card, which says what it shows, offers the rates: it needs no default one. */
  async startTravelInBackground(project: ProjectTS, schedule: Schedule, shown?: ShownBlock): Promise<void> {
    const now = readDate();
    const today = formatDate(now.toDate());
    const startTime = await this.calculateStartTime(now.format(DATE_TIME), project.companyId);
    const rates = await this.travelRatesService.getTravelRateByCompanyId(project.companyId!);
    const rate = rates.find(({ isDefault }) => isDefault) ?? rates[0];
    if (!rate && !shown) throw new Error(`Company ${project.companyId} has no travel rate`);
    await this.store({
      startTime,
      date: shown?.date ?? today,
      actualStartTime: now.format('HH:mm:ss'),
      actualStartDate: today,
      zone: now.format('Z'),
      mobileStatus: 'Travelling',
      labourTypeId: rate?.tarVEXId,
      labourTypeName: rate?.name,
      isWork: false,
      isServiceModule: true,
      projectInfo: project,
      schedule: toKey(schedule),
      isEnded: null,
      actualEndDate: null,
      actualEndTime: null,
      scheduleBlockId: schedule.findPlan(shown?.scheduleBlockId)?.id ?? null,
      endDate: null,
      endTime: null,
    });
  }

  async calculateStartTime(startDateTime: string, companyId: CompanyId): Promise<string | undefined> {
    if (this.lacks({ startDateTime }, companyId)) return undefined;
    return roundStart(startDateTime, await this.timesheetConfigService.getTimeSteps(companyId));
  }

  async getMinutesToBeAdded(
    endDateTime: string,
    startDateTime: string,
    companyId: CompanyId,
  ): Promise<RoundedLength | undefined> {
    if (this.lacks({ endDateTime, startDateTime }, companyId)) return undefined;
    const [start, end] = [readDate(startDateTime), readDate(endDateTime)];
    // The clock that goes back shows an hour twice: an end before its start is in the second one.
    const repeated = end.isBefore(start) ? end.utcOffset() - end.add(1, 'hour').utcOffset() : 0;
    return roundLength(
      end.diff(start, 'minutes') + repeated,
      await this.timesheetConfigService.getTimeSteps(companyId),
    );
  }

  /** As many whole steps after the rounded start as the time that really passed makes. */
  async calculateEndTime(
    endTime: string,
    actualStart: string,
    roundedStart: string,
    companyId: CompanyId,
    date: string,
  ): Promise<string | undefined> {
    if (this.lacks({ endTime, actualStart }, companyId) || !date) return undefined;
    const length = await this.getMinutesToBeAdded(`${date} ${endTime}`, actualStart, companyId);
    if (!length) return undefined;
    const start = readDate(roundedStart);
    const end = start.add(length.mins, 'minutes');
    if (end.format(DATE_TIME) > roundedStart) return end.format(DATE_TIME);
    // As if the clock had not gone back meanwhile.
    return end.add(start.utcOffset() - end.utcOffset(), 'minutes').format(DATE_TIME);
  }

  /** The minutes that a next block of the same rate begins earlier. Both are times of today. */
  async getTimeTobeAddedToStartWork(endTime: string, startTime: string, companyId: CompanyId): Promise<number> {
    if (!endTime || !startTime) throw new Error('The time to carry over needs a start and an end');
    const today = formatDate();
    const length = await this.getMinutesToBeAdded(`${today} ${endTime}`, `${today} ${startTime}`, companyId);
    return carryOver(length!);
  }

  /** For clocking on and off, and for the start of a new block. The end of a day can be 24:00. */
  async roundingTime(time: string, companyId: CompanyId): Promise<string> {
    return roundClockTime(time, await this.timesheetConfigService.getTimeSteps(companyId));
  }

  async getMinuteValues(companyId: CompanyId): Promise<string> {
    const { step } = await this.timesheetConfigService.getTimeSteps(companyId);
    return step === 15 ? SCHEDULE_FORMAT_15_MIN_VALUES : SCHEDULE_FORMAT_30_MIN_VALUES;
  }

  formatRecordedHours(startDate: string, startTime: string, endDate: string, endTime: string): string | undefined {
    // Midnight on the day of the start is the end of that day.
    const isDayEnd = endDate === startDate && endTime === '00:00' && startTime > endTime;
    const hours = this.dateTimeService.recordedHours(startDate, startTime, endDate, isDayEnd ? '24:00' : endTime);
    return hours === undefined ? undefined : textOfHours(hours);
  }

  private lacks(times: Record<string, unknown>, companyId: CompanyId): boolean {
    if (Object.values(times).every(Boolean)) return false;
    this.errorService.throw(this.errorService.errors.ParameterIsFalsy, { parameters: { ...times, companyId } });
    return true;
  }

  private reportMissing(location: string, parameter: string): Error {
    this.errorService.throw(this.errorService.errors.ParameterIsFalsy, { location, parameter });
    return new Error(`${location}: ${parameter} is missing`);
  }
}

/** The present time on the clock that a recording began with: who drives into another time zone has worked no longer. */
export function nowFor({ actualStartDate, actualStartTime, zone }: RunningBlock): Dayjs {
  if (!zone) return readDate();
  const start = `${actualStartDate}T${actualStartTime}`;
  const local = formatDate(start + zone, 'YYYY-MM-DDTHH:mm:ss');
  return readDate().subtract(readDate(`${local}Z`).diff(readDate(`${start}Z`)));
}

/** What a schedule is known by. */
export function toKey({ id, tarVEXId, date, projectId, associatedId, scheduleType }: Schedule): Schedule {
  return Object.assign(new Schedule(), { id, tarVEXId, date, projectId, associatedId, scheduleType });
}

/** A job, a quote and an activity may have the same id. */
const isSameProject = ({ tarVEXId, isQuote, isActivity }: ProjectKey, projectInfo: ServerRecord) =>
  tarVEXId === projectInfo['tarVEXId'] &&
  isQuote === projectInfo['isQuote'] &&
  !!isActivity === !!projectInfo['isActivity'];
