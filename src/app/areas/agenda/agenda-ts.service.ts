import { Injectable, inject } from '@angular/core';
import { DateTimeService } from '../../base/basics/date-time.service';
import { ConfigService } from '../../base/server/config.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { sortedBy } from '../../base/store/sorted-by';
import { MobileStatus } from '../company/mobile-status';
import { MobileStatusesService } from '../company/mobile-statuses.service';
import { ProjectStatusService } from '../company/project-status.service';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ActivitiesService } from '../projects/activities.service';
import { Activity } from '../projects/activity';
import { ContactActions } from '../projects/contact-actions';
import { JobsService } from '../projects/jobs.service';
import { ProjectCostCenter } from '../projects/project-cost-center';
import { STAGE_ARCHIVED, STAGE_INVOICED } from '../projects/project-stage';
import { ProjectTS } from '../projects/project-ts';
import { QuotesService } from '../projects/quotes.service';
import { TimesheetProjectsService } from '../projects/timesheet-projects.service';
import { mergeTravel } from '../time/merge-travel';
import { MissingProjectsService } from '../time/missing-projects.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from '../time/schedule';
import { ScheduleBlock } from '../time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { TravelRatesService } from '../time/travel-rates.service';
import { AgendaItemTS, AgendaTS, projectDetailsOf, scheduleDetailsOf } from './agenda-item-ts';
import { singleProjectViewOf } from './single-project-view';

const LISTED_TYPES: Schedule['scheduleType'][] = [SCHEDULE_QUOTE_TYPE, SCHEDULE_JOB_TYPE, SCHEDULE_ACTIVITY];

/** The type that a project's schedules have. It tells a job from a quote with the same id. */
const scheduleTypeOf = ({ isQuote }: ProjectTS) => (isQuote ? SCHEDULE_QUOTE_TYPE : SCHEDULE_JOB_TYPE);

/** The technician's day in Timesheet and Service, from what the device has stored. */
@Injectable({ providedIn: 'root' })
export class AgendaTSService extends ContactActions {
  private readonly activitiesService = inject(ActivitiesService);
  private readonly configService = inject(ConfigService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly jobsService = inject(JobsService);
  private readonly missingProjects = inject(MissingProjectsService);
  private readonly mobileStatusesService = inject(MobileStatusesService);
  private readonly projectStatusService = inject(ProjectStatusService);
  private readonly quotesService = inject(QuotesService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly travelRatesService = inject(TravelRatesService);

  timeFormat = 'HH:mm';
  activities: Activity[] = [];
  isMultiCompany = false;
  isSharedDefaults?: boolean = false;

  constructor() {
    super();
    void this.getTimeSetting();
    this.eventService.events.EVENT_TIME_FORMAT_UPDATE.subscribe(() => {
      this.logService.log('refresh time setting');
      void this.getTimeSetting();
    });
  }

  async getTimeSetting(): Promise<void> {
    try {
      this.timeFormat = await this.userService.getTimeFormat();
    } catch (error) {
      this.logService.err('getTimeSetting() in agenda service', error);
    }
  }

  getTimeFormat(): string {
    return this.timeFormat;
  }

  /** `isHiding` leaves out the jobs that the security group hides. */
  async getAgendaForSelectedDay(date: string, moduleName?: string, isHiding = false): Promise<AgendaTS> {
    const [{ schedules, jobs, quotes }, employeeId, isSingle, travelRates, running, ...settings] = await Promise.all([
      this.getStored(date),
      this.userService.getEmployeeId(),
      this.timesheetConfigService.getIsServiceSingleProjectView(),
      this.getTravelRates(moduleName),
      this.scheduleBlockTSService.getDbData(),
      this.activitiesService.loadData(),
      this.configService.getIsMultipleComapniesAssigned(),
      this.configService.isSharedDefaults(),
    ]);
    [this.activities, this.isMultiCompany, this.isSharedDefaults] = settings;
    const projects: ProjectTS[] = [...jobs, ...quotes];
    const hidden = new Set<ProjectTS>();
    if (isHiding) for (const job of jobs) if (!(await this.getCanItAddtoAgenda(job))) hidden.add(job);

    const scheduled: AgendaItemTS[] = [];
    for (const schedule of schedules.filter(({ scheduleType }) => LISTED_TYPES.includes(scheduleType))) {
      const project = projects.find(
        listed => listed.tarVEXId === schedule.projectId && scheduleTypeOf(listed) === schedule.scheduleType,
      );
      if (project && hidden.has(project)) continue;
      for (const block of mergeTravel(schedule.scheduleBlocks, travelRates))
        scheduled.push(await this.populateAgendaItem(project, block, schedule, date, running));
    }
    if (running) markRecorded(scheduled, running);

    const assigned: AgendaItemTS[] = [];
    const planned = new Set(scheduled.map(({ project }) => project));
    const isDue = (project: ProjectTS) =>
      project.dueDate === date && project.technicianId === employeeId && !hidden.has(project);
    const isOwnAndOpen = (project: ProjectTS) =>
      project.createdEmployeeId === employeeId && !planned.has(project) && !(project.isQuote && project.closed);
    if (await this.isDueWorkShown())
      for (const project of projects.filter(due => isDue(due) && (!isSingle || isOwnAndOpen(due))))
        assigned.push(await this.populateAgendaItem(project, null, null, date, running));

    return { scheduled: isSingle ? singleProjectViewOf(scheduled, employeeId, running) : scheduled, assigned };
  }

  async mergeTravelandWorkBlocks(blocks: ScheduleBlock[], moduleName?: string): Promise<ScheduleBlock[]> {
    return mergeTravel(blocks, await this.getTravelRates(moduleName));
  }

  async dripFeedingFilter(items: AgendaItemTS[]): Promise<AgendaItemTS[]> {
    const employeeId = await this.userService.getEmployeeId();
    return singleProjectViewOf(items, employeeId, await this.scheduleBlockTSService.getDbData());
  }

  /**
   * Without `known`, the item is for an activity, or for a job or quote that isn't on the device. With `running`, the
   * recording isn't read again for each of several items.
   */
  async populateAgendaItem(
    known: ProjectTS | null | undefined,
    block: ScheduleBlock | null | undefined,
    schedule: Schedule | null | undefined,
    date: string,
    running?: RunningBlock | null,
  ): Promise<AgendaItemTS> {
    const item = scheduleDetailsOf(schedule, block);
    const isMissing = !known && schedule?.projectId && schedule.scheduleType !== SCHEDULE_ACTIVITY;
    const project = isMissing ? await this.missingProjects.describe(schedule) : known;
    if (!project) {
      const activity = await this.jobsService.getNewActivityObject(schedule?.associatedId, schedule ?? undefined);
      return {
        ...item,
        tarVEXId: null,
        customerName: '',
        address: '',
        siteName: '',
        project: activity,
        isRecordingOn: await this.isRecordingOn(activity, date, running),
        statusColor: await this.getActivityColor(schedule?.associatedId),
        ...(this.isMultiCompany && !this.isSharedDefaults && (await this.getActivityCompany(schedule?.associatedId))),
      };
    }
    const status = schedule && (await this.getMobileStatusesForSchedule(project, schedule));
    const [costCenter, ...others] = project.getCostCenters();
    return {
      ...item,
      ...projectDetailsOf(project, schedule, await this.commonService.isMobileAPIVersionGTE('14.0')),
      isRecordingOn: await this.isRecordingOn(project, date, running),
      statusColor: await this.getStatusColor(project),
      mobileStatusColor:
        !schedule && others.length
          ? ''
          : await this.getMobileStatusColor(project, schedule, schedule ? null : costCenter, project.dueDate),
      ...(status && { mobileStatusScheduleEffect: status.scheduleEffect, mobileStatusIsBreak: status.isBreak }),
      ...(this.isMultiCompany && { companyName: await this.userService.getCompanyNameById(project.companyId!) }),
    };
  }

  async getCanItAddtoAgenda(project?: ProjectTS | null): Promise<boolean> {
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    if (project?.stage === STAGE_ARCHIVED) return !general.hideArchivedJobsFromScheduleView;
    return project?.stage !== STAGE_INVOICED || !general.hideFullyInvoicedFromScheduleView;
  }

  /** Whether the company's settings or the technician's own rights keep him from changing a job or quote. */
  async isClosed(project: ProjectTS): Promise<boolean> {
    return this.timesheetConfigService.isJobReadonly(project) || this.isReadOnly(project);
  }

  /** Whether the technician's own rights keep him from changing a job or quote. */
  async isReadOnly(project: ProjectTS): Promise<boolean> {
    const { general, serviceQuotes } = await this.securityGroupService.getUserSecurityGroup();
    if (project.isQuote) return project.isAllowEditQuotes(!!serviceQuotes.allowEditingArchivedQuotes);
    return (
      project.isInvoiced(!!general.allowEditingInvoicedJobs && !general.hideFullyInvoicedFromScheduleView) ||
      project.isArchived(!!general.allowEditingArchivedJobs && !general.hideArchivedJobsFromScheduleView)
    );
  }

  async isTravelBlock(labourTypeName: string): Promise<boolean> {
    return (await this.travelRatesService.loadData()).some(({ name }) => name === labourTypeName);
  }

  async isRecordingOn(project: ProjectTS, date: string, running?: RunningBlock | null): Promise<boolean> {
    const block = running === undefined ? await this.scheduleBlockTSService.getDbData() : running;
    return !!block && this.scheduleBlockTSService.isScheduleBlockRunning(block, project, date);
  }

  async getStatusColor({ status }: ProjectTS): Promise<string | undefined> {
    return (await this.projectStatusService.loadData()).find(({ tarVEXId }) => tarVEXId === status)?.color;
  }

  async getActivityColor(activityId?: number | null): Promise<string | undefined> {
    this.activities = await this.activitiesService.loadData();
    return this.findActivity(activityId)?.scheduleColor;
  }

  async getActivityCompanyId(activityId?: number | null): Promise<number | null | undefined> {
    return this.findActivity(activityId)?.companyId;
  }

  /** The colour of the mobile status. Only Service shows it. */
  async getMobileStatusColor(...of: StatusArguments): Promise<string | undefined> {
    return (await this.userService.getCurrentModuleName()) === 'SE' ? this.getMobileStatusInfo(...of, true) : undefined;
  }

  getMobileStatusName(...of: StatusArguments): Promise<string | undefined> {
    return this.getMobileStatusInfo(...of, false);
  }

  /**
   * The colour or the name of a mobile status: that of the cost centre on the date or, without a cost centre, that of
   * the schedule.
   */
  getMobileStatusInfo(...[project, schedule, costCenter, date, isColor]: [...StatusArguments, isColor: boolean]) {
    return costCenter
      ? this.filterStatusLogDetails(project, costCenter.tarVEXId, isColor, date)
      : this.filterStatusLogDetails(project, schedule?.associatedId, isColor, schedule?.date);
  }

  async filterStatusLogDetails(
    project: ProjectTS,
    costCenterId: number | null | undefined,
    isColor: boolean,
    date?: string | null,
  ): Promise<string | undefined> {
    return (await this.getMobileStatus(project, costCenterId, date))?.[isColor ? 'color' : 'name'];
  }

  getMobileStatusesForSchedule(project: ProjectTS, schedule: Schedule): Promise<MobileStatus | undefined> {
    return this.getMobileStatus(project, schedule.associatedId, schedule.date);
  }

  clearAgendaItems(agenda: AgendaTS): void {
    Object.assign(agenda, { scheduled: [], assigned: [] });
  }

  sortAgendaItemsByTime(items: AgendaItemTS[]): AgendaItemTS[] {
    return sortedBy(items, ['startTime']);
  }

  getIsOutSideCurrentWeek(date: string): boolean {
    const { dateTimeService } = this;
    return date < dateTimeService.getFirstSundayOfTheWeek() || date > dateTimeService.getLastSaturdayOfTheWeek();
  }

  private async getStored(date: string) {
    const schedules = await this.schedulesDbService.getSchedulesByDate(date).catch(this.none('schedulesDbService'));
    const [jobs, quotes] = await Promise.all([
      this.getProjects(this.jobsService, schedules, date).catch(this.none('jobsService')),
      this.getProjects(this.quotesService, schedules, date).catch(this.none('quotesService')),
    ]);
    return { schedules, jobs, quotes };
  }

  /**
   * The jobs or quotes that are scheduled or due. The table holds many more, each with all its cost centres and assets.
   */
  private getProjects<T extends ProjectTS>(
    table: TimesheetProjectsService<T>,
    schedules: Schedule[],
    date: string,
  ): Promise<T[]> {
    // The id of a job may also find a quote with the same number. The agenda tells them apart by `scheduleType`.
    const ids = schedules.flatMap(({ projectId }) => projectId ?? []);
    return table.get({
      whereClauseCond: [
        {
          where: `dueDate = ? OR tarVEXId IN (${ids.map(() => '?').join()})`,
          value: [date, ...ids],
          test: ({ dueDate, tarVEXId }) => dueDate === date || ids.includes(tarVEXId!),
        },
      ],
    });
  }

  /** A table that can't be read counts as empty, so that the agenda shows the rest. */
  private none(table: string) {
    return (error: unknown): never[] => {
      this.logService.err(`getAgendaForSelectedDay() ${table}.get()`, error);
      return [];
    };
  }

  private async isDueWorkShown(): Promise<boolean> {
    const companyId = await this.userService.getDefaultCompanyID();
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    return !!general.todaysAgenda && !!(await this.timesheetConfigService.getTodayRunSheetShowsByCompanyId(companyId));
  }

  /** Only Service tells travel from work, so other modules get no rates. */
  private async getTravelRates(moduleName?: string): Promise<string[]> {
    return moduleName === 'SE' ? (await this.travelRatesService.loadData()).map(({ name }) => name) : [];
  }

  private findActivity(activityId?: number | null): Activity | undefined {
    return this.activities.find(({ tarVEXId }) => tarVEXId === activityId);
  }

  private async getActivityCompany(associatedId?: number | null): Promise<Pick<AgendaItemTS, 'companyName'>> {
    const companyId = await this.getActivityCompanyId(associatedId);
    if (companyId != null) return { companyName: await this.userService.getCompanyNameById(companyId) };
    const text = `[AgendaTSService - populateAgendaItem] activityCompanyId is undefined, associatedId: ${associatedId}`;
    this.logService.err(text);
    return {};
  }

  private async getMobileStatus(
    project: ProjectTS,
    costCenterId: number | null | undefined,
    date?: string | null,
  ): Promise<MobileStatus | undefined> {
    const id = date && project.getMobileStatusId(costCenterId, date);
    if (!id) return undefined;
    const statuses = await this.mobileStatusesService.loadData();
    return statuses.find(({ statusId, isQuote }) => statusId === id && !!isQuote === project.isQuote);
  }
}

/**
 * Marks as recorded only the block from which the recording was started, or else the last one that was planned to begin
 * before it.
 */
function markRecorded(items: AgendaItemTS[], { scheduleBlockId, startTime = '' }: RunningBlock): void {
  const ofProject = sortedBy(
    items.filter(({ isRecordingOn }) => isRecordingOn),
    ['startTime'],
  );
  const begun = ofProject.filter(item => item.startTime! <= startTime.slice(-'HH:mm'.length));
  const recorded = ofProject.find(item => item.scheduleBlockId === scheduleBlockId) ?? begun.at(-1) ?? ofProject[0];
  for (const item of ofProject) item.isRecordingOn = item === recorded;
}

type StatusArguments = [
  project: ProjectTS,
  schedule?: Schedule | null,
  costCenter?: ProjectCostCenter | null,
  date?: string | null,
];
