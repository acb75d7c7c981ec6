import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DateTimeService } from '../../base/basics/date-time.service';
import { addDays, formatDate } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { copyOf } from '../../base/store/copy-of';
import { ServerRecord } from '../../base/store/server-record';
import { WorkerNamesService } from '../company/worker-names.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { TimeGap, dayOf, fillGaps, partsOf, splitAtMidnight } from './block-parts';
import { KeptTimes } from './kept-times';
import { MissingProjectsService } from './missing-projects.service';
import { Recordings } from './recordings';
import { SCHEDULE_ACTIVITY, Schedule } from './schedule';
import { BlockTimes, CostCenterTime, ScheduleBlock } from './schedule-block';
import { ScheduleBlockTSService } from './schedule-block-ts.service';
import { ScheduleRate } from './schedule-rate';
import { ScheduleRatesService } from './schedule-rates.service';
import { SchedulesDbService } from './schedules-db.service';
import { SchedulesService, TimesheetEditing } from './schedules.service';
import { SharedTimesService, applyCorrections } from './shared-times.service';
import { TimeRights, TimeRightsService } from './time-rights.service';
import { TimeSelectionUtils, endOn } from './time-selection-utils.service';
import { TypedTimes } from './unsubmitted-times.service';

/** What the pages that open the project times hand over. */
export interface ProjectTimesParams {
  /** The job or quote, or what stands for an activity. */
  projectInfo?: ServerRecord | null;
  projectType?: 'job' | 'quote' | 'activity';
  currentDate?: string;
  /** Counts for more than the other. */
  agendaDate?: string;
  /** False in Service. */
  isTimesheet?: boolean;
  schedule?: Schedule | null;
  scheduleBlockId?: string | null;
  /** Time that was entered before there was a project. */
  scheduleBlock?: ScheduleBlock | null;
  costCenterId?: number | null;
  /** The gaps of the day that are all recorded alike, in the user's time format. */
  isRecordAllArray?: TimeGap[] | null;
  startAuotmaticRecording?: boolean;
  endAuotmaticRecording?: boolean;
}

/**
 * The time of one job, quote or activity while a technician edits it. The schedules' table has nothing of it before "Submit".
 * Provided by the page that shows it.
 */
@Injectable()
export class ProjectTimes implements TimesheetEditing {
  private readonly dateTimeService = inject(DateTimeService);
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly jobsService = inject(JobsService);
  private readonly logService = inject(LogService);
  private readonly missingProjects = inject(MissingProjectsService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly scheduleRatesService = inject(ScheduleRatesService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly timeRightsService = inject(TimeRightsService);
  private readonly timeSelectionUtils = inject(TimeSelectionUtils);
  private readonly workerNames = inject(WorkerNamesService);

  private readonly kept = new KeptTimes();
  private readonly recordings = new Recordings();

  projectInfo: ProjectTS = new Job();
  isActivity = false;
  /** False on a service card, whose schedule is edited in place and submitted by the card. */
  isTimesheet = true;
  currentDate = formatDate();
  projectSchedules: Schedule[] = [];
  schedules: Schedule[] = [];
  /** Those of the project's company, the usual one first. */
  scheduleRates: ScheduleRate[] = [];
  /** The minutes that can be picked. */
  minuteValues = '';
  /** Technicians, contractors and plant by their ids. */
  workers = new Map<number, string>();
  /** None until they are known. */
  rights: TimeRights = { chooseRate: false, duplicate: false, recordForOthers: false };
  /** Where there are any, "Done" records them all. */
  gaps: TimeGap[] = [];

  /** The block being entered: a new one, or the copy of a saved one that takes its place with "Done". */
  openBlock: ScheduleBlock | null = null;
  /** Those of the current date. */
  activityNotes = '';
  /** Something has changed since the last submit. */
  hasEdits = false;
  /** Something in the open block isn't stored anywhere, as recorded time is. */
  hasTyped = false;
  /** Planned time that was changed before its end was submitted, and is no worked time yet. */
  isToConfirm = false;

  /** Whether the first block starts or ends its recording by itself. */
  startAuotmaticRecording = false;
  endAuotmaticRecording = false;

  private params: ProjectTimesParams = {};
  /** Visits that the technician doesn't want, whatever becomes of other time. */
  private readonly discardedIds = new Set<string>();

  constructor() {
    inject(SharedTimesService)
      .corrected$.pipe(takeUntilDestroyed())
      .subscribe(({ card, corrected }) => {
        const isSameJob = ({ projectId, scheduleType }: Schedule) =>
          projectId === card.projectId && scheduleType === card.scheduleType;
        if (!this.projectSchedules.some(isSameJob)) return;
        const blocks = this.projectSchedules.flatMap(({ scheduleBlocks }) => scheduleBlocks);
        applyCorrections(this.openBlock ? [...blocks, this.openBlock] : blocks, corrected);
      });
  }

  /** Fails where the job isn't here, or the time of the day can't be read: what is submitted takes its place on the server. */
  async open(params: ProjectTimesParams): Promise<void> {
    const { projectInfo, projectType, schedule, scheduleBlock } = params;
    this.params = params;
    this.isTimesheet = params.isTimesheet !== false;
    const timeOf = (time: string) => this.dateTimeService.formatTime(time, 'HH:mm');
    this.gaps = (params.isRecordAllArray ?? []).map(gap => ({
      startTime: timeOf(gap.startTime),
      endTime: timeOf(gap.endTime),
    }));
    this.isActivity =
      projectType === 'activity' || !!projectInfo?.['isActivity'] || schedule?.scheduleType === SCHEDULE_ACTIVITY;
    this.currentDate =
      schedule?.date ||
      (scheduleBlock?.startTime && dayOf(scheduleBlock.startTime)) ||
      params.agendaDate ||
      params.currentDate ||
      this.currentDate;
    this.projectInfo = this.isActivity
      ? await this.jobsService.getNewActivityObject(
          schedule?.associatedId ?? projectInfo?.['tarVEXId'],
          schedule || undefined,
        )
      : await this.missingProjects.complete(this.jobsService.getProjectInfo(projectInfo!));
    // The office may have removed an activity that is being recorded.
    this.projectInfo.customerName ||= projectInfo?.['customerName'] ?? '';
    await this.timeSelectionUtils.initialiseBaseTime(this.projectInfo);
    this.minuteValues = await this.scheduleBlockTSService.getMinuteValues(this.projectInfo.companyId);
    this.scheduleRates = await this.getRates();
    this.loadOthers().catch(error => this.logService.err('loadOthers()', error));
    await this.openDay();
    this.startAuotmaticRecording = !!params.startAuotmaticRecording;
    this.endAuotmaticRecording = !!params.endAuotmaticRecording;
  }

  /** Also with what has come since the page was opened. */
  async filterSchedulesListToCurrentDate(date: string): Promise<void> {
    this.currentDate = date;
    this.closeBlock();
    await this.openDay();
  }

  private async openDay(): Promise<void> {
    // First: where it can't be read, what was typed stays kept.
    const stored = await this.getSchedules();
    const typed = this.isTimesheet ? await this.kept.find(this) : undefined;
    for (const record of typed?.schedules ?? []) this.takeUp(new Schedule(record), stored);
    this.recordings.doneIds.push(...(typed?.doneIds ?? []));
    this.showStored(stored);
    this.activityNotes = this.schedules[0]?.scheduleNotes ?? '';
    await this.openFirstBlock(typed);
  }

  /** Time may have been reported on the card since it was typed, and needn't have reached the server. */
  private takeUp(schedule: Schedule, stored: Schedule[]): void {
    schedule.joinBlocks();
    const current = stored.find(one => one.getKey() === schedule.getKey());
    if (current) {
      schedule.setId(current.id);
      this.schedulesService.takeOverStored(schedule, current);
    }
    // The app may have ended right after "Submit".
    for (const block of schedule.jobcardBlocks) {
      const { submittedFor = [] } = current?.jobcardBlocks.find(({ id }) => id === block.id) ?? {};
      block.employeeIds = block.employeeIds.filter(id => !submittedFor.includes(id));
    }
    this.projectSchedules.push(schedule);
    this.hasEdits = true;
  }

  /** The page calls it whenever something may have changed. */
  async keepTyped(): Promise<void> {
    // A service card keeps its own.
    if (this.isTimesheet) await this.kept.keep(this, this.recordings.doneIds);
  }

  /** The technician doesn't want what he has typed. Recorded time stays, as it was when it stopped. */
  async discardTyped(): Promise<void> {
    await this.kept.discard(this);
    await this.recordings.restore(this.openBlock?.id);
  }

  /** What was submitted has arrived, and the office may have corrected it, or closed the payroll. */
  async catchUp(): Promise<void> {
    if (this.isTimesheet) this.showStored(await this.getSchedules());
  }

  /** A text to translate. */
  get kind(): string {
    if (this.isActivity) return translatable('Activity');
    return this.projectInfo.isQuote ? translatable('Quote') : translatable('Job');
  }

  /** A text to translate. */
  get title(): string {
    if (this.isActivity) return translatable('Activity Times');
    return this.projectInfo.isQuote ? translatable('Quote Times') : translatable('Job Times');
  }

  /** A text to translate where there is none. */
  getCCNameById(id: number | null): string {
    return this.projectInfo.getCostCenterById(id)?.name ?? translatable('Cost centre not found.');
  }

  /** Opens a block with what is usual for the project. */
  newTimeBlock(block = new ScheduleBlock()): void {
    if (this.isActivity) block.associatedId = this.projectInfo.tarVEXId;
    else {
      this.dropRemovedCostCentres(block);
      block.associatedId ||= this.getUsualCostCentreId();
    }
    this.setUsualRate(block);
    this.openScheduleBlock(block);
  }

  /** The office may have removed what was recorded on. */
  private dropRemovedCostCentres(block: ScheduleBlock): void {
    const { projectInfo, projectSchedules } = this;
    const isThere = (id?: number | null) =>
      !!projectInfo.getCostCenterById(id) || projectSchedules.some(({ associatedId }) => associatedId === id);
    const entries = block.costCenters?.filter(({ costCenterId }) => isThere(costCenterId));
    block.costCenters = entries?.length ? entries : null;
    if (!isThere(block.associatedId)) block.associatedId = entries?.[0]?.costCenterId ?? null;
  }

  closeBlock(): void {
    this.openBlock = null;
    this.hasTyped = false;
  }

  /** For whatever the technician changes in a block. A saved one, but no copy of it, goes out with the next submit. */
  markEdited(block: ScheduleBlock): void {
    block.hasChange = true;
    if (block !== this.openBlock) {
      if (block !== this.getBlock(block.id)) return;
      this.confirm(block.id);
      return this.markScheduleEdited(block.scheduleId!);
    }
    if (!this.isRecording) this.hasTyped = true;
    else
      this.recordings.keepChoices(block).catch(error => {
        this.logService.err('What was chosen for a recording can’t be stored', error);
        this.hasTyped = true;
      });
  }

  markScheduleEdited(scheduleId: string): void {
    this.schedulesService.saveTimeBlockData(scheduleId, this);
    this.hasEdits = true;
  }

  async setActivityNotes(notes: string): Promise<void> {
    this.activityNotes = notes;
    // There is nothing else yet that could be sent.
    if (!this.schedules.length && this.openBlock && !(await this.addCard(this.projectInfo.tarVEXId!)))
      this.markEdited(this.openBlock);
    for (const schedule of this.schedules) {
      schedule.scheduleNotes = notes;
      await this.saveNotes(schedule);
    }
  }

  /** The card of the day that the recording will have, so that its notes can be kept. */
  async addCard(associatedId: number): Promise<Schedule | undefined> {
    if (!this.isRecording) return undefined;
    const { currentDate, projectInfo, isActivity } = this;
    const card = await this.schedulesService.makeNewScheduleObject(currentDate, associatedId, projectInfo, isActivity);
    card.draft = false;
    this.schedules.push(card);
    this.projectSchedules.push(card);
    return card;
  }

  /**
   * They are no time to report. What is recorded takes them along; alone on a card they go out at once, but for those of an
   * activity, which wait for its first time.
   */
  async saveNotes(schedule: Schedule): Promise<void> {
    const isRecorded = this.isRecording && this.openBlock!.associatedId === schedule.associatedId;
    const isWaiting = isRecorded || this.isActivity || schedule.isWaiting;
    if (!this.isTimesheet || (schedule.jobcardBlocks.length && !isRecorded))
      return this.markScheduleEdited(schedule.id);
    try {
      if (!isRecorded && !this.isActivity) {
        await this.intake.updateAndProcessApiMessageConfs({
          entityObj: Object.assign(copyOf(schedule), { materialUsed: [] }),
          entityType: 'stock-material',
          otherData: { companyId: this.projectInfo.companyId },
        });
        schedule.countAsTold();
      }
      await this.schedulesDbService.keepNotes(schedule, isWaiting);
      schedule.isWaiting = isWaiting;
    } catch (error) {
      this.logService.err('The notes can’t be kept', error);
      this.markScheduleEdited(schedule.id);
    }
  }

  /** "Done" comes before "Submit" where the open block was edited. While that is recorded, other time can be submitted. */
  get hasManualEdits(): boolean {
    return !!this.openBlock?.hasChange && (!this.isRecording || !!this.openBlock.endTime);
  }

  /** Whether the open block was recorded, even if the recording has stopped. */
  private get isRecording(): boolean {
    return !!this.openBlock && this.recordings.ids.has(this.openBlock.id);
  }

  /** The rate of a block, or of the part of it that goes to one cost centre. */
  setRateId(block: ScheduleBlock, rateId: number, entry?: CostCenterTime): void {
    const rate = this.scheduleRates.find(({ tarVEXId }) => tarVEXId === rateId);
    if (!rate) return;
    Object.assign(block, rateOf(rate));
    if (entry) Object.assign(entry, rateOf(rate));
    this.markEdited(block);
  }

  /** Those that the block had keep their rate and notes. */
  setCostCentres(block: ScheduleBlock, ids: number[]): void {
    const known = block.costCenters ?? [];
    block.costCenters = ids.map(
      id =>
        known.find(({ costCenterId }) => costCenterId === id) ?? { costCenterId: id, ...rateOf(this.scheduleRates[0]) },
    );
    block.associatedId = ids[0] ?? null;
    this.markEdited(block);
  }

  /** Takes the times of an open block as they are recorded or entered. */
  saveTimeChange(
    { startTime, endTime, projectTimeHasEdits }: BlockTimes & { projectTimeHasEdits: boolean },
    block: ScheduleBlock,
  ): void {
    if (!projectTimeHasEdits) this.recordings.ids.add(block.id);
    if (startTime === block.startTime && endTime === block.endTime) return;
    const isStopped = this.recordings.ids.has(block.id) && !block.endTime;
    block.setStartTime(startTime);
    block.setEndTime(endTime);
    this.dropCostCentresWithoutTime(block);
    block.hasChange = true;
    if (projectTimeHasEdits && !isStopped) this.markEdited(block);
  }

  /** A block has one for each step at most. */
  private dropCostCentresWithoutTime(block: ScheduleBlock): void {
    if (block.hours === null) return;
    const steps = Math.floor((block.hours * 60) / this.timeSelectionUtils.scheduleFormat);
    block.costCenters = block.costCenters?.slice(0, Math.max(steps, 1)) ?? null;
  }

  /** Takes times of day for a saved block. Those that it has already are the page's own, which come back. */
  async newTimeSelected({ startTime, endTime }: BlockTimes, block: ScheduleBlock): Promise<void> {
    if (!startTime || !endTime || (startTime === block.startTimeHHmm && endTime === block.endTimeHHmm)) return;
    const before = copyOf(block);
    const date = dayOf(block.startTime!);
    const isOvernight = endTime <= startTime && endTime !== '00:00';
    block.setStartTime(`${date} ${startTime}`);
    block.setEndTime(isOvernight ? `${addDays(date, 1)} ${endTime}` : endOn(date, endTime));
    block.hasChange = true;
    this.addToSchedule(block, this.getScheduleOf(block)!);
    this.hasEdits = true;
    await this.bringBackVisits(before);
  }

  /** "Done". Where it fails, the block stays open. */
  async ProcessScheduleBlock(block: ScheduleBlock): Promise<void> {
    // A second tap.
    if (block !== this.openBlock) return;
    const { gaps, currentDate, hasTyped } = this;
    const { scheduleFormat } = this.timeSelectionUtils;
    if (!gaps.length && !block.hasChange) this.confirm(block.id);
    this.closeBlock();
    try {
      for (const filled of gaps.length ? fillGaps(block, gaps, currentDate, scheduleFormat) : [block])
        await this.addAndProcessScheduleBlock(filled);
    } catch (error) {
      Object.assign(this, { openBlock: block, hasTyped });
      throw error;
    }
    // The next block has times of its own again.
    this.gaps = [];
  }

  /** Planned time was worked as planned. Before its end there is nothing to confirm. */
  confirm(id: string): void {
    const plan = this.getPlan(id);
    if (!plan || !this.isOver(plan)) return;
    const schedule = this.getScheduleOf(plan)!;
    plan.isJobCard = true;
    this.schedulesService.addScheduleBlockToExistingSchedule(plan, schedule, this);
    this.hasEdits = true;
  }

  /** Nobody has worked it yet. */
  getPlan(id: string): ScheduleBlock | undefined {
    return this.schedules.flatMap(schedule => schedule.getPlannedBlocks()).find(plan => plan.id === id);
  }

  /** A recording that stops now would count until then. */
  isOver(block: ScheduleBlock): boolean {
    const end = block.getEnd();
    return !!end && end <= this.timeSelectionUtils.roundedEnd();
  }

  /** Another rate, or others who come along, don't make worked time of what is still to come. */
  private isStillPlanned(block: ScheduleBlock): boolean {
    const plan = this.recordings.ids.has(block.id) ? undefined : this.getPlan(block.id);
    if (!plan || this.isOver(plan) || !plan.isSameTime(block)) return false;
    const [costCentre, ...others] = block.costCenters ?? [];
    if (others.length || (costCentre && costCentre.costCenterId !== plan.associatedId)) return false;
    const { labourTypeId, labourTypeName } = costCentre ?? block;
    Object.assign(plan, { labourTypeId, labourTypeName, employeeIds: block.employeeIds, hasChange: true });
    this.markScheduleEdited(plan.scheduleId!);
    return true;
  }

  /** Puts a block into the schedules of its cost centres. One without a change stays where it is. */
  async addAndProcessScheduleBlock(block: ScheduleBlock): Promise<void> {
    if (block.id === this.openBlock?.id) this.closeBlock();
    if (!block.hasChange || !block.isComplete() || this.isStillPlanned(block)) return;
    const visit = this.recordings.ids.has(block.id) ? this.getPlan(block.id) : undefined;
    if (visit && !block.hasMade(visit, this.timeSelectionUtils.scheduleFormat))
      await this.recordings.leaveVisit(block, this);
    const { id, startTime } = block;
    const parts = this.isActivity ? [copyOf(block)] : partsOf(block);
    const schedule = this.getScheduleOf(block);
    const before = this.getBlock(id);
    // What went past midnight is shown, and can be changed, as one until "Submit".
    const date = schedule?.date ?? dayOf(startTime!);
    if (schedule) this.schedulesService.deleteTimeBlock(schedule, block.id, this);
    try {
      for (const part of this.isTimesheet ? parts : parts.flatMap(splitAtMidnight))
        await this.saveIntoSchedule(part, date);
      await this.bringBackVisits(before);
    } catch (error) {
      await this.recordings.release(id);
      throw error;
    }
    this.hasEdits = true;
    await this.recordings.finish(block, this.projectInfo);
  }

  async deleteTimeBlockEvent(block: ScheduleBlock): Promise<void> {
    if (block.id === this.openBlock?.id) this.closeBlock();
    const schedule = this.getScheduleOf(block);
    const saved = this.getBlock(block.id);
    // Only the recording goes, and not the planned time that it was started from.
    if (!schedule || (this.recordings.ids.delete(block.id) && !saved?.isJobCard)) return;
    if (!saved?.isJobCard) this.discardedIds.add(block.id);
    this.schedulesService.deleteTimeBlock(schedule, block.id, this);
    this.hasEdits = true;
    await this.bringBackVisits(saved);
  }

  /**
   * Those in whose place worked time has stood, or that were given to another cost centre. Until "Submit" they are stored as
   * they were planned.
   */
  private async bringBackVisits(before?: ScheduleBlock): Promise<void> {
    if (!before?.isJobCard) return;
    const stored = await this.schedulesDbService.get({ findIn: { id: this.projectSchedules.map(({ id }) => id) } });
    const isTakenBy = (visit: ScheduleBlock) => (block: ScheduleBlock) =>
      // Worked for another cost centre, a visit is worked, too.
      visit.id === block.id ||
      (visit.scheduleId === block.scheduleId && block.isJobCard && !block.isTravel && visit.overlaps(block));
    // "Submit" may have copied them meanwhile.
    const blocks = this.projectSchedules.flatMap(({ scheduleBlocks }) => scheduleBlocks);
    const visits = stored
      .flatMap(schedule => schedule.getPlannedBlocks())
      .filter(visit => isTakenBy(visit)(before) && !this.discardedIds.has(visit.id) && !blocks.some(isTakenBy(visit)));
    for (const schedule of this.projectSchedules) {
      const own = visits.filter(({ scheduleId }) => scheduleId === schedule.id);
      schedule.setScheduleBlocks([...schedule.scheduleBlocks, ...own], true);
    }
    this.listSchedules();
  }

  /**
   * Stores and queues what has changed on any date, and answers whether new time was among it. Where that fails, it stays as
   * it is here.
   */
  async submit(moduleName: 'SE' | 'TS'): Promise<boolean> {
    const { projectInfo, projectSchedules, schedules } = this;
    // What is edited meanwhile needs another submit.
    this.hasEdits = false;
    const doneIds = [...this.recordings.doneIds];
    let changed: Schedule[];
    let isNews: boolean;
    try {
      await this.splitByDay();
      changed = this.projectSchedules.filter(({ draft }) => draft);
      isNews = changed.some(
        schedule => schedule.getUntold().length || schedule.jobcardBlocks.some(({ employeeIds }) => employeeIds.length),
      );
      await this.schedulesService.submitSchedules(changed, projectInfo, moduleName);
    } catch (error) {
      Object.assign(this, { projectSchedules, schedules, hasEdits: true });
      throw error;
    }
    if (!this.hasEdits) for (const schedule of changed) schedule.draft = false;
    const toConfirm = changed.flatMap(schedule => schedule.getPlannedBlocks()).filter(({ hasChange }) => hasChange);
    this.isToConfirm = toConfirm.length > 0;
    for (const plan of toConfirm) plan.hasChange = false;
    await this.recordings.forget(doneIds);
    await this.keepTyped();
    // One that was found by the search belongs to the technician's own from now on.
    if (!this.isActivity)
      await this.projectTables
        .for(projectInfo)
        .checkAndSave(this.jobsService.getProjectInfo(projectInfo))
        .catch(error => this.logService.err(`Project ${projectInfo.tarVEXId} can't be stored`, error));
    return isNews;
  }

  /**
   * The server keeps time by the day, but where the office has planned over midnight. The schedules that were edited stay as
   * they are, in case they can't be submitted.
   */
  private async splitByDay(): Promise<void> {
    const isLong = ({ date }: Schedule, endTime: string | null) => endTime! > endOn(date, '00:00');
    const findLong = () =>
      this.projectSchedules
        .filter(schedule => schedule.draft && !schedule.plan?.some(({ endTime }) => isLong(schedule, endTime)))
        .flatMap(schedule => schedule.getUntold().map(block => ({ schedule, block })))
        .filter(({ schedule, block }) => isLong(schedule, block.endTime));
    if (!findLong().length) return;
    this.projectSchedules = copyOf(this.projectSchedules);
    this.schedules = this.projectSchedules.filter(({ date }) => date === this.currentDate);
    for (const { schedule, block } of findLong()) {
      this.schedulesService.deleteTimeBlock(schedule, block.id);
      for (const part of splitAtMidnight(block)) await this.saveIntoSchedule(part, dayOf(part.startTime!));
    }
  }

  /** What is edited here stays as it is. */
  private showStored(all: Schedule[]): void {
    const edited = this.projectSchedules.filter(({ draft }) => draft);
    const keys = edited.map(schedule => schedule.getKey());
    const stored = all.filter(schedule => !keys.includes(schedule.getKey()));
    for (const schedule of stored) {
      schedule.joinBlocks();
      // Of those that still wait to be sent, too, "Submit" takes only what is edited here.
      if (this.isTimesheet) schedule.draft = false;
    }
    this.projectSchedules = [...edited, ...stored.map(schedule => this.updateKnown(schedule))];
    this.listSchedules();
  }

  /** A window that is open changes the schedule that it was given, or one of its blocks. */
  private updateKnown(schedule: Schedule): Schedule {
    const known = this.projectSchedules.find(({ id }) => id === schedule.id);
    if (!known) return schedule;
    const blocks = new Map(known.scheduleBlocks.map(block => [block.id, block]));
    const update = (block: ScheduleBlock) => Object.assign(blocks.get(block.id) ?? block, block);
    return Object.assign(known, schedule, {
      scheduleBlocks: schedule.scheduleBlocks.map(update),
      jobcardBlocks: schedule.jobcardBlocks.map(update),
    });
  }

  private async getSchedules(): Promise<Schedule[]> {
    const { schedule } = this.params;
    // The card's own.
    if (!this.isTimesheet && schedule) return [schedule];
    const { tarVEXId, isQuote } = this.projectInfo;
    return this.isActivity
      ? this.schedulesDbService.get({ filters: { associatedId: tarVEXId, scheduleType: SCHEDULE_ACTIVITY } })
      : this.schedulesDbService.getByProjectId(tarVEXId!, isQuote);
  }

  private async getRates(): Promise<ScheduleRate[]> {
    const { companyId, activityLabourTypeId } = this.projectInfo;
    if (!this.isActivity) return this.scheduleRatesService.getScheduleRates(companyId);
    const offered = await this.scheduleRatesService.getActivityScheduleRates(companyId);
    const own = activityLabourTypeId && (await this.scheduleRatesService.getScheduleRateById(activityLabourTypeId));
    return own ? [own, ...offered.filter(rate => rate !== own)] : offered;
  }

  private async loadOthers(): Promise<void> {
    this.rights = await this.timeRightsService.getRights(this.projectInfo.companyId);
    this.workers = await this.workerNames.getNames();
  }

  private listSchedules(): void {
    this.schedules = this.projectSchedules.filter(({ date }) => date === this.currentDate);
    for (const block of this.schedules.flatMap(({ scheduleBlocks }) => scheduleBlocks)) {
      // Without it, one without a rate would not count as complete.
      block.isActivity = this.isActivity;
      this.setUsualRate(block);
    }
  }

  /** The office may plan time without a rate, and not everybody may choose one. */
  private setUsualRate(block: ScheduleBlock): void {
    if (!block.labourTypeId) Object.assign(block, rateOf(this.scheduleRates[0]));
  }

  /** What was entered before, else what is being recorded, else what was tapped, else a new one. */
  private async openFirstBlock(typed?: TypedTimes): Promise<void> {
    const { schedule, scheduleBlock, scheduleBlockId, startAuotmaticRecording } = this.params;
    this.params = { ...this.params, scheduleBlock: null, scheduleBlockId: null, startAuotmaticRecording: false };
    if (typed?.openBlock) {
      const block = Object.assign(new ScheduleBlock(typed.openBlock), { hasChange: true, isActivity: this.isActivity });
      if (!scheduleBlock && !startAuotmaticRecording) {
        this.openScheduleBlock(block);
        this.gaps = typed.gaps;
        this.hasTyped = true;
        return;
      }
      // It makes way for the next.
      await this.addAndProcessScheduleBlock(block);
    }
    if (scheduleBlock) {
      const id = (await this.recordings.take(scheduleBlock, this.projectInfo)) ?? crypto.randomUUID();
      // The page of the search may give the same one to another project.
      this.newTimeBlock(Object.assign(copyOf(scheduleBlock), { id, hasChange: !!scheduleBlock.endTime }));
      this.hasTyped = !!scheduleBlock.endTime;
      return;
    }
    const tapped = this.getBlock(scheduleBlockId);
    const recorded = this.isTimesheet ? await this.recordings.find(this, id => this.getBlock(id)) : undefined;
    if (startAuotmaticRecording && (!recorded || recorded.endTime))
      return this.newTimeBlock(await this.recordings.createBlock(tapped, schedule));
    const block = recorded ?? tapped;
    if (block?.scheduleId) this.openScheduleBlock(block);
    else if (block || (this.isTimesheet && !schedule)) this.newTimeBlock(block);
  }

  private getBlock(blockId?: string | null): ScheduleBlock | undefined {
    return this.schedules.flatMap(({ scheduleBlocks }) => scheduleBlocks).find(({ id }) => id === blockId);
  }

  private getScheduleOf({ scheduleId }: ScheduleBlock): Schedule | undefined {
    return this.schedules.find(({ id }) => id === scheduleId);
  }

  private getUsualCostCentreId(): number | null {
    const ids = this.projectInfo.getCostcentersIDs();
    if (ids.length === 1) return ids[0];
    return (!this.isTimesheet && this.params.costCenterId) || null;
  }

  private openScheduleBlock(block: ScheduleBlock): void {
    const { isActivity } = this;
    this.closeBlock();
    this.openBlock = Object.assign(copyOf(block), { isActivity });
    if (!isActivity && block.associatedId)
      this.openBlock.costCenters ??= [
        { costCenterId: block.associatedId, labourTypeId: block.labourTypeId, labourTypeName: block.labourTypeName },
      ];
  }

  private async saveIntoSchedule(block: ScheduleBlock, date: string): Promise<void> {
    const id = block.associatedId!;
    // A card has one schedule, which it divides into days itself.
    const schedule = this.projectSchedules.find(
      schedule => schedule.associatedId === id && (schedule.date === date || !this.isTimesheet),
    );
    if (schedule) return this.addToSchedule(block, schedule);
    const added = await this.schedulesService.addScheduleBlockToNewSchedule(block, date, id, this);
    if (date === this.currentDate) added.scheduleNotes = this.activityNotes || null;
  }

  private addToSchedule(block: ScheduleBlock, schedule: Schedule): void {
    // It is sorted in and merged anew.
    this.schedulesService.deleteTimeBlock(schedule, block.id);
    this.schedulesService.addScheduleBlockToExistingSchedule(block, schedule, this);
  }
}

/** Nothing where the company has no rates. */
const rateOf = (rate?: ScheduleRate) => rate && { labourTypeId: rate.tarVEXId, labourTypeName: rate.name };
