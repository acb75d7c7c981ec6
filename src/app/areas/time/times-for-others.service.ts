import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { mergeNotes } from '../../base/basics/notes';
import { translatable } from '../../base/basics/translatable';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { WorkerNamesService } from '../company/worker-names.service';
import { ProjectTS } from '../projects/project-ts';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { ScheduleBlockTSService } from './schedule-block-ts.service';
import { ScheduleRate } from './schedule-rate';
import { ScheduleRatesService } from './schedule-rates.service';
import { SchedulesService } from './schedules.service';
import { SharedTimesService } from './shared-times.service';
import { TimeSelectionUtils } from './time-selection-utils.service';
import { TimesForOthersAPIService } from './times-for-others-api.service';

const UNKNOWN = translatable('An unknown error has occurred.');

/**
 * What the technician reads when the server refuses, for a job and for a quote. The keys are the server's own words.
 */
const REFUSALS: Record<string, [job: string, quote: string]> = translatable({
  'This Job/Quote is currently opened by another user (Read-Only Mode). Please try again later ': [
    'Someone has this job open in tarVEX. Please try again.',
    'Someone has this quote open in tarVEX. Please try again.',
  ],
  'CostCenter not found or does not exist in tarVEX': [
    'Cost centre not found or does not exist in tarVEX.',
    'Cost centre not found or does not exist in tarVEX.',
  ],
  'This Job/Quote not found or does not exist in tarVEX': [
    'This job has been discarded from tarVEX.',
    'This quote has been discarded from tarVEX.',
  ],
});

/** A block of somebody else's time. Its times are "HH:mm", and an end of "00:00" is the end of the day. */
export interface OthersBlock {
  id: string;
  startTime: string;
  endTime: string;
  labourTypeId: number | null;
  /** The name of the rate. Others may have rates that aren't offered here. */
  labourTypeName?: string;
  /** Whether the block was submitted for this person on this device, and the server doesn't have it yet. */
  isWaiting?: boolean;
}

/** A technician, a contractor or some plant, with all the time on the cost centre that day. */
export interface OtherTechnician {
  id: number;
  name: string;
  worknotes: string;
  scheduleBlocks: OthersBlock[];
  hasEdits: boolean;
}

interface TypedForOthers {
  technicians: OtherTechnician[];
  known: [number, Pick<OtherTechnician, 'worknotes' | 'scheduleBlocks'>][];
  newBlock?: { id: number; block: OthersBlock };
}

/**
 * The time that others have on one cost centre on one day. Only the server has it, so changes are sent at once and
 * never queued. Time for others that still waits to be sent is listed as well.
 */
@Injectable()
export class TimesForOthers {
  private readonly api = inject(APIService);
  private readonly logService = inject(LogService);
  private readonly messageSender = inject(TimeSheetAPIMessageService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly scheduleRatesService = inject(ScheduleRatesService);
  private readonly schedulesService = inject(SchedulesService);
  private readonly sharedTimes = inject(SharedTimesService);
  private readonly timeSelectionUtils = inject(TimeSelectionUtils);
  private readonly timesForOthersAPI = inject(TimesForOthersAPIService);
  private readonly unsavedInput = inject(UnsavedInputService);
  private readonly userService = inject(UserService);
  private readonly workerNames = inject(WorkerNamesService);

  /**
   * Unset until the server has answered. Nothing may be sent before that, because it would replace all the time that a
   * person has.
   */
  technicians?: OtherTechnician[];
  scheduleRates: ScheduleRate[] = [];
  /** The minutes that can be picked. */
  minuteValues = '';
  /** The one block that is being entered. */
  newBlock?: { technician: OtherTechnician; block: OthersBlock };

  private project!: ProjectTS;
  private schedule!: Schedule;
  /** The notes and the time of each person as they were loaded, by his id. */
  private known = new Map<number, Pick<OtherTechnician, 'worknotes' | 'scheduleBlocks'>>();
  /**
   * What every attempt to submit has said about a person, by his id. The server may have it even if its answer got
   * lost.
   */
  private readonly told = new Map<number, Schedule['server']>();
  /** The entered changes as they are stored for the next start, as text. Empty if nothing is stored. */
  private kept = '';
  private isLeft = false;

  async open(project: ProjectTS, schedule: Schedule): Promise<void> {
    Object.assign(this, { project, schedule });
    await this.timeSelectionUtils.initialiseBaseTime(project);
    this.minuteValues = await this.scheduleBlockTSService.getMinuteValues(project.companyId);
    this.scheduleRates = await this.scheduleRatesService.getScheduleRates(project.companyId);
  }

  /**
   * Loads what was entered before the phone ended the app, or else what the server has. Fails with the server's words.
   */
  async load(): Promise<void> {
    const typed = await this.unsavedInput.find<TypedForOthers>(this.key);
    if (typed) {
      const { technicians, known, newBlock } = typed;
      this.kept = JSON.stringify(typed);
      this.known = new Map(known);
      this.newBlock = newBlock && { ...newBlock, technician: technicians.find(({ id }) => id === newBlock.id)! };
      this.technicians = technicians;
      return;
    }
    // A person who has notes but no time isn't listed. He is added like anybody else.
    const technicians = (await this.read()).filter(({ scheduleBlocks }) => scheduleBlocks.length);
    for (const block of technicians.flatMap(({ scheduleBlocks }) => scheduleBlocks)) {
      const rate = await this.scheduleRatesService.getScheduleRateById(block.labourTypeId!, this.project.companyId);
      block.labourTypeName = rate?.name;
    }
    this.known = new Map(technicians.map(technician => [technician.id, copyOf(technician)]));
    this.technicians = technicians;
  }

  private get key(): string {
    const { project, schedule } = this;
    const kind = project.isQuote ? 'quote' : 'job';
    return `times-for-others ${kind} ${project.tarVEXId} ${schedule.associatedId} ${schedule.date}`;
  }

  /** Keeps what was entered for the next start. The page calls it whenever something may have changed. */
  async keepTyped(): Promise<void> {
    const { technicians, newBlock, isLeft } = this;
    if (!technicians || isLeft) return;
    const known = [...this.known];
    const isEdited =
      newBlock || technicians.some(({ hasEdits }) => hasEdits) || known.some(([id]) => !this.isListed(id));
    const typed: TypedForOthers = {
      technicians,
      known,
      newBlock: newBlock && { id: newBlock.technician.id, block: newBlock.block },
    };
    const text = isEdited ? JSON.stringify(typed) : '';
    if (text === this.kept) return;
    this.kept = text;
    await (text ? this.unsavedInput.keep(this.key, typed) : this.unsavedInput.forget(this.key));
  }

  /** Called when the changes were submitted or are discarded, so that nothing of them is kept for the next start. */
  async forgetTyped(): Promise<void> {
    this.isLeft = true;
    await this.unsavedInput.forget(this.key);
  }

  private isListed(id: number): boolean {
    return this.technicians!.some(technician => technician.id === id);
  }

  /** The time that the server has, and time that was submitted here for others and is still on its way. */
  private async read(): Promise<OtherTechnician[]> {
    const module = await this.userService.getCurrentModuleName();
    // The queue is read before the server is asked: time that arrives in between would otherwise be in neither of the
    // two.
    const waiting = await this.sharedTimes.getWaiting(this.schedule);
    const answer = await this.timesForOthersAPI.read(this.project, this.schedule, module);
    this.logService.log('[TimesForOthers] response GET in loadOtherTechniciansInfo() : ', answer);
    if (!Array.isArray(answer?.TechnicianSchedules)) throw new Error('The answer lists no technicians');
    const technicians = new Map(answer.TechnicianSchedules.map(record => [record['id'], readTechnician(record)]));
    for (const { entity } of waiting) {
      const { duplicateEmployeeID, jobcardBlocks } = entity!.entityObj as Schedule;
      const id = duplicateEmployeeID!;
      const technician = technicians.get(id) ?? readTechnician({ id, name: await this.workerNames.getName(id) });
      technicians.set(id, technician);
      const { scheduleBlocks } = technician;
      const isNews = ({ startTime }: OthersBlock) => !scheduleBlocks.some(block => block.startTime === startTime);
      scheduleBlocks.push(
        ...jobcardBlocks
          .map(readBlock)
          .filter(isNews)
          .map(block => ({ ...block, isWaiting: true })),
      );
    }
    return [...technicians.values()];
  }

  /** Opens a block for a person, who may have time already. */
  addOthers({ id, name }: Pick<OtherTechnician, 'id' | 'name'>): void {
    const technicians = this.technicians!;
    let technician = technicians.find(listed => listed.id === id);
    if (!technician) {
      technician = { id, name, worknotes: '', scheduleBlocks: [], hasEdits: false };
      technicians.push(technician);
    }
    this.addNewBlock(technician);
  }

  addNewBlock(technician: OtherTechnician): void {
    const startTime = this.timeSelectionUtils.roundedNow();
    const labourTypeId = this.scheduleRates[0]?.tarVEXId ?? null;
    // The end stays empty, so that the technician is asked for it once he has chosen the start.
    this.newBlock = { technician, block: { id: crypto.randomUUID(), startTime, endTime: '', labourTypeId } };
  }

  /** Adds the new block when the technician taps "Done". */
  updateNewBlock(): void {
    const { technician, block } = this.newBlock!;
    block.endTime ||= this.timeSelectionUtils.endAfter(block.startTime);
    technician.scheduleBlocks.push(block);
    technician.hasEdits = true;
    this.newBlock = undefined;
  }

  setTimes(
    technician: OtherTechnician,
    block: OthersBlock,
    { startTime, endTime }: Record<'startTime' | 'endTime', string | null>,
  ): void {
    if (!startTime || (startTime === block.startTime && endTime === block.endTime)) return;
    if (!endTime) return void Object.assign(block, { startTime });
    const isMoved = startTime !== block.startTime;
    const end = isMoved ? this.timeSelectionUtils.roundingTime(endTime) : endTime;
    // Rounding can put the end on or before the start. The block then ends one step after its start, unless the office has
    // planned it past midnight.
    const isOvernight = !this.timeSelectionUtils.isTimeValid(block.startTime, block.endTime);
    const isValid = isOvernight || this.timeSelectionUtils.isTimeValid(startTime, end);
    Object.assign(block, { startTime, endTime: isValid ? end : this.timeSelectionUtils.endAfter(startTime) });
    technician.hasEdits = true;
  }

  setRate(technician: OtherTechnician, block: OthersBlock, labourTypeId: number): void {
    block.labourTypeId = labourTypeId;
    technician.hasEdits = true;
  }

  setWorkNotes(technician: OtherTechnician, worknotes: string): void {
    Object.assign(technician, { worknotes, hasEdits: true });
  }

  /** Deletes a block. With his last one, the person leaves the list, unless a new block is being entered for him. */
  deleteTimeBlock(technician: OtherTechnician, block: OthersBlock): void {
    if (block === this.newBlock?.block) this.newBlock = undefined;
    else {
      technician.scheduleBlocks = technician.scheduleBlocks.filter(listed => listed !== block);
      technician.hasEdits = true;
    }
    if (!technician.scheduleBlocks.length && this.newBlock?.technician !== technician)
      this.technicians = this.technicians!.filter(listed => listed !== technician);
  }

  hasEdits(): boolean {
    return !!this.newBlock || this.getBody().length > 0;
  }

  /**
   * The cards to send: all the time of everybody who was changed, and an empty card for everybody who was removed. Time
   * that is new in `current`, the latest answer of the server, is kept.
   */
  getBody(current?: OtherTechnician[]): ServerRecord[] {
    const { technicians = [], project, schedule } = this;
    const { associatedId, date, scheduleType } = schedule;
    const record = (EmployeeID: number, worknotes: string, blocks: OthersBlock[] = []) => {
      const card = this.toCard(blocks);
      const before = this.known.get(EmployeeID);
      const there = current?.find(({ id }) => id === EmployeeID);
      if (current) {
        const told = [...(this.told.get(EmployeeID) ?? []), ...card.server];
        this.told.set(EmployeeID, told);
        card.server = [...this.toCard(before?.scheduleBlocks ?? []).server, ...told];
        this.schedulesService.takeOverFromOthers(card, this.toCard(there?.scheduleBlocks ?? []));
      }
      return {
        AssociateID: associatedId,
        JobCardDate: date,
        JobCardDepID: associatedId,
        ProjectID: project.tarVEXId,
        ScheduleType: scheduleType,
        WorkNotes: there ? mergeNotes(worknotes, [before?.worknotes ?? ''], there.worknotes) : worknotes,
        EmployeeID,
        Blocks: card.jobcardBlocks.map(({ startTime, endTime, labourTypeId }) => ({
          StartTime: startTime,
          EndTime: endTime,
          LabourType: labourTypeId,
        })),
      };
    };
    const removed = [...new Set([...this.known.keys(), ...this.told.keys()])].filter(
      id => !technicians.some(technician => technician.id === id),
    );
    const edited = technicians.filter(({ hasEdits }) => hasEdits);
    return [
      // The notes of a removed person stay, because he may still have a planned visit that needs them.
      ...removed.map(id => record(id, this.known.get(id)?.worknotes ?? '')),
      ...edited.map(({ id, worknotes, scheduleBlocks }) => record(id, worknotes, scheduleBlocks)),
    ];
  }

  private toCard(blocks: OthersBlock[]): Schedule {
    const { date } = this.schedule;
    return fromServer(Schedule, {
      Blocks: blocks.map(({ startTime, endTime, labourTypeId }) => ({
        StartTime: `${date} ${startTime}`,
        EndTime: `${date} ${endTime}`,
        LabourTypeId: labourTypeId,
        IsJobCard: true,
      })),
    });
  }

  /** Sends the changes. True if the server says that it has them. If it refuses, this fails with its words. */
  async submit(): Promise<boolean> {
    const module = await this.userService.getCurrentModuleName();
    const appVersion = await this.userService.getAppVersion();
    const route = `companies/${this.project.companyId}/jobCards/?module=${module}&appVersion=${appVersion}`;
    // Time that was submitted for the same people and still waits goes first. If it came later, it would undo this
    // change.
    const edited = this.getBody().map(({ EmployeeID }) => EmployeeID);
    for (const { id, entity } of await this.sharedTimes.getWaiting(this.schedule))
      if (edited.includes(entity!.entityObj['duplicateEmployeeID'])) await this.messageSender.sendNow(id);
    // What is sent replaces all the time of a person. He may have reported some himself since the list was loaded, so
    // it is loaded again.
    const current = await this.read();
    const body = this.getBody(current);
    const hasTime = (employeeId: number) =>
      current.some(({ id, scheduleBlocks }) => id === employeeId && scheduleBlocks.some(({ isWaiting }) => !isWaiting));
    // An empty card is left out if the person has no recorded time: the server would delete his planned time instead.
    const news = body.filter(({ EmployeeID, Blocks }) => Blocks.length || hasTime(EmployeeID));
    if (news.length && !(await this.api.post(route, { OtherTechsData: news }))) return false;
    const corrected = body.map(({ EmployeeID: employeeId, Blocks }) => {
      // An earlier attempt may have arrived although its answer got lost. `current` then has the new time, and only
      // `known` has the old one.
      const before = [this.known.get(employeeId), current.find(({ id }) => id === employeeId)];
      return {
        employeeId,
        before: before.flatMap(technician => this.toCard(technician?.scheduleBlocks ?? []).jobcardBlocks),
        now: Blocks.map((block: ServerRecord) => fromServer(ScheduleBlock, block)),
      };
    });
    await this.sharedTimes.takeCorrections(this.schedule, corrected);
    return true;
  }

  /** Why the server has refused: a text to translate. */
  getReason(error: unknown): string {
    const [forJob, forQuote] = REFUSALS[String(error)] ?? [UNKNOWN, UNKNOWN];
    return this.project.isQuote ? forQuote : forJob;
  }
}

const readTechnician = ({ id, name = '', workNotes, scheduleBlocks }: ServerRecord): OtherTechnician => ({
  id,
  name,
  worknotes: workNotes ?? '',
  scheduleBlocks: (scheduleBlocks ?? []).map(readBlock),
  hasEdits: false,
});

const readBlock = ({ startTime, endTime, labourTypeId }: ServerRecord): OthersBlock => ({
  id: crypto.randomUUID(),
  startTime: timeIn(startTime),
  endTime: timeIn(endTime),
  labourTypeId,
});

/** The time of day as "HH:mm". The server may send seconds, and queued time has its date. */
const timeIn = (text: string): string => text.match(/\d\d:\d\d/)![0];
