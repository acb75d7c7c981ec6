import { Injectable, inject } from '@angular/core';
import { Dayjs } from 'dayjs';
import { DateTimeService } from '../../base/basics/date-time.service';
import { DATE, DATE_TIME, formatDate, readDate } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { StockMaterialOptions } from '../../base/basics/message-configuration';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { Once } from '../../base/basics/once';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { InvoiceApiMessageService } from '../../base/queue/invoice-api-message.service';
import { copyOf } from '../../base/store/copy-of';
import { MIDNIGHT_TRAVEL_STATUS_ID, MIDNIGHT_WORK_STATUS_ID, MobileStatusName } from '../company/mobile-status';
import { MobileStatusesService } from '../company/mobile-statuses.service';
import { ProjectStatusService } from '../company/project-status.service';
import { JobsService } from '../projects/jobs.service';
import { MobileStatusLog } from '../projects/mobile-status-log';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { JobMaterialsService } from '../stock/job-materials.service';
import { roundQuantity } from '../stock/material-lines';
import { dayOf } from '../time/block-parts';
import { GeoLocationResult, GeoLocationService } from '../time/geo-location.service';
import { RunningProjectService } from '../time/running-project.service';
import { SCHEDULE_ACTIVITY, Schedule } from '../time/schedule';
import { Schedule48HoursService } from '../time/schedule-48-hours.service';
import { ScheduleBlock48HoursService } from '../time/schedule-block-48-hours.service';
import { RunningBlock, ScheduleBlockTSService, ShownBlock, nowFor, toKey } from '../time/schedule-block-ts.service';
import { ScheduleRatesService } from '../time/schedule-rates.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { SchedulesService } from '../time/schedules.service';
import { PlannedVisitsService } from './planned-visits.service';
import { ServiceCardsService } from './service-cards.service';
import { TimeTravelUtilService } from './time-travel-util.service';

const LOG_TIME = 'YYYY-MM-DD HH:mm:ss';

interface BookedTime {
  startTime: string;
  endTime?: string;
  /** Whether the technician has moved the start in Timesheet. */
  isMoved: boolean;
}

type Rate = Pick<RunningBlock, 'labourTypeId' | 'labourTypeName'>;

/** How the technician ends the work on a card. */
export interface Finish {
  statusId: number;
  /** Whether the recording that runs on the card is submitted. It ends either way. */
  submitRunningBlock: boolean;
  /** The addresses to which the job card is sent. */
  emails?: string[];
  isInvoicing?: boolean;
  /** Whether the technician waits until the server has the card. */
  isAwaited?: boolean;
}

export interface StopWorkResult {
  /** Whether the running recording belonged to this card. */
  hadRunningBlock: boolean;
  /** Whether some of the time is on another day than the card. */
  hadMultiDayBlocks: boolean;
  /** The schedule as it was finished. */
  schedule: Schedule;
}

/**
 * Records travel and work in Service. Each step rejects with `false` if the company requires a position and there is
 * none. The running recording is deleted last, so that no time is lost if the app ends in between.
 */
@Injectable({ providedIn: 'root' })
export class TimeTravelService {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly geoLocationService = inject(GeoLocationService);
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly invoiceApiMessageService = inject(InvoiceApiMessageService);
  private readonly jobMaterialsService = inject(JobMaterialsService);
  private readonly jobsService = inject(JobsService);
  private readonly logService = inject(LogService);
  private readonly mobileStatusesService = inject(MobileStatusesService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly plannedVisits = inject(PlannedVisitsService);
  private readonly projectStatusService = inject(ProjectStatusService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly runningProjectService = inject(RunningProjectService);
  private readonly schedule48HoursService = inject(Schedule48HoursService);
  private readonly scheduleBlock48HoursService = inject(ScheduleBlock48HoursService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly scheduleRatesService = inject(ScheduleRatesService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly timeTravelUtilService = inject(TimeTravelUtilService);

  /** Whether the agenda shows today when it is next opened. */
  isOpenToday = false;

  private readonly once = new Once();

  /** Prepares the page to open, and gives its address. */
  async openProject(
    project: ProjectTS,
    schedule: Schedule | null | undefined,
    scheduleBlockId: string | null,
    currentDate: string,
  ): Promise<string> {
    if (schedule?.scheduleType === SCHEDULE_ACTIVITY) {
      this.navParamsService.navParams = { schedule, moduleName: 'SE', currentDate };
      return '/project-times';
    }
    if (project.isQuote) return this.getQuoteOpenURL(project, schedule, scheduleBlockId, currentDate);
    const job = await this.reload(project);
    return (
      this.openCard(job, schedule, scheduleBlockId, currentDate) ??
      this.serviceCards.toOverview({ project: job, currentDate })
    );
  }

  getQuoteOpenURL(
    projectInfo: ProjectTS,
    schedule: Schedule | null | undefined,
    scheduleBlockId: string | null,
    currentDate: string,
  ): string {
    return (
      this.openCard(projectInfo, schedule, scheduleBlockId, currentDate) ??
      this.serviceCards.toOverview({ projectInfo, currentDate })
    );
  }

  getCCName(project: ProjectTS, { associatedId }: Schedule): string | undefined {
    return project.getCostCenterById(associatedId)?.name;
  }

  startTravel(project: ProjectTS, schedule: Schedule, shown?: ShownBlock): Promise<void> {
    return this.once.take(`startTravel ${schedule.getKey()}`, async () => {
      const position = await this.getPosition(project);
      await this.scheduleBlockTSService.startTravelInBackground(project, schedule, shown);
      const { associatedId, projectId } = schedule;
      await this.updateMobileStatusLogs(project, associatedId, undefined, position, undefined, projectId);
    });
  }

  /** Ends travel to the same job or quote, too. The work after it is booked on today, whichever day is shown. */
  startWork(project: ProjectTS, schedule: Schedule, shown: ShownBlock = {}, rate?: Rate): Promise<void> {
    return this.once.take(`startWork ${schedule.getKey()}`, async () => {
      const position = await this.getPosition(project);
      const workRate = rate ?? (await this.getDefaultRate(project));
      const isAfterTravel = await this.scheduleBlockTSService.isTravelBlockRunning(project);
      const travel = isAfterTravel && (await this.scheduleBlockTSService.read());
      if (travel) {
        await this.sendMidnightMobilestatus(project, schedule, travel, position);
        await this.includeRunningTimeBlock(project, schedule, travel);
      }
      // After travel, the present time is read in the time zone of the travel. Otherwise, travel and work might
      // overlap.
      const now = travel ? nowFor(travel) : readDate();
      const today = now.format(DATE);
      const travelled = travel ? schedule.getUntold().filter(({ isTravel }) => isTravel) : [];
      const visit = schedule.findPlan(shown.scheduleBlockId);
      // In Timesheet, colleagues may have been chosen for the visit beforehand, or others during the travel.
      const employeeIds = (travel && travel.choices?.employeeIds) || visit?.employeeIds || [];
      const startTime = await this.scheduleBlockTSService.calculateStartTime(now.format(DATE_TIME), project.companyId);
      // Rounding may let the travel end after the work has begun. The work would then lose that time.
      for (const way of travelled)
        if (way.startTime! < startTime! && startTime! < way.endTime!) way.setEndTime(startTime!);
      await this.scheduleBlockTSService.store({
        ...workRate,
        date: (!isAfterTravel && shown.date) || today,
        scheduleBlockId: visit?.id ?? null,
        choices: { employeeIds },
        startTime,
        actualStartDate: today,
        actualStartTime: now.format('HH:mm:ss'),
        zone: travel ? travel.zone : now.format('Z'),
        mobileStatus: 'Onsite',
        isWork: true,
        isServiceModule: true,
        projectInfo: project,
        schedule: Object.assign(toKey(schedule), { jobcardBlocks: travelled }),
      });
      const { associatedId, projectId } = schedule;
      const statusId = await this.getMobileStatusId(project.isQuote, MobileStatusName.Onsite, project.companyId);
      if (statusId) await this.updateMobileStatusLogs(project, associatedId, statusId, position, undefined, projectId);
    });
  }

  /** Ends the recording, and submits the time and the materials so far. */
  pauseWork(project: ProjectTS, schedule: Schedule, statusId: number): Promise<void> {
    return this.once.take(`pauseWork ${schedule.getKey()}`, async () => {
      const position = await this.getPosition(project);
      const running = await this.scheduleBlockTSService.getDbData();
      if (!running) throw new Error('There is no work to pause');
      await this.sendMidnightMobilestatus(project, schedule, running, position);
      await this.includeRunningTimeBlock(project, schedule, running);
      await this.submitCard(project, schedule);
      await this.runningProjectService.forget(schedule);
      // Not earlier: if a step fails, the technician pauses again, and the status would be queued twice.
      const { associatedId, projectId } = schedule;
      await this.updateMobileStatusLogs(project, associatedId, statusId, position, undefined, projectId);
      await this.scheduleBlockTSService.delete();
    });
  }

  /**
   * Queues and stores what was done on a card so far. Gives the stored schedules: one for each day, or a single one if
   * `isSplit` is false.
   */
  async submitCard(project: ProjectTS, schedule: Schedule, isSplit = true): Promise<Schedule[]> {
    const known = copyOf(schedule);
    const submitted: Schedule[] = [];
    for (const day of isSplit ? await this.splitByDay(schedule) : [schedule]) {
      await this.schedulesService.createMessagesForSchedules([day], project, 'SE');
      // The notes go out with the materials, so they don't have to wait for recorded time.
      Object.assign(day, { draft: true, isWaiting: false });
      project.draft = true;
      const stored = copyOf(day);
      await this.jobMaterialsService.createStockMaterialMessage(stored, { companyId: project.companyId });
      // All materials are on one of the days. They are queued now, so they count as reported even if the day can't be
      // stored.
      if (day.materialUsed.length) schedule.countAsReported(known);
      await this.jobMaterialsService.saveMaterials(project, stored, this.projectTables.for(project));
      await this.schedulesService.saveServiceSchedule(false, stored);
      submitted.push(stored);
    }
    return submitted;
  }

  /**
   * Gives a card some time, so that its notes and materials can be reported: the time of its running recording so far,
   * or else one step at the present time of day.
   */
  async addWork(project: ProjectTS, schedule: Schedule): Promise<void> {
    const running = await this.scheduleBlockTSService.getDbData();
    if (running && this.isTimeBlockScheduleSame(running, schedule))
      // Colleagues who work along get their time only once, when the recording ends.
      return this.includeRunningTimeBlock(project, schedule, { ...running, choices: undefined });
    const { date } = schedule;
    const now = readDate(`${date} ${formatDate(null, 'HH:mm')}`);
    const startTime = await this.scheduleBlockTSService.calculateStartTime(now.format(DATE_TIME), project.companyId);
    const begun = { date, startTime, actualStartDate: date, actualStartTime: now.format('HH:mm') };
    await this.includeRunningTimeBlock(project, schedule, begun, false, now);
  }

  /**
   * Finishes the work on a card. Everything is queued in one step, and if that fails, the card stays as it is. With
   * `isAwaited`, the caller must send it with `InvoiceApiMessageService`.
   */
  stopWork(project: ProjectTS, schedule: Schedule, finish: Finish): Promise<StopWorkResult> {
    const { statusId, submitRunningBlock, isAwaited = false, ...report } = finish;
    return this.once.take(`stopWork ${schedule.getKey()}`, async () => {
      const position = await this.getPosition(project);
      const running = await this.scheduleBlockTSService.read();
      const hadRunningBlock = !!running && this.isTimeBlockScheduleSame(running, schedule);
      if (hadRunningBlock) await this.sendMidnightMobilestatus(project, schedule, running, position);
      const finished = await this.getFinished(project, schedule, submitRunningBlock);
      const days = await this.splitByDay(finished);
      const otherData = { ...report, companyId: project.companyId, isStopWorkAndFinish: true };
      await this.queueFinish(project, days, otherData, isAwaited);

      // The finish is queued by now. If an error below made it fail, the technician would report the work again.
      const { associatedId, projectId } = schedule;
      await this.settle('The open card', () => this.runningProjectService.forget(schedule));
      for (const day of days) await this.settle('The finished card', () => this.storeFinished(project, day));
      await this.settle('The status', () =>
        this.updateMobileStatusLogs(project, associatedId, statusId, position, undefined, projectId),
      );
      if (hadRunningBlock) await this.settle('The recording', () => this.scheduleBlockTSService.delete());
      return {
        hadRunningBlock,
        hadMultiDayBlocks: days.some(({ date }) => date !== schedule.date),
        schedule: days.find(({ date }) => date === schedule.date) ?? finished,
      };
    });
  }

  /**
   * The card as the finish reports it: with the running recording, or else with the planned visits that count as
   * worked.
   */
  async getFinished(project: ProjectTS, schedule: Schedule, submitRunningBlock: boolean): Promise<Schedule> {
    const finished = copyOf(schedule);
    const running = await this.scheduleBlockTSService.read();
    const isRunningHere = !!running && this.isTimeBlockScheduleSame(running, schedule);
    if (submitRunningBlock && isRunningHere) await this.includeRunningTimeBlock(project, finished, running, true);
    else await this.plannedVisits.confirm(finished, project.companyId, isRunningHere ? null : running);
    return finished;
  }

  /**
   * The rounded times of a recording if it ends now. Its length is counted from its actual start, or from the shown start
   * if that was moved in Timesheet.
   */
  async getBookedTime({ companyId }: ProjectTS, running: RunningBlock, now = nowFor(running)): Promise<BookedTime> {
    const { date, startTime: start, actualStartDate, actualStartTime = '' } = running;
    const actualStart = `${actualStartDate} ${actualStartTime.slice(0, 'HH:mm'.length)}`;
    const startTime = this.dateTimeService.convertDateAndTimeToDateTime(date!, start) ?? actualStart;
    const isMoved = startTime !== (await this.scheduleBlockTSService.calculateStartTime(actualStart, companyId));
    const endTime = await this.scheduleBlockTSService.calculateEndTime(
      now.format('HH:mm'),
      isMoved ? startTime : actualStart,
      startTime,
      companyId,
      now.format(DATE),
    );
    return { startTime, endTime, isMoved };
  }

  /**
   * Logs the mobile status of the technician on a job or quote, and queues it. Without `statusId`, the status is
   * "Travelling".
   */
  async updateMobileStatusLogs(
    project: ProjectTS,
    costCenterId: number | null,
    statusId?: number | null,
    position?: GeoLocationResult,
    dateTime = formatDate(null, LOG_TIME),
    scheduleProjectId?: number | null,
  ): Promise<void> {
    const { tarVEXId: projectId, companyId, isQuote } = project;
    const id = statusId ?? (await this.getMobileStatusId(isQuote, MobileStatusName.Travelling, companyId));
    // If the session has just expired, the mobile statuses are deleted. Nothing is logged then, because the server
    // refuses a log without a status.
    if (!id) return;
    const statuses = await this.mobileStatusesService.loadData();
    const status = statuses.find(one => one.statusId === id && !!one.isQuote === isQuote);
    const isOfQuote = await this.timeTravelUtilService.isCostcentreMismatched(project, scheduleProjectId, costCenterId);
    const log = Object.assign(new MobileStatusLog(), {
      projectId,
      companyId,
      costCenterId,
      isQuote: isQuote || isOfQuote,
      statusId: id,
      date: dateTime,
      jobCardDate: dateTime.split(' ')[0],
      latitude: position?.latitude ?? null,
      longitude: position?.longitude ?? null,
    });
    project.addMobileStatusLog(costCenterId, log);
    await this.intake.updateAndProcessApiMessageConfs({ entityObj: log });
    await this.projectTables.for(project).updateMobileStatusLogs(project, costCenterId);
    if (status) await this.projectStatusService.updateProjectStatus(status.name, project);
  }

  async getMobileStatusId(
    isQuote: boolean,
    statusName: string = MobileStatusName.Travelling,
    companyId?: number | null,
  ): Promise<number | null | undefined> {
    return (await this.mobileStatusesService.findNamed(statusName, isQuote, companyId))?.statusId;
  }

  isRunningBlockCrossedMidnight({ actualStartDate }: RunningBlock): boolean {
    return formatDate(actualStartDate) !== formatDate();
  }

  isTimeBlockScheduleSame({ schedule: running }: RunningBlock, schedule: Schedule): boolean {
    return !!running && this.scheduleBlockTSService.isRunningblockForSchedule(schedule, running);
  }

  /** Adds the time after midnight to the schedule that is stored for the next day. */
  checkAndMergeSecondDaySchedule(days: Schedule[], date: string): Promise<Schedule[]> {
    return Promise.all(days.map(day => (day.date === date ? day : this.mergeWithStored(day))));
  }

  /** Queues the finish of a card. For each day, the time comes first, and then the materials and notes. */
  private async queueFinish(
    project: ProjectTS,
    days: Schedule[],
    otherData: StockMaterialOptions,
    isAwaited: boolean,
  ): Promise<void> {
    for (const day of days) await this.jobMaterialsService.countQueued(day);
    await this.schedulesService.createMessagesForSchedules(days, project, 'SE', times =>
      this.invoiceApiMessageService.createMessages(
        days.flatMap(day => [
          ...times.filter(({ entityObj }) => (entityObj as Schedule).date === day.date),
          { entityObj: day, entityType: 'stock-material', otherData },
        ]),
        isAwaited,
      ),
    );
  }

  /** Stores a finished card without its signatures, because only the server needs them. */
  private async storeFinished(project: ProjectTS, day: Schedule): Promise<void> {
    Object.assign(day, { draft: true, isWaiting: false });
    project.draft = true;
    await this.jobMaterialsService.saveMaterials(project, day, this.projectTables.for(project));
    const stored = Object.assign(copyOf(day), { clientSignature: null, techSignature: null });
    await this.schedulesService.saveServiceSchedule(false, stored);
  }

  private async settle(what: string, write: () => Promise<unknown>): Promise<void> {
    try {
      await write();
    } catch (error) {
      this.logService.err(`${what} could not be updated after the finish`, error);
    }
  }

  private async mergeWithStored(day: Schedule): Promise<Schedule> {
    const { date, projectId, associatedId } = day;
    const stored = await this.schedulesDbService.getSchedulesByDateAndProjectIdAndCCId(date, projectId!, associatedId!);
    if (!stored) return day;
    // The card shows the start of the work, so a drive that was saved earlier ends there.
    for (const block of day.jobcardBlocks)
      this.schedulesService.addScheduleBlockToExistingSchedule(block, stored, undefined, true);
    const { id, tarVEXId, scheduleBlocks, jobcardBlocks, materialUsed, plan, dropped, server } = stored;
    for (const use of day.materialUsed) {
      const known = materialUsed.find(
        ({ tarVEXId, storageDeviceId }) => tarVEXId === use.tarVEXId && storageDeviceId === use.storageDeviceId,
      );
      if (!known) materialUsed.push(use);
      else
        known.usedQty = Math.max(known.usedQty, roundQuantity(known.enterpriseQty + use.usedQty - use.enterpriseQty));
    }
    // Everything else on `day`, such as signatures and new items, comes from the open card.
    Object.assign(day, {
      tarVEXId,
      scheduleBlocks,
      jobcardBlocks,
      materialUsed,
      plan,
      dropped,
      server,
      workOrderNotes: stored.workOrderNotes || day.workOrderNotes,
      technicianNotes: stored.technicianNotes || day.technicianNotes,
    });
    day.setId(id);
    return day;
  }

  private async splitByDay(schedule: Schedule): Promise<Schedule[]> {
    const days = this.schedule48HoursService.getSplitSchedulesFromSchedule(schedule, formatDate())!;
    return this.checkAndMergeSecondDaySchedule(days, schedule.date);
  }

  /** Adds the time of a recording until now to the schedule. Nothing is stored yet. */
  private async includeRunningTimeBlock(
    project: ProjectTS,
    schedule: Schedule,
    running: RunningBlock,
    isFinished = false,
    now?: Dayjs,
  ): Promise<void> {
    const time = await this.getBookedTime(project, running, now);
    const rate = running.labourTypeId ? {} : await this.getDefaultRate(project);
    const ended = { ...running, ...rate, ...time, date: dayOf(time.startTime), projectInfo: project };
    for (const block of this.scheduleBlock48HoursService.getSplitBlocksFromBlock(ended)!)
      await this.schedulesService.addBlockToSchedule(block, schedule, isFinished);
  }

  /** Logs a status for midnight, once, if the recording went past it: each day begins with a status of its own. */
  private async sendMidnightMobilestatus(
    project: ProjectTS,
    { associatedId }: Schedule,
    running: RunningBlock,
    position?: GeoLocationResult,
  ): Promise<void> {
    if (running.isMidnightLogged || !this.isRunningBlockCrossedMidnight(running)) return;
    const statusId = running.mobileStatus === 'Travelling' ? MIDNIGHT_TRAVEL_STATUS_ID : MIDNIGHT_WORK_STATUS_ID;
    const midnight = this.dateTimeService.getNextDayMidnight(running.actualStartDate, LOG_TIME);
    await this.updateMobileStatusLogs(project, associatedId, statusId, position, midnight);
    await this.scheduleBlockTSService.mutate(block => ({ ...block, isMidnightLogged: true }));
  }

  private async getPosition({ companyId }: ProjectTS): Promise<GeoLocationResult> {
    const position = await this.geoLocationService.getPositionForStep(companyId);
    if (!position) throw false;
    return position;
  }

  private async getDefaultRate({ companyId }: ProjectTS): Promise<Rate> {
    const rate = await this.scheduleRatesService.getDefault(companyId);
    return { labourTypeId: rate?.tarVEXId, labourTypeName: rate?.name };
  }

  private async reload(job: ProjectTS): Promise<ProjectTS> {
    try {
      return (await this.jobsService.getBytarVEXId(job.tarVEXId!)) ?? job;
    } catch (error) {
      this.logService.err(`openProject() jobsService.reloadProjectFromDB projectID: ${job.tarVEXId}`, error);
      return job;
    }
  }

  /** The address of the card. Undefined if the technician has to choose a cost centre first. */
  private openCard(
    projectInfo: ProjectTS,
    schedule: Schedule | null | undefined,
    scheduleBlockId: string | null,
    currentDate: string,
  ): string | undefined {
    if (schedule) return this.serviceCards.toCard({ projectInfo, schedule, currentDate, scheduleBlockId });
    const [costCenter, ...others] = projectInfo.getCostCenters();
    return costCenter && !others.length
      ? this.serviceCards.toCard({ projectInfo, costCenter, currentDate })
      : undefined;
  }
}
