import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DateTimeService } from '../../base/basics/date-time.service';
import { addDays, formatDate } from '../../base/basics/dates';
import { LogService } from '../../base/basics/log.service';
import { translatable } from '../../base/basics/translatable';
import { UserError } from '../../base/basics/user-error';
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
  projectInfo?: ServerRecord | null;
  projectType?: 'job' | 'quote' | 'activity';
  currentDate?: string;
  /** The day that the agenda shows. It takes precedence over `currentDate`. */
  agendaDate?: string;
  /** False if the page edits the time of a service card. */
  isTimesheet?: boolean;
  schedule?: Schedule | null;
  scheduleBlockId?: string | null;
  /** Time that was entered or recorded before its job, quote or activity was chosen. */
  scheduleBlock?: ScheduleBlock | null;
  costCenterId?: number | null;
  /** The gaps of the day, if all of them are to be filled alike. Their times are in the time format of the user. */
  isRecordAllArray?: TimeGap[] | null;
  startAuotmaticRecording?: boolean;
  endAuotmaticRecording?: boolean;
}

/**
 * The time of one job, quote or activity while a technician edits it. Edited time reaches the table of schedules only
 * with "Submit". Provided by the page that shows it.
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
  /** The schedules of all dates. */
  projectSchedules: Schedule[] = [];
  /** The schedules of the current date. */
  schedules: Schedule[] = [];
  /** The labour rates that can be chosen for this project, the usual one first. */
  scheduleRates: ScheduleRate[] = [];
  /** The minutes that a time picker offers, such as "0,15,30,45". */
  minuteValues = '';
  /** The names of technicians, contractors and plant by their ids. */
  workers = new Map<number, string>();
  /** What the technician may do here. Nothing is allowed until the rights are loaded. */
  rights: TimeRights = { chooseRate: false, duplicate: false, recordForOthers: false };
  /** The gaps of the day that "Done" fills with the open block. Usually there are none. */
  gaps: TimeGap[] = [];

  /** The block being entered: a new one, or the copy of a saved one that takes its place with "Done". */
  openBlock: ScheduleBlock | null = null;
  /** An activity's notes on the current date. */
  activityNotes = '';
  /** Something has changed since the last submit. */
  hasEdits = false;
  /**
   * Whether the open block has changes that would be lost if the page was left. Changes to recorded time are stored
   * with the recording instead.
   */
  hasTyped = false;
  /**
   * Whether the last submit held changes to planned time that was not over yet. This time still has to be confirmed.
   */
  isToConfirm = false;

  /** Whether the first block starts or ends its recording by itself. */
  startAuotmaticRecording = false;
  endAuotmaticRecording = false;

  private params: ProjectTimesParams = {};
  /**
   * The ids of planned visits that the technician has discarded. They stay away, even if the time that was worked in
   * their place is discarded, too.
   */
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

  /**
   * Fails if the job can't be loaded, or if its stored time can't be read: a submit without this time would delete it
   * on the server.
   */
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
    // If the office has removed an activity that is being recorded, only the given record still has its name.
    this.projectInfo.customerName ||= projectInfo?.['customerName'] ?? '';
    await this.timeSelectionUtils.initialiseBaseTime(this.projectInfo);
    this.minuteValues = await this.scheduleBlockTSService.getMinuteValues(this.projectInfo.companyId);
    this.scheduleRates = await this.getRates();
    this.loadOthers().catch(error => this.logService.err('loadOthers()', error));
    await this.openDay();
    this.startAuotmaticRecording = !!params.startAuotmaticRecording;
    this.endAuotmaticRecording = !!params.endAuotmaticRecording;
  }

  /** Shows another date, with the schedules as they are stored now. */
  async filterSchedulesListToCurrentDate(date: string): Promise<void> {
    this.currentDate = date;
    this.closeBlock();
    await this.openDay();
  }

  private async openDay(): Promise<void> {
    // The stored schedules are read first. If that fails, the typed time is not taken up, and stays kept.
    const stored = await this.getSchedules();
    const typed = this.isTimesheet ? await this.kept.find(this) : undefined;
    for (const record of typed?.schedules ?? []) this.takeUp(new Schedule(record), stored);
    this.recordings.doneIds.push(...(typed?.doneIds ?? []));
    this.showStored(stored);
    this.activityNotes = this.schedules[0]?.scheduleNotes ?? '';
    await this.openFirstBlock(typed);
  }

  /**
   * Takes up typed time that was kept. Time that was reported on the same card since is added, even if it hasn't
   * reached the server yet.
   */
  private takeUp(schedule: Schedule, stored: Schedule[]): void {
    schedule.joinBlocks();
    const current = stored.find(one => one.getKey() === schedule.getKey());
    if (current) {
      schedule.setId(current.id);
      this.schedulesService.takeOverStored(schedule, current);
    }
    // If the app ended right after "Submit", the kept time still names others for whom it was submitted already.
    for (const block of schedule.jobcardBlocks) {
      const { submittedFor = [] } = current?.jobcardBlocks.find(({ id }) => id === block.id) ?? {};
      block.employeeIds = block.employeeIds.filter(id => !submittedFor.includes(id));
    }
    this.projectSchedules.push(schedule);
    this.hasEdits = true;
  }

  /** Keeps what was typed for the next start of the app. A service card keeps its time itself. */
  async keepTyped(): Promise<void> {
    await this.kept.keep(this, this.recordings.doneIds);
  }

  /** Discards what was typed. Recorded time stays, with the times that it had when the recording stopped. */
  async discardTyped(): Promise<void> {
    await this.kept.discard(this);
    await this.recordings.restore(this.openBlock?.id);
  }

  /**
   * Called when submitted time has reached the server. Shows what is stored now, because the office may have corrected
   * the time, or closed the payroll.
   */
  async catchUp(): Promise<void> {
    if (this.isTimesheet) this.showStored(await this.getSchedules());
  }

  /** What the time is for, as a text to translate. */
  get kind(): string {
    if (this.isActivity) return translatable('Activity');
    return this.projectInfo.isQuote ? translatable('Quote') : translatable('Job');
  }

  /** The title of the page, as a text to translate. */
  get title(): string {
    if (this.isActivity) return translatable('Activity Times');
    return this.projectInfo.isQuote ? translatable('Quote Times') : translatable('Job Times');
  }

  /** The name of a cost centre. If there is none, a text to translate that says so. */
  getCCNameById(id: number | null): string {
    return this.projectInfo.getCostCenterById(id)?.name ?? translatable('Cost centre not found.');
  }

  /** Opens a block. If it has no cost centre or rate yet, it gets the usual one of the project. */
  newTimeBlock(block = new ScheduleBlock()): void {
    if (this.isActivity) block.associatedId = this.projectInfo.tarVEXId;
    else {
      this.dropRemovedCostCentres(block);
      block.associatedId ||= this.getUsualCostCentreId();
    }
    this.setUsualRate(block);
    this.openScheduleBlock(block);
  }

  /** If the office has removed a cost centre since time was recorded on it, the block loses that cost centre. */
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

  /**
   * A change to the open block waits for "Done", any other change for "Submit". The window "Split times" works on a
   * copy, whose changes count only when it is saved.
   */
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
    // If the day has no schedule yet, one is added for a recording. Typed time takes the notes along when it is saved.
    if (!this.schedules.length && this.openBlock && !(await this.addCard(this.projectInfo.tarVEXId!)))
      this.markEdited(this.openBlock);
    for (const schedule of this.schedules) {
      schedule.scheduleNotes = notes;
      await this.saveNotes(schedule);
    }
  }

  /** Adds the schedule that recorded time will go to, so that its notes can be stored already. */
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
   * Notes go out with the time of their schedule. In Timesheet, those of a job or quote without recorded time are sent
   * at once.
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

  /**
   * Whether the open block has changes that need "Done" before "Submit". A recording that still runs has none: other
   * time can be submitted meanwhile.
   */
  get hasManualEdits(): boolean {
    return !!this.openBlock?.hasChange && (!this.isRecording || !!this.openBlock.endTime);
  }

  /**
   * Whether the open block was recorded, or was typed before its job or cost centre was chosen. The recording may have
   * stopped.
   */
  private get isRecording(): boolean {
    return !!this.openBlock && this.recordings.ids.has(this.openBlock.id);
  }

  setRateId(block: ScheduleBlock, rateId: number, entry?: CostCenterTime): void {
    const rate = this.scheduleRates.find(({ tarVEXId }) => tarVEXId === rateId);
    if (!rate) return;
    Object.assign(block, rateOf(rate));
    if (entry) Object.assign(entry, rateOf(rate));
    this.markEdited(block);
  }

  /** Cost centres that the block already had keep their rate and notes. */
  setCostCentres(block: ScheduleBlock, ids: number[]): void {
    const known = block.costCenters ?? [];
    block.costCenters = ids.map(
      id =>
        known.find(({ costCenterId }) => costCenterId === id) ?? { costCenterId: id, ...rateOf(this.scheduleRates[0]) },
    );
    block.associatedId = ids[0] ?? null;
    this.markEdited(block);
  }

  /** Takes over the times that the technician has recorded or typed for the open block. */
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

  /** Takes away the last cost centres if the block has fewer steps of time than cost centres. */
  private dropCostCentresWithoutTime(block: ScheduleBlock): void {
    if (block.hours === null) return;
    const steps = Math.floor((block.hours * 60) / this.timeSelectionUtils.scheduleFormat);
    block.costCenters = block.costCenters?.slice(0, Math.max(steps, 1)) ?? null;
  }

  /** Sets the times of day of a saved block. The fields also report times that the page itself has set. */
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

  /** Called by "Done". If it fails, the block stays open. */
  async ProcessScheduleBlock(block: ScheduleBlock): Promise<void> {
    // At a second tap, the block is closed already.
    if (block !== this.openBlock) return;
    const { gaps, currentDate, hasTyped, isActivity } = this;
    // Typed work without a rate can't be saved. Without this check, "Done" would close the block and save nothing.
    if (!isActivity && !block.labourTypeId && (gaps.length || block.endTime))
      throw new UserError(translatable('Labour rate not found or does not exist in tarVEX.'));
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
    // Only this block fills the gaps. The next one has times of its own.
    this.gaps = [];
  }

  /** Counts planned time as worked, with the times that were planned. Does nothing before it is over. */
  confirm(id: string): void {
    const plan = this.getPlan(id);
    if (!plan || !this.isOver(plan)) return;
    const schedule = this.getScheduleOf(plan)!;
    plan.isJobCard = true;
    this.schedulesService.addScheduleBlockToExistingSchedule(plan, schedule, this);
    this.hasEdits = true;
  }

  /** The block with this id, if it is planned and not worked yet. */
  getPlan(id: string): ScheduleBlock | undefined {
    return this.projectSchedules.flatMap(schedule => schedule.getPlannedBlocks()).find(plan => plan.id === id);
  }

  /** Whether a block is over: a recording that stops now would be rounded to its end, or to a later time. */
  isOver(block: ScheduleBlock): boolean {
    const end = block.getEnd();
    return !!end && end <= this.timeSelectionUtils.roundedEnd();
  }

  /**
   * Whether a block changes nothing of a visit but its rate and who works along, and the visit is not over yet. The
   * visit then takes over these changes, and stays planned.
   */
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

  /** Puts a block into the schedules of its cost centres, if it is complete and has changed. */
  async addAndProcessScheduleBlock(block: ScheduleBlock): Promise<void> {
    if (block.id === this.openBlock?.id) this.closeBlock();
    if (!block.hasChange || !block.isComplete() || this.isStillPlanned(block)) return;
    const visit = this.recordings.ids.has(block.id) ? this.getPlan(block.id) : undefined;
    // Time that only began on another day belongs to the card of that day, and the card of the visit stays as it is.
    const isSameDay = visit && dayOf(visit.startTime!) === dayOf(block.startTime!);
    if (visit && !(isSameDay && block.hasMade(visit, this.timeSelectionUtils.scheduleFormat)))
      await this.recordings.leaveVisit(block, this);
    const { id, startTime } = block;
    const parts = this.isActivity ? [copyOf(block)] : partsOf(block);
    const schedule = this.getScheduleOf(block);
    const before = this.getBlock(id);
    // Time that went past midnight stays one block until "Submit", so that it is shown and changed as a whole, unless
    // the next day has some of that time already.
    const date = schedule?.date ?? dayOf(startTime!);
    const isKnown = this.projectSchedules.some(
      ({ date: other, associatedId, jobcardBlocks }) =>
        other > date &&
        parts.some(part => part.associatedId === associatedId && jobcardBlocks.some(known => known.overlaps(part))),
    );
    if (schedule) this.schedulesService.deleteTimeBlock(schedule, block.id, this);
    try {
      for (const part of this.isTimesheet && !isKnown ? parts : parts.flatMap(splitAtMidnight))
        await this.saveIntoSchedule(part, isKnown ? dayOf(part.startTime!) : date);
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
    // A discarded recording leaves the planned time that it was started from.
    if (!schedule || (this.recordings.ids.delete(block.id) && !saved?.isJobCard)) return;
    if (!saved?.isJobCard) this.discardedIds.add(block.id);
    this.schedulesService.deleteTimeBlock(schedule, block.id, this);
    this.hasEdits = true;
    await this.bringBackVisits(saved);
  }

  /**
   * Brings back the planned visits that the worked time `before` had replaced, after it was changed or discarded. They
   * stay in the table until "Submit".
   */
  private async bringBackVisits(before?: ScheduleBlock): Promise<void> {
    if (!before?.isJobCard) return;
    const stored = await this.schedulesDbService.get({ findIn: { id: this.projectSchedules.map(({ id }) => id) } });
    const isTakenBy = (visit: ScheduleBlock) => (block: ScheduleBlock) =>
      // A visit also counts as worked if its time was given to another cost centre. It then has the same id there.
      visit.id === block.id ||
      (visit.scheduleId === block.scheduleId && block.isJobCard && !block.isTravel && visit.overlaps(block));
    // The blocks of the page are read only now, because "Submit" may have replaced its schedules by copies meanwhile.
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
   * Stores and queues what has changed on any date. True if new time was among it. If this fails, all changes stay on
   * the page.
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
    // A job or quote that was found by the search is now stored with the technician's own.
    if (!this.isActivity)
      await this.projectTables
        .for(projectInfo)
        .checkAndSave(this.jobsService.getProjectInfo(projectInfo))
        .catch(error => this.logService.err(`Project ${projectInfo.tarVEXId} can't be stored`, error));
    return isNews;
  }

  /**
   * Splits new time at midnight, because the server keeps time by the day, unless the office itself has planned it past
   * midnight. Only copies are split, in case the submit fails.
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

  /** Shows the schedules as they are stored, except for those that are edited here. */
  private showStored(all: Schedule[]): void {
    const edited = this.projectSchedules.filter(({ draft }) => draft);
    const keys = edited.map(schedule => schedule.getKey());
    const stored = all.filter(schedule => !keys.includes(schedule.getKey()));
    for (const schedule of stored) {
      schedule.joinBlocks();
      // In the table, `draft` also marks schedules that wait to be sent. Here it only marks what is edited, and
      // "Submit" takes nothing else.
      if (this.isTimesheet) schedule.draft = false;
    }
    this.projectSchedules = [...edited, ...stored.map(schedule => this.updateKnown(schedule))];
    this.listSchedules();
  }

  /**
   * Updates a schedule that the page already shows, instead of replacing it: an open window may be changing this very
   * schedule or one of its blocks.
   */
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
    // A service card hands over its own schedule.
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
      // A block of an activity counts as complete even without a rate.
      block.isActivity = this.isActivity;
      this.setUsualRate(block);
    }
  }

  /**
   * Gives a block the usual rate if it has none: the office may plan time without a rate, and not everybody may choose
   * one.
   */
  private setUsualRate(block: ScheduleBlock): void {
    if (!block.labourTypeId) Object.assign(block, rateOf(this.scheduleRates[0]));
  }

  private async openFirstBlock(typed?: TypedTimes): Promise<void> {
    const { schedule, scheduleBlock, scheduleBlockId, startAuotmaticRecording } = this.params;
    this.params = { ...this.params, scheduleBlock: null, scheduleBlockId: null, startAuotmaticRecording: false };
    if (typed?.openBlock) {
      const block = Object.assign(new ScheduleBlock(typed.openBlock), { hasChange: true, isActivity: this.isActivity });
      if (!scheduleBlock && !startAuotmaticRecording) {
        this.openScheduleBlock(block);
        this.gaps = [];
        this.hasTyped = true;
        return;
      }
      // Another block opens now. The typed one is saved, or waits if its cost centre or rate is still missing.
      if (block.isComplete()) await this.addAndProcessScheduleBlock(block);
      else if (block.startTime && block.endTime) await this.recordings.setAside(block, this);
    }
    if (scheduleBlock) {
      const taken = await this.recordings.take(scheduleBlock, this.projectInfo);
      const id = taken?.id ?? crypto.randomUUID();
      const { employeeIds } = taken?.choices ?? scheduleBlock;
      // The block is copied, because the search page may hand the same one to another project later.
      this.newTimeBlock(Object.assign(copyOf(scheduleBlock), { id, employeeIds, hasChange: !!scheduleBlock.endTime }));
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
    // A service card has a single schedule, and divides it into days itself.
    const schedule = this.projectSchedules.find(
      schedule => schedule.associatedId === id && (schedule.date === date || !this.isTimesheet),
    );
    if (schedule) return this.addToSchedule(block, schedule);
    const added = await this.schedulesService.addScheduleBlockToNewSchedule(block, date, id, this);
    if (date === this.currentDate) added.scheduleNotes = this.activityNotes || null;
  }

  private addToSchedule(block: ScheduleBlock, schedule: Schedule): void {
    // The block is taken out first, so that it is sorted in and merged anew.
    this.schedulesService.deleteTimeBlock(schedule, block.id);
    this.schedulesService.addScheduleBlockToExistingSchedule(block, schedule, this, true);
  }
}

/** The rate as the fields of a block. Undefined if the company has no rates. */
const rateOf = (rate?: ScheduleRate) => rate && { labourTypeId: rate.tarVEXId, labourTypeName: rate.name };
