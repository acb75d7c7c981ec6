import { newsOf } from '../../base/basics/changed-by';
import { DATE, formatDate, readDate } from '../../base/basics/dates';
import { roundAmount } from '../../base/basics/money';
import { mergeNotes, withoutPictures } from '../../base/basics/notes';
import { list, listOf, local, model, modelOf, number, text, uuid, value } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { Activity } from '../projects/activity';
import type { CostCenterMaterial } from '../projects/cost-center-material';
import type { ProjectTS } from '../projects/project-ts';
import { BlockTimes, ScheduleBlock } from './schedule-block';

export const SCHEDULE_QUOTE_TYPE = 2;
export const SCHEDULE_JOB_TYPE = 3;
export const SCHEDULE_ACTIVITY = 4;

const NOTES = ['workOrderNotes', 'technicianNotes', 'scheduleNotes'] as const;

/** The recorded time and the notes of a card at one moment. A comparison of versions tells what others have changed. */
interface CardVersion {
  /** The recorded blocks, each as the text of `ScheduleBlock.asText`. */
  times: string[];
  notes: string[];
}

/** Stock taken from one storage device for the work of a schedule. */
export interface MaterialUsedEntry {
  tarVEXId: number;
  usedQty: number;
  /** The quantity that the server already knows. */
  enterpriseQty: number;
  /** Null if the company has no suitable storage device. */
  storageDeviceId: number | null;
}

/** Picks either the scheduled or the recorded blocks, because the server sends both in one list. */
const blocks = (isJobCard: boolean) =>
  listOf(
    ({ Blocks }) => Array.isArray(Blocks) && Blocks.filter(block => !!block.IsJobCard === isJobCard),
    ScheduleBlock,
  );

/** One technician's work on one cost centre, or on one activity, on one day. Also called a card. */
export class Schedule extends model(
  {
    /** The server's id. If the schedule is for an activity, its message sends this id as `ActivityID`. */
    tarVEXId: number('Id', null),
    id: uuid(),
    date: text('Date'),
    activityName: text('ActivityName'),
    projectId: number('ProjectId', null),
    /** The id of the cost centre or activity that the work is for. */
    associatedId: number('AssociatedId', null),
    scheduleType: value<2 | 3 | 4 | null>('ScheduleType', null),
    workOrderNotes: text('WorkOrderNotes', null),
    technicianNotes: text('TechnicianNotes', null),
    scheduleNotes: text('ActivityNotes', null),
    materialUsed: list<MaterialUsedEntry>('MaterialsUsed').as('MaterialUsed', 'MaterialsUsed'),
    scheduleBlocks: blocks(false),
    jobcardBlocks: blocks(true),
    deletedActivity: modelOf('DeletedActivity', Activity, null),
    draft: local(false),
    /** The planned time as the server last listed it. */
    plan: local<BlockTimes[]>(),
    /** Planned time that only this phone still has. The server dropped it when a time card was sent without it. */
    dropped: local<BlockTimes[]>(),
    /**
     * The versions of this card that the server may have: first the one that it last listed or confirmed, then the one
     * of each message since.
     */
    server: local<CardVersion[]>([]),
    /** Whether notes or other changes wait to be sent together with the first recorded time. */
    isWaiting: local(false),
    projectInfo: local<Pick<ProjectTS, 'companyId' | 'customerName'> | null>(),
    moduleName: local<string>(),
    duplicateEmployeeID: local<number>(),
    /** Materials that the technician added and the cost centre doesn't list yet. */
    newItem: local<CostCenterMaterial[]>(),
    clientSignature: local<string | null>(),
    techSignature: local<string | null>(),
    customerSignName: local<string>(),
    technicianName: local<string>(),
    customerSignCapturedTime: local<string>().as('CustomerSignTime'),
    techSignCapturedTime: local<string>().as('TechSignTime'),
  },
  'setId',
  'setMaterialsUsed',
  'setScheduleBlocks',
  'getNewItem',
) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    for (const block of this.getBlocks()) {
      block.scheduleId = this.id;
      block.associatedId = this.associatedId;
    }
    this.updateScheduleBlocksJobcard(this.scheduleBlocks, this.jobcardBlocks);
    this.plan = this.getPlannedBlocks().map(({ startTime, endTime }) => ({ startTime, endTime }));
    this.server = [versionOf(this)];
  }

  setId(id: string): void {
    this.id = id;
    for (const block of this.getBlocks()) block.scheduleId = id;
  }

  /**
   * The key by which a new message replaces one that still waits. The local id won't do: a card gets another one once
   * all its time was deleted, and the waiting deletion could then delete newer time. Time for others is sent block by
   * block, each under its own id.
   */
  getKey(): string {
    return this.duplicateEmployeeID ? this.id : this.getCardKey();
  }

  getCardKey(): string {
    return [this.scheduleType, this.projectId, this.associatedId, this.date].join();
  }

  /**
   * Takes over from the stored schedule what the server doesn't know of this downloaded one, such as visits that only
   * this phone has.
   */
  keepLocal(stored: Schedule): void {
    this.keepIds(stored);
    const planned = this.getPlannedBlocks();
    // Planned time that the technician has discarded, or has replaced by recorded time.
    const isGone = (block: ScheduleBlock) =>
      planned.includes(block) &&
      stored.plan?.some(known => block.isSameTime(known)) &&
      !stored.scheduleBlocks.some(other => block.isSameTime(other));
    // Dropped time no longer counts if the server lists it again, or lists recorded work in its place.
    const isListed = (plan: BlockTimes) =>
      planned.some(block => block.isSameTime(plan)) ||
      this.jobcardBlocks.some(block => !block.isTravel && block.overlaps(plan));
    this.dropped = stored.dropped?.filter(plan => !isListed(plan));
    const dropped = stored.getDroppedBlocks().filter(plan => !isListed(plan));
    this.setScheduleBlocks([...this.scheduleBlocks.filter(block => !isGone(block)), ...dropped], true);
    // The only visit of a card is still the same one if the office has moved its start, but it has a new id.
    const visits = stored.getPlannedBlocks();
    const isOnly = planned.length === 1 && visits.length === 1;
    if (isOnly) planned[0].employeeIds = visits[0].employeeIds;
    if (stored.isWaiting) {
      stored.takeNotes(this);
      const { workOrderNotes, technicianNotes, scheduleNotes } = stored;
      Object.assign(this, { workOrderNotes, technicianNotes, scheduleNotes, isWaiting: true });
      for (const block of planned) {
        const known = isOnly ? visits[0] : stored.scheduleBlocks.find(({ id }) => id === block.id);
        const { labourTypeId, labourTypeName } = known ?? block;
        Object.assign(block, { labourTypeId, labourTypeName });
      }
    }
    this.draft = this.isAhead();
  }

  /** Whether the day is more than a week ago. Nobody goes there any more then, whatever was planned. */
  isLongOver(): boolean {
    return this.date < readDate().subtract(1, 'week').format(DATE);
  }

  /** The visits that the server has dropped, but that the technician may still have to make. */
  getDroppedBlocks(): ScheduleBlock[] {
    if (this.isLongOver()) return [];
    return this.getPlannedBlocks().filter(plan => this.dropped?.some(times => plan.isSameTime(times)));
  }

  /**
   * Whether this schedule differs from the server's in a way that can't be sent yet, such as planned time that was
   * discarded here.
   */
  isAhead(): boolean {
    if (this.isLongOver()) return false;
    const isGone = (known: BlockTimes) =>
      !this.scheduleBlocks.some(block => block.isSameTime(known)) &&
      !this.jobcardBlocks.some(block => block.overlaps(known));
    return this.isWaiting || this.getDroppedBlocks().length > 0 || !!this.plan?.some(isGone);
  }

  /**
   * Takes over the local ids, and what only this phone knows of a block: whether it is travel, and for whom else it is
   * reported.
   */
  keepIds(stored: Schedule): void {
    this.setId(stored.id);
    // A block that is scheduled and recorded has one id in both lists, and keeps it in both.
    const kept = new Map<string, ScheduleBlock>();
    for (const list of ['scheduleBlocks', 'jobcardBlocks'] as const)
      for (const block of this[list]) {
        // A visit and the travel to it may begin at the same time. So a stored block is only matched by its start if no
        // listed block has exactly its times.
        const isFree = (known: ScheduleBlock) => !this[list].some(other => other.isSameTime(known));
        const same =
          stored[list].find(known => known.isSameTime(block)) ??
          stored[list].find(known => known.startTime === block.startTime && isFree(known));
        if (same) kept.set(block.id, same);
      }
    for (const block of this.getBlocks()) {
      const { id, isTravel, employeeIds, submittedFor, submittedAs, submittedOn } = kept.get(block.id) ?? block;
      Object.assign(block, { id, isTravel, employeeIds, submittedFor, submittedAs, submittedOn });
    }
  }

  setMaterialsUsed(entries: ServerRecord[] | null): void {
    this.materialUsed = (entries ?? []).map(({ StockItemID, Quantity, StorageDeviceID }) => ({
      tarVEXId: StockItemID,
      usedQty: Number(Quantity),
      enterpriseQty: Number(Quantity),
      storageDeviceId: StorageDeviceID,
    }));
  }

  setMaterialUsedByDevice(entries?: MaterialUsedEntry[] | null): void {
    this.materialUsed = (entries ?? []).map(({ tarVEXId, usedQty, enterpriseQty, storageDeviceId }) => ({
      tarVEXId,
      usedQty,
      enterpriseQty,
      storageDeviceId,
    }));
  }

  setScheduleBlocks(scheduleBlocks: ScheduleBlock[], isSorted = false): void {
    this.scheduleBlocks = isSorted ? sortedBy(scheduleBlocks, ['startTime']) : scheduleBlocks;
  }

  getNewItem(): CostCenterMaterial[] {
    return this.newItem ?? [];
  }

  /**
   * If a scheduled block was recorded with exactly its times, it gets the id of the recorded one and is marked as
   * recorded. Blocks of an activity are not marked.
   */
  updateScheduleBlocksJobcard(scheduleBlocks: ScheduleBlock[], jobcardBlocks: ScheduleBlock[]): void {
    const isJobCard = this.scheduleType !== SCHEDULE_ACTIVITY;
    for (const block of scheduleBlocks) {
      const recorded = jobcardBlocks.find(
        ({ startTime, endTime }) => startTime === block.startTime && endTime === block.endTime,
      );
      if (recorded) Object.assign(block, { id: recorded.id, isJobCard });
    }
  }

  /**
   * Puts the recorded blocks themselves into the list of scheduled ones, so that a change to a block shows in both
   * lists.
   */
  joinBlocks(): void {
    const planned = this.getPlannedBlocks();
    for (const block of this.jobcardBlocks) block.isJobCard = true;
    this.jobcardBlocks = sortedBy(this.jobcardBlocks, ['startTime']);
    this.setScheduleBlocks([...this.jobcardBlocks, ...planned], true);
  }

  /**
   * The blocks that are scheduled but not recorded. `isJobCard` alone would not tell, because recorded blocks of an
   * activity may lack it.
   */
  getPlannedBlocks(): ScheduleBlock[] {
    return this.scheduleBlocks.filter(block => !this.jobcardBlocks.some(recorded => block.isSameTime(recorded)));
  }

  findPlan(blockId?: string | null): ScheduleBlock | undefined {
    return this.getPlannedBlocks().find(({ id }) => id === blockId);
  }

  /** The planned block nearest to the present time of day, whichever day the schedule is for. */
  getNearestPlan(): ScheduleBlock | undefined {
    const now = readDate(`${this.date} ${formatDate(null, 'HH:mm')}`);
    const distanceTo = (plan: ScheduleBlock) =>
      Math.max(readDate(plan.startTime).diff(now), now.diff(readDate(plan.getEnd() ?? plan.startTime)), 0);
    return this.getPlannedBlocks().sort((a, b) => distanceTo(a) - distanceTo(b))[0];
  }

  /**
   * Whether a copy has all time and materials that were recorded here, and no time that was discarded here. Time that
   * others have changed is ignored.
   */
  isCoveredBy(copy: Schedule): boolean {
    const [here, there, news] = [timesOf(this), timesOf(copy), this.getNews(copy)];
    return (
      [...here, ...there].every(time => news.includes(time) || (here.includes(time) && there.includes(time))) &&
      this.materialUsed.every(use => use.usedQty === use.enterpriseQty || use.usedQty === copy.getUsedQty(use))
    );
  }

  /** Counts the materials of a sent schedule as known to the server, so that they are not reported again. */
  countAsReported(sent: Schedule): void {
    for (const use of this.materialUsed) use.enterpriseQty = Math.max(use.enterpriseQty, sent.getUsedQty(use));
  }

  /** Takes back the materials of a message that never reaches the server, so that they can be entered again. */
  withdraw(discarded: Schedule): void {
    const lost = (use: MaterialUsedEntry) => {
      const same = discarded.materialUsed.find(other => isSameItem(other, use));
      return same ? same.usedQty - same.enterpriseQty : 0;
    };
    this.materialUsed = this.materialUsed
      .map(use => ({
        ...use,
        usedQty: Math.max(0, roundAmount(use.usedQty - lost(use), 6)),
        enterpriseQty: Math.max(0, roundAmount(use.enterpriseQty - lost(use), 6)),
      }))
      .filter(({ usedQty }) => usedQty);
  }

  private getUsedQty(use: MaterialUsedEntry): number {
    return this.materialUsed.find(other => isSameItem(other, use))?.usedQty ?? 0;
  }

  /** Called when this schedule is queued: from now on, the server may have it as it is here. */
  countAsTold(): void {
    this.learn([versionOf(this)]);
  }

  learn(versions: CardVersion[]): void {
    const isAgain = (known: CardVersion) => versions.some(version => isSame(known, version));
    this.server = [...this.server.filter((known, at) => !at || !isAgain(known)), ...versions];
  }

  /** Forgets the versions before the one that the server has confirmed. */
  confirm(version: CardVersion): void {
    const at = this.server.findLastIndex(known => isSame(known, version));
    if (at > 0) this.server = this.server.slice(at);
  }

  /** The recorded time that others have added or discarded. */
  getNews(current: Schedule): string[] {
    const versions = this.server.map(({ times }) => times);
    return newsOf(timesOf(this), versions, timesOf(current));
  }

  /** Merges the notes of `current` into the notes here, so that nothing is lost that others have written. */
  takeNotes(current: Schedule): void {
    for (const [at, name] of NOTES.entries()) {
      const own = this[name] ?? '';
      const versions = this.server.map(({ notes }) => notes[at]);
      const merged = mergeNotes(own, versions, current[name] ?? '');
      if (merged !== own) this[name] = merged;
    }
  }

  /** The recorded blocks that the server has not listed and that no message has reported. */
  getUntold(): ScheduleBlock[] {
    return this.jobcardBlocks.filter(block => !this.server.some(({ times }) => times.includes(block.asText())));
  }

  /** Whether the server has not listed these notes, and no message has reported them. */
  hasUntoldNotes(): boolean {
    const { notes } = versionOf(this);
    return !this.server.some(known => known.notes.join() === notes.join());
  }

  getScheduleBlockHours(): { scheduleHours: number; jobHours: number } {
    return { scheduleHours: hoursOf(this.scheduleBlocks), jobHours: hoursOf(this.jobcardBlocks) };
  }

  private getBlocks(): ScheduleBlock[] {
    return [...this.scheduleBlocks, ...this.jobcardBlocks];
  }
}

const isSameItem = (a: MaterialUsedEntry, b: MaterialUsedEntry) =>
  a.tarVEXId === b.tarVEXId && a.storageDeviceId === b.storageDeviceId;

const hoursOf = (blocks: ScheduleBlock[]) => blocks.reduce((sum, { hours }) => sum + (hours ?? 0), 0);

const timesOf = ({ jobcardBlocks }: Schedule) => jobcardBlocks.map(block => block.asText());

export const versionOf = (schedule: Schedule): CardVersion => ({
  times: timesOf(schedule).sort(),
  notes: NOTES.map(name => withoutPictures(schedule[name] ?? '')),
});

const isSame = (a: CardVersion, b: CardVersion) => JSON.stringify(a) === JSON.stringify(b);
