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

/** What others change on a card, too. */
interface CardVersion {
  /** The recorded time. */
  times: string[];
  notes: string[];
}

/** Stock taken from one storage device for the work of a schedule. */
export interface MaterialUsedEntry {
  tarVEXId: number;
  usedQty: number;
  /** What the server knows of it. */
  enterpriseQty: number;
  /** Null where no storage device suits the company. */
  storageDeviceId: number | null;
}

/** The server sends scheduled and recorded blocks in one list. */
const blocks = (isJobCard: boolean) =>
  listOf(
    ({ Blocks }) => Array.isArray(Blocks) && Blocks.filter(block => !!block.IsJobCard === isJobCard),
    ScheduleBlock,
  );

/** One technician's work on one cost centre, or on one activity, on one day. */
export class Schedule extends model(
  {
    /** The write of an activity's schedule sends it as the activity's id. */
    tarVEXId: number('Id', null),
    id: uuid(),
    date: text('Date'),
    activityName: text('ActivityName'),
    projectId: number('ProjectId', null),
    /** The cost centre, or the activity. */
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
    /** Planned time that only this phone has: the server dropped it when a time card left it out. */
    dropped: local<BlockTimes[]>(),
    /** As the server may have it: as it was last listed or confirmed, then as each message since has said it. */
    server: local<CardVersion[]>([]),
    /** Something besides its time has changed, and goes out with its first time. */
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
   * What its messages are known by. The local id changes when all its time is deleted and other time recorded, and a
   * deletion that went out after that would delete it. Time recorded for others is sent block by block.
   */
  getKey(): string {
    return this.duplicateEmployeeID ? this.id : this.getCardKey();
  }

  getCardKey(): string {
    return [this.scheduleType, this.projectId, this.associatedId, this.date].join();
  }

  /** Takes over what the server doesn't know of the same schedule: its local ids, and what goes out with its first time. */
  keepLocal(stored: Schedule): void {
    this.keepIds(stored);
    const planned = this.getPlannedBlocks();
    // The technician discarded these, or recorded other time in their place.
    const isGone = (block: ScheduleBlock) =>
      planned.includes(block) &&
      stored.plan?.some(known => block.isSameTime(known)) &&
      !stored.scheduleBlocks.some(other => block.isSameTime(other));
    // The office may have planned it anew, or recorded what was done then.
    const isListed = (plan: BlockTimes) =>
      planned.some(block => block.isSameTime(plan)) ||
      this.jobcardBlocks.some(block => !block.isTravel && block.overlaps(plan));
    this.dropped = stored.dropped?.filter(plan => !isListed(plan));
    const dropped = stored.getDroppedBlocks().filter(plan => !isListed(plan));
    this.setScheduleBlocks([...this.scheduleBlocks.filter(block => !isGone(block)), ...dropped], true);
    if (stored.isWaiting) {
      stored.takeNotes(this);
      const { workOrderNotes, technicianNotes, scheduleNotes } = stored;
      Object.assign(this, { workOrderNotes, technicianNotes, scheduleNotes, isWaiting: true });
      for (const block of planned) {
        const { labourTypeId, labourTypeName } = stored.scheduleBlocks.find(({ id }) => id === block.id) ?? block;
        Object.assign(block, { labourTypeId, labourTypeName });
      }
    }
    this.draft = this.isAhead();
  }

  /** A week after its day nobody goes there any more, whatever was planned. */
  isLongOver(): boolean {
    return this.date < readDate().subtract(1, 'week').format(DATE);
  }

  /** What is still planned of it. */
  getDroppedBlocks(): ScheduleBlock[] {
    if (this.isLongOver()) return [];
    return this.getPlannedBlocks().filter(plan => this.dropped?.some(times => plan.isSameTime(times)));
  }

  /**
   * Whether it differs from the server in a way that the server can't be told yet: changes that wait for time, planned
   * time that only this phone has, or planned time that was discarded here while the server goes on listing it.
   */
  isAhead(): boolean {
    if (this.isLongOver()) return false;
    const isGone = (known: BlockTimes) =>
      !this.scheduleBlocks.some(block => block.isSameTime(known)) &&
      !this.jobcardBlocks.some(block => block.overlaps(known));
    return this.isWaiting || this.getDroppedBlocks().length > 0 || !!this.plan?.some(isGone);
  }

  /**
   * Takes over the local ids of the schedule and its blocks, and what only this phone knows of a block: whether it is
   * travel, and for whom else it is reported.
   */
  keepIds(stored: Schedule): void {
    this.setId(stored.id);
    // A block that is scheduled and recorded has one id in both lists, and keeps it in both.
    const kept = new Map<string, ScheduleBlock>();
    for (const list of ['scheduleBlocks', 'jobcardBlocks'] as const)
      for (const block of this[list]) {
        // A visit may begin with the travel to it.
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

  /** Takes the server's entries. */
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

  /** Scheduled time that was recorded as scheduled is the recorded block. That of an activity isn't marked. */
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
   * Has both lists hold the same blocks for what was recorded, so that a change is one of both. What is only planned stays
   * among the scheduled ones.
   */
  joinBlocks(): void {
    const planned = this.getPlannedBlocks();
    for (const block of this.jobcardBlocks) block.isJobCard = true;
    this.jobcardBlocks = sortedBy(this.jobcardBlocks, ['startTime']);
    this.setScheduleBlocks([...this.jobcardBlocks, ...planned], true);
  }

  /** What is only scheduled so far. That of an activity isn't marked when it was recorded. */
  getPlannedBlocks(): ScheduleBlock[] {
    return this.scheduleBlocks.filter(block => !this.jobcardBlocks.some(recorded => block.isSameTime(recorded)));
  }

  findPlan(blockId?: string | null): ScheduleBlock | undefined {
    return this.getPlannedBlocks().find(({ id }) => id === blockId);
  }

  /** The planned time that is next to the present one, on the clock of its day. */
  getNearestPlan(): ScheduleBlock | undefined {
    const now = readDate(`${this.date} ${formatDate(null, 'HH:mm')}`);
    const distanceTo = (plan: ScheduleBlock) =>
      Math.max(readDate(plan.startTime).diff(now), now.diff(readDate(plan.getEnd() ?? plan.startTime)), 0);
    return this.getPlannedBlocks().sort((a, b) => distanceTo(a) - distanceTo(b))[0];
  }

  /**
   * Whether a copy has all the time and materials that were recorded on this one, and none that was discarded here. What others
   * have changed of the time is no matter.
   */
  isCoveredBy(copy: Schedule): boolean {
    const [here, there, news] = [timesOf(this), timesOf(copy), this.getNews(copy)];
    return (
      [...here, ...there].every(time => news.includes(time) || (here.includes(time) && there.includes(time))) &&
      this.materialUsed.every(use => use.usedQty === use.enterpriseQty || use.usedQty === copy.getUsedQty(use))
    );
  }

  /** The materials that a message has reported need no other message. */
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

  /** Of the same item from the same device. */
  private getUsedQty(use: MaterialUsedEntry): number {
    return this.materialUsed.find(other => isSameItem(other, use))?.usedQty ?? 0;
  }

  /** It is on its way to the server as it is here. */
  countAsTold(): void {
    this.learn([versionOf(this)]);
  }

  learn(versions: CardVersion[]): void {
    const isAgain = (known: CardVersion) => versions.some(version => isSame(known, version));
    this.server = [...this.server.filter((known, at) => !at || !isAgain(known)), ...versions];
  }

  /** The server has this version, and so none of the earlier ones any more. */
  confirm(version: CardVersion): void {
    const at = this.server.findLastIndex(known => isSame(known, version));
    if (at > 0) this.server = this.server.slice(at);
  }

  /** The recorded time that others have added or discarded. */
  getNews(current: Schedule): string[] {
    const versions = this.server.map(({ times }) => times);
    return newsOf(timesOf(this), versions, timesOf(current));
  }

  /** Takes over what others have written into its notes. */
  takeNotes(current: Schedule): void {
    for (const [at, name] of NOTES.entries()) {
      const own = this[name] ?? '';
      const versions = this.server.map(({ notes }) => notes[at]);
      const merged = mergeNotes(own, versions, current[name] ?? '');
      if (merged !== own) this[name] = merged;
    }
  }

  /** Recorded time that is here alone. */
  getUntold(): ScheduleBlock[] {
    return this.jobcardBlocks.filter(block => !this.server.some(({ times }) => times.includes(block.asText())));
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
