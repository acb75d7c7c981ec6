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

/** By the server's words: what the technician reads about a job, and about a quote. */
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

/** Times of day, "HH:mm". An end of "00:00" is the end of the day. */
export interface OthersBlock {
  id: string;
  startTime: string;
  endTime: string;
  labourTypeId: number | null;
  /** Of a rate that others may have, though it isn't offered here. */
  labourTypeName?: string;
  /** It was submitted here for them, and the server doesn't have it yet. */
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
 * The time that others have on one cost centre on one day. Only the server has it, so nothing of it is stored or queued, but
 * for what was submitted for them with the technician's own. Provided by the page that shows it.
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

  /** Unset until the server has told them: what is sent takes the place of all that a person has. */
  technicians?: OtherTechnician[];
  scheduleRates: ScheduleRate[] = [];
  /** The minutes that can be picked. */
  minuteValues = '';
  /** The one block that is being entered. */
  newBlock?: { technician: OtherTechnician; block: OthersBlock };

  private project!: ProjectTS;
  private schedule!: Schedule;
  /** Those whom the server has told, as it told them. */
  private known = new Map<number, Pick<OtherTechnician, 'worknotes' | 'scheduleBlocks'>>();
  /** What was typed of each at every try: the server may have it, though the answer got lost. */
  private readonly told = new Map<number, Schedule['server']>();
  /** What is stored of it for the next start. */
  private kept = '';
  private isLeft = false;

  async open(project: ProjectTS, schedule: Schedule): Promise<void> {
    Object.assign(this, { project, schedule });
    await this.timeSelectionUtils.initialiseBaseTime(project);
    this.minuteValues = await this.scheduleBlockTSService.getMinuteValues(project.companyId);
    this.scheduleRates = await this.scheduleRatesService.getScheduleRates(project.companyId);
  }

  /** What was entered before the phone ended the app, or else what the server has. Fails with the server's words. */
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
    // Who has only notes yet is added as anybody else.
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

  /** It was submitted, or isn't wanted. */
  async forgetTyped(): Promise<void> {
    this.isLeft = true;
    await this.unsavedInput.forget(this.key);
  }

  private isListed(id: number): boolean {
    return this.technicians!.some(technician => technician.id === id);
  }

  /** What the server has, and what was submitted here for them and is still on its way. */
  private async read(): Promise<OtherTechnician[]> {
    const module = await this.userService.getCurrentModuleName();
    // First: it may arrive meanwhile.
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
    // Without an end, it is asked for once the start is chosen.
    this.newBlock = { technician, block: { id: crypto.randomUUID(), startTime, endTime: '', labourTypeId } };
  }

  /** "Done". */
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
    // Rounded down, it may have met the start.
    const isValid = this.timeSelectionUtils.isTimeValid(startTime, end);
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

  /** A person goes with the last block, unless there is another one being entered. */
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
   * Those who are gone lose their time, those who have changed get what is sent, and all others keep theirs. What `current`
   * has and wasn't known stays. Whoever isn't listed there has no time.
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
      // He may still have a visit there, which needs them.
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

  /** Whether the server says that it has them. Fails with its words where it refuses. */
  async submit(): Promise<boolean> {
    const module = await this.userService.getCurrentModuleName();
    const appVersion = await this.userService.getAppVersion();
    const route = `companies/${this.project.companyId}/jobCards/?module=${module}&appVersion=${appVersion}`;
    // What was submitted for them must not come after this and undo it.
    const edited = this.getBody().map(({ EmployeeID }) => EmployeeID);
    for (const { id, entity } of await this.sharedTimes.getWaiting(this.schedule))
      if (edited.includes(entity!.entityObj['duplicateEmployeeID'])) await this.messageSender.sendNow(id);
    // They may have reported time themselves since it was read, and what is sent takes its place.
    const current = await this.read();
    const body = this.getBody(current);
    const hasTime = (employeeId: number) =>
      current.some(({ id, scheduleBlocks }) => id === employeeId && scheduleBlocks.some(({ isWaiting }) => !isWaiting));
    // Of somebody without recorded time, an empty card would take the planned time.
    const news = body.filter(({ EmployeeID, Blocks }) => Blocks.length || hasTime(EmployeeID));
    if (news.length && !(await this.api.post(route, { OtherTechsData: news }))) return false;
    const corrected = body.map(({ EmployeeID: employeeId, Blocks }) => {
      // An answer that got lost may have been to the same.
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

/** The server may send seconds, and what is queued has its date. */
const timeIn = (text: string): string => text.match(/\d\d:\d\d/)![0];
