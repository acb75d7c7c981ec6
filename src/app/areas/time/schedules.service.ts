import { Injectable, inject } from '@angular/core';
import { DATE_TIME, formatDate, readDate } from '../../base/basics/dates';
import { ErrorService } from '../../base/basics/error.service';
import { LogService } from '../../base/basics/log.service';
import { MessageConfiguration } from '../../base/basics/message-configuration';
import { translatable } from '../../base/basics/translatable';
import { UserError } from '../../base/basics/user-error';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ActivitiesService } from '../projects/activities.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { QuotesService } from '../projects/quotes.service';
import { BlockChoices } from './block-choices';
import { mergeBlocks } from './merge-blocks';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { RunningBlock, ScheduleBlockTSService } from './schedule-block-ts.service';
import { SchedulesDbService } from './schedules-db.service';
import { SharedTimesService, copyIdOf } from './shared-times.service';

/** What `ProjectTimes` is editing. Service hands over no such object, because it only has the schedule itself. */
export interface TimesheetEditing {
  isActivity: boolean;
  currentDate: string;
  /** The schedules of the current date. */
  schedules: Schedule[];
  /** The schedules of all dates. */
  projectSchedules: Schedule[];
  projectInfo: ProjectTS;
}

/** A stretch of time that was recorded. */
interface RecordedTime {
  date?: string;
  /** With its date, or a time of day on `date`. */
  startTime?: string;
  endTime?: string | null;
  labourTypeId?: number | null;
  labourTypeName?: string;
  projectInfo?: ServerRecord | null;
  /** The id of the planned visit that the recording was started from. */
  scheduleBlockId?: string | null;
  mobileStatus?: RunningBlock['mobileStatus'];
  choices?: Partial<BlockChoices>;
  /** Whether the technician has moved the start in Timesheet. */
  isMoved?: boolean;
}

type ScheduleProjectInfo = NonNullable<Schedule['projectInfo']>;

/** Puts time into schedules, and queues the schedules for the server. */
@Injectable({ providedIn: 'root' })
export class SchedulesService {
  private readonly activitiesService = inject(ActivitiesService);
  private readonly errorService = inject(ErrorService);
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly jobsService = inject(JobsService);
  private readonly logService = inject(LogService);
  private readonly quotesService = inject(QuotesService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly sharedTimes = inject(SharedTimesService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);

  /** `associatedId` is the id of a cost centre, or of an activity. */
  async makeNewScheduleObject(
    date: string,
    associatedId: number,
    project: ProjectTS,
    isActivity: boolean,
  ): Promise<Schedule> {
    const schedule = Object.assign(new Schedule(), { date, associatedId, draft: true });
    if (!isActivity) {
      const scheduleType = project.isQuote ? SCHEDULE_QUOTE_TYPE : SCHEDULE_JOB_TYPE;
      return Object.assign(schedule, { projectId: project.tarVEXId, scheduleType });
    }
    const activity = await this.activitiesService.getActivity(associatedId);
    if (!activity)
      throw new UserError(
        translatable('The office has removed this activity. Please go back and choose what this time is for.'),
      );
    return Object.assign(schedule, { activityName: activity.name, scheduleType: SCHEDULE_ACTIVITY });
  }

  /**
   * A complete block counts as recorded and replaces the planned time that it overlaps, unless it is travel.
   * `endsTravel` ends other travel where the block starts, because the technician has set or seen that start in
   * Timesheet.
   */
  addScheduleBlockToExistingSchedule(
    block: ScheduleBlock,
    schedule: Schedule,
    editing?: TimesheetEditing,
    endsTravel = false,
  ): void {
    const isMissing = (blocks: ScheduleBlock[]) => !blocks.some(({ id }) => id === block.id);
    schedule.joinBlocks();
    const { id: scheduleId, associatedId, scheduleBlocks, jobcardBlocks } = schedule;
    Object.assign(block, { scheduleId, associatedId, costCenters: null });
    const planned = schedule.getPlannedBlocks().filter(({ id }) => id !== block.id);
    if (isMissing(scheduleBlocks)) schedule.setScheduleBlocks([block, ...scheduleBlocks], true);
    if (block.isJobCard || block.isComplete()) {
      block.isJobCard = true;
      for (const plan of planned) if (!block.isTravel && plan.overlaps(block)) this.deleteTimeBlock(schedule, plan.id);
      if (isMissing(jobcardBlocks)) {
        schedule.jobcardBlocks = [block, ...jobcardBlocks];
        this.mergeOverlappingBlocks(block, schedule, endsTravel);
      }
    }
    if (editing) this.saveTimeBlockData(scheduleId, editing);
  }

  async addScheduleBlockToNewSchedule(
    block: ScheduleBlock,
    date: string,
    associatedId: number,
    editing: TimesheetEditing,
  ): Promise<Schedule> {
    const { projectInfo, isActivity, currentDate, schedules, projectSchedules } = editing;
    const schedule = await this.makeNewScheduleObject(date, associatedId, projectInfo, isActivity);
    schedule.workOrderNotes = block.costCenters?.[0]?.workNotes || schedule.workOrderNotes;
    Object.assign(block, { scheduleId: schedule.id, associatedId, costCenters: null });
    schedule.scheduleBlocks = [block];
    if (block.isComplete()) {
      block.isJobCard = true;
      schedule.jobcardBlocks = [block];
    }
    if (date === currentDate) schedules.push(schedule);
    projectSchedules.push(schedule);
    return schedule;
  }

  /** Merges a block with the recorded ones that it overlaps, because a technician does one thing at a time. */
  private mergeOverlappingBlocks(block: ScheduleBlock, schedule: Schedule, endsTravel: boolean): void {
    const { jobcardBlocks, scheduleBlocks } = schedule;
    const planned = scheduleBlocks.filter(other => !jobcardBlocks.includes(other));
    schedule.jobcardBlocks = mergeBlocks(block, jobcardBlocks, endsTravel);
    const merged = jobcardBlocks.filter(other => !schedule.jobcardBlocks.includes(other));
    if (merged.length) this.logService.log('[Schedules] blocks to delete', undefined, merged);
    schedule.setScheduleBlocks([...schedule.jobcardBlocks, ...planned], true);
  }

  deleteTimeBlock(schedule: Schedule, blockId: string, editing?: TimesheetEditing): void {
    this.schedulesDbService.deleteTimeblock(schedule, blockId);
    if (editing) this.saveTimeBlockData(schedule.id, editing);
  }

  /** Marks a schedule as changed, so that the next "Submit" includes it. */
  saveTimeBlockData(scheduleId: string, { projectSchedules }: TimesheetEditing): void {
    for (const schedule of projectSchedules) if (schedule.id === scheduleId) schedule.draft = true;
  }

  /**
   * Takes over what others have changed on the card since it was downloaded, because the card that is sent replaces the
   * server's.
   */
  takeOverFromOthers(schedule: Schedule, current: Schedule): void {
    schedule.takeNotes(current);
    const news = schedule.getNews(current);
    const gone = schedule.jobcardBlocks.filter(block => news.includes(block.asText()));
    const added = current.jobcardBlocks.filter(block => block.endTime && news.includes(block.asText()));
    for (const { id } of gone) this.deleteTimeBlock(schedule, id);
    for (const block of added.map(one => copyOf(one))) {
      // A block that only touches one of the technician's own is not merged with it. Otherwise, time that he later
      // takes off his own block would come back with the merged one.
      const isApart = !schedule.jobcardBlocks.some(own => own.overlaps(block));
      if (isApart) schedule.jobcardBlocks.push(block);
      this.addScheduleBlockToExistingSchedule(block, schedule);
    }
  }

  takeOverStored(schedule: Schedule, stored: Schedule): void {
    this.takeOverFromOthers(schedule, stored);
    schedule.server = stored.server;
  }

  /**
   * Adds recorded time to a schedule once it has an end. Work replaces the planned visit from which it was started if
   * the card is finished, or if `ScheduleBlock.hasMade` says so.
   */
  async addBlockToSchedule(recorded: RecordedTime, schedule: Schedule, isFinished = false): Promise<Schedule> {
    if (!recorded.startTime || !recorded.endTime) return schedule;
    const block = await this.createScheduleBlockDetailObject(recorded);
    const visit = schedule.findPlan(recorded.scheduleBlockId);
    const { step } = await this.timesheetConfigService.getTimeSteps(recorded.projectInfo?.['companyId']);
    // If the card has other work already, the length of this block proves nothing: it may still belong to an earlier
    // visit.
    const shortest = schedule.jobcardBlocks.every(({ isTravel }) => isTravel) ? step : Infinity;
    if (visit && (isFinished ? !block.isTravel : block.hasMade(visit, shortest)))
      this.deleteTimeBlock(schedule, visit.id);
    // Recorded time counts even without a rate, because this device may know no rates of the company.
    block.isJobCard = !!block.hours;
    this.addScheduleBlockToExistingSchedule(block, schedule, undefined, recorded.isMoved);
    return schedule;
  }

  /**
   * Makes a block of recorded time. Without a readable start, it begins at the present time of day. Without a readable
   * end, it lasts as many steps as have passed since its start.
   */
  async createScheduleBlockDetailObject(recorded: RecordedTime): Promise<ScheduleBlock> {
    const { date = formatDate(), labourTypeId = null, labourTypeName = '', projectInfo } = recorded;
    const now = formatDate(null, DATE_TIME);
    const read = (name: 'startTime' | 'endTime') => {
      const time = recorded[name] ?? '';
      const dateTime = readDate(time.length > 'HH:mm'.length ? time : `${date} ${time}`);
      // The time is formatted anew, because rounding may have made it 24:00.
      if (dateTime.isValid()) return dateTime.format(DATE_TIME);
      this.logService.err(`Recorded time has no readable ${name}`, time);
      return undefined;
    };
    const start = read('startTime') ?? `${date} ${now.slice(-'HH:mm'.length)}`;
    let end = read('endTime');
    if (!end) {
      const length = await this.scheduleBlockTSService.getMinutesToBeAdded(now, start, projectInfo?.['companyId']);
      end = readDate(start).add(length!.mins, 'minutes').format(DATE_TIME);
    }
    const isTravel = recorded.mobileStatus === 'Travelling';
    const employeeIds = recorded.choices?.employeeIds ?? [];
    const block = Object.assign(new ScheduleBlock(), { labourTypeId, labourTypeName, isTravel, employeeIds });
    block.setStartTime(start);
    block.setEndTime(end);
    return block;
  }

  /** The job or quote that the time was recorded on, or else the stored one. */
  async getProjectObject(schedule: Schedule, recorded?: RecordedTime | null): Promise<Job | Quote | undefined> {
    const isQuote = schedule.scheduleType === SCHEDULE_QUOTE_TYPE;
    if (recorded?.startTime && recorded.endTime && recorded.projectInfo)
      return isQuote ? new Quote(recorded.projectInfo) : new Job(recorded.projectInfo);
    if (!schedule.projectId) return undefined;
    try {
      return await (isQuote ? this.quotesService : this.jobsService).getBytarVEXId(schedule.projectId);
    } catch (error) {
      this.logService.err('getProjectObject()', error);
      return undefined;
    }
  }

  /** Gives an empty list if the schedules can't be read. */
  async getTodaysSchedules(costCenterId?: number): Promise<Schedule[]> {
    try {
      const schedules = await this.schedulesDbService.getSchedulesByDate(formatDate());
      return costCenterId ? schedules.filter(({ associatedId }) => associatedId === costCenterId) : schedules;
    } catch (error) {
      this.logService.err('getTodaysSchedules()', error);
      return [];
    }
  }

  /** When a quote has become a job, the server sends its schedules anew: as those of the job. */
  async mapAndupdateOrInsertSchedulesFromApi(records: ServerRecord[]): Promise<void> {
    const schedules = records.map(record => fromServer(Schedule, record));
    const tarVEXId = schedules.map(schedule => schedule.tarVEXId);
    try {
      await this.schedulesDbService.delete({ findIn: { tarVEXId, scheduleType: SCHEDULE_QUOTE_TYPE } });
      await this.schedulesDbService.updateOrInsertBulkWithTarvexId(schedules);
    } catch (error) {
      // An error is only logged, because the next refresh brings the schedules again.
      this.logService.err('mapAndupdateOrInsertSchedulesFromApi()', error);
    }
  }

  createScheduleProjectInfo({ companyId, customerName }: ScheduleProjectInfo): ScheduleProjectInfo {
    return { companyId, customerName };
  }

  /** Prepares a schedule for its message, which reports the job-card blocks. */
  updateJobCardBlocks(schedule: Schedule, moduleName: 'SE' | 'TS', projectInfo: ScheduleProjectInfo): void {
    schedule.joinBlocks();
    Object.assign(schedule, { projectInfo, moduleName });
    for (const block of schedule.scheduleBlocks) block.costCenters = null;
  }

  /** Schedules that can't be queued are not stored either: a deletion would look done, but never reach the server. */
  async submitSchedules(schedules: Schedule[], project: ScheduleProjectInfo, moduleName: 'SE' | 'TS'): Promise<void> {
    await this.createMessagesForSchedules(schedules, project, moduleName);
    await this.schedulesDbService.updateMultiple(schedules);
  }

  /**
   * Queues schedules, and the same time for others who worked along. The caller stores them, and may use `queue` to add
   * changes to the same step. A schedule without time waits for its first, because the server would take an empty one
   * as a deletion.
   */
  async createMessagesForSchedules(
    schedules: Schedule[],
    project: ScheduleProjectInfo,
    moduleName: 'SE' | 'TS',
    queue = (changes: MessageConfiguration[]) => this.intake.updateAndProcessApiMessageConfs(changes),
  ): Promise<void> {
    const keys = schedules.map(schedule => schedule.getKey());
    this.logService.log('Creating message for schedule', undefined, keys);
    const projectInfo = this.createScheduleProjectInfo(project);
    for (const schedule of schedules) this.updateJobCardBlocks(schedule, moduleName, projectInfo);
    const stored = await this.schedulesDbService.get({ findIn: { id: schedules.map(({ id }) => id) } });
    // If the page stayed open after a submit, it lacks what has been stored since then.
    for (const schedule of schedules) {
      const same = stored.find(({ id }) => id === schedule.id);
      if (same) this.takeOverStored(schedule, same);
    }
    const reported = schedules.filter(schedule => isReported(schedule, stored));
    for (const schedule of schedules) schedule.isWaiting = !reported.includes(schedule) && !isBlank(schedule);
    const changed = await this.sharedTimes.takeBack(schedules, stored);
    const forOthers = reported.flatMap(schedule =>
      schedule.jobcardBlocks.flatMap(block => block.employeeIds.map(id => duplicateFor(id, schedule, block))),
    );
    const shared = reported
      .flatMap(({ jobcardBlocks }) => jobcardBlocks.filter(({ employeeIds }) => employeeIds.length))
      .map(block => ({ block, employeeIds: block.employeeIds }));
    // Others are removed from the blocks before the queue is awaited, because a second submit would report their time
    // again.
    for (const { block } of shared) block.employeeIds = [];
    try {
      await queue([...reported, ...forOthers].map(schedule => ({ entityObj: copyOf(schedule) })));
      // This includes schedules that aren't queued because they have no recorded time yet: their notes may still reach
      // the server together with the materials.
      for (const schedule of schedules) schedule.countAsTold();
      for (const { block, employeeIds } of shared)
        Object.assign(block, {
          submittedFor: [...(block.submittedFor ?? []), ...employeeIds],
          submittedAs: block.asText(),
          submittedOn: block.associatedId,
        });
    } catch (error) {
      for (const { block, employeeIds } of shared) block.employeeIds = employeeIds;
      throw error;
    }
    await this.sharedTimes.settle(changed);
  }

  /** Stores a job card or quote card, or with `blocksOnly` its scheduled time alone. */
  async saveServiceSchedule(blocksOnly: boolean, schedule: Schedule): Promise<void> {
    try {
      await this.schedulesDbService.storeCard(schedule, blocksOnly);
    } catch (error) {
      this.errorService.throw(this.errorService.errors.saveServiceSchedule, error as Error);
      throw error;
    }
  }
}

/**
 * Whether the server has to hear about a schedule: it has recorded time, or all of its recorded or planned time was
 * discarded.
 */
function isReported({ id, jobcardBlocks, scheduleBlocks }: Schedule, stored: Schedule[]): boolean {
  const before = stored.find(schedule => schedule.id === id);
  const isAllGone = !!before?.scheduleBlocks.length && !scheduleBlocks.length;
  return jobcardBlocks.length > 0 || !!before?.jobcardBlocks.length || isAllGone;
}

/** Whether a schedule holds nothing at all: it was made for time that was typed and then discarded. */
const isBlank = ({ scheduleBlocks, materialUsed, workOrderNotes, technicianNotes, scheduleNotes }: Schedule) =>
  !scheduleBlocks.length && !materialUsed.length && !workOrderNotes && !technicianNotes && !scheduleNotes;

/** A schedule with nothing but the time of one block, for someone who worked along. */
function duplicateFor(duplicateEmployeeID: number, schedule: Schedule, block: ScheduleBlock): Schedule {
  const { date, associatedId, projectId, scheduleType, activityName, projectInfo, moduleName } = schedule;
  const { startTime, endTime, hours, labourTypeId, labourTypeName } = block;
  const duplicate = Object.assign(new Schedule(), {
    id: copyIdOf(block, duplicateEmployeeID),
    date,
    associatedId,
    projectId,
    scheduleType,
    activityName,
    projectInfo,
    moduleName,
    duplicateEmployeeID,
    draft: true,
  });
  const own = Object.assign(new ScheduleBlock(), {
    scheduleId: duplicate.id,
    associatedId: block.associatedId,
    startTime,
    endTime,
    hours,
    labourTypeId,
    labourTypeName,
    isJobCard: true,
  });
  return Object.assign(duplicate, { scheduleBlocks: [own], jobcardBlocks: [own] });
}
