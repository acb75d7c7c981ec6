import { Injectable, inject } from '@angular/core';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Changes, Column, QueryOptions, Row } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { UnsentWorkService } from '../projects/unsent-work.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from './schedule';

/** The schedules on this device: planned time, and submitted time, whether it has been sent or not. */
@Injectable({ providedIn: 'root' })
export class SchedulesDbService extends TableService<Schedule> {
  private readonly unsentWork = inject(UnsentWorkService);

  readonly DB_KEY = 'Schedules-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'date', type: 'text', isIndex: true },
    { colName: 'projectId', type: 'int', isIndex: true },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'associatedId', type: 'int', isIndex: true },
    { colName: 'scheduleType', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  /** An activity may have the same server id on all its days, so the date is part of the key. */
  override readonly SERVER_KEYS = ['tarVEXId', 'scheduleType', 'date'];
  protected override readonly TAKEN_OVER = ['record'];

  createObject(record: ServerRecord): Schedule {
    return new Schedule(record);
  }

  override getIsDraft(): boolean {
    return true;
  }

  override async updateAPIData(...download: Parameters<TableService<Schedule>['updateAPIData']>): Promise<unknown> {
    const [records, , , askedAt] = download;
    const listed = records.filter(Boolean).map(record => fromServer(Schedule, record));
    await this.inTurn(() => this.recogniseUnsent(listed, askedAt));
    await this.inTurn(() => this.followMoves(listed));
    return super.updateAPIData(...download);
  }

  /**
   * Recognises drafts that the server has by now. The answer to their message may have been lost, or have come before a
   * page stored the draft.
   */
  private async recogniseUnsent(
    listed: Schedule[],
    askedAt = performance.now(),
    isListedWhole = (_: Schedule) => false,
  ): Promise<void> {
    const messages = await this.unsentWork.getScheduleMessages();
    const waiting = messages.map(({ entityId }) => entityId);
    const known = new Map(listed.map(schedule => [schedule.getKey(), schedule]));
    // A schedule without any time left is no longer stored here. Until the server knows that, its list must not bring
    // the schedule back.
    const emptied = messages.filter(({ entity }) => !(entity!.entityObj as Schedule).scheduleBlocks.length);
    this.outdateLists(emptied.flatMap(({ entityId }) => known.get(entityId) ?? []));
    const newer = this.getWrittenSince(askedAt);
    for (const record of await this.getRecordsBySqlQuery({ filters: { draft: true } })) {
      const draft = this.createObject(record);
      const server = known.get(draft.getKey());
      const isQueued = waiting.includes(draft.getKey());
      // The office has removed the schedule before the technician reported any time on it.
      const isRemoved = draft.isAhead() && !draft.getDroppedBlocks().length && isListedWhole(draft);
      // A week after its day, the server may never list the schedule again.
      const isOver = draft.isLongOver();
      const isEnded = !server && !!draft.tarVEXId && !isQueued && (isRemoved || isOver);
      if (!server && !isEnded) continue;
      // The download won't touch this schedule, so it has to stay a draft: a logout would delete its waiting notes.
      const isNewer = draft.isAhead() && newer.includes(draft.tarVEXId);
      const isKnown = isEnded || (!isQueued && !isNewer && draft.isCoveredBy(server!));
      // The visit may be gone while its work is still being recorded. The notes on that work then wait for its time.
      const isNoted = isEnded && !isOver && draft.hasUntoldNotes();
      const changes = await this.changesOfSame(draft, stored =>
        Object.assign(stored, {
          tarVEXId: server?.tarVEXId ?? stored.tarVEXId,
          draft: !isKnown || isNoted,
          ...(isNoted && { scheduleBlocks: [], jobcardBlocks: [], plan: [] }),
        }),
      );
      // `applyChanges` would make this schedule count as newer than the download, which may know more about it.
      if (changes) await this.dbService.write(changes);
    }
  }

  /**
   * Deletes schedules that the office has moved to another day. The download stores them there with new local ids,
   * because work that still runs on the old day has the old ones.
   */
  private async followMoves(listed: Schedule[]): Promise<void> {
    const work = listed.filter(({ scheduleType }) => scheduleType !== SCHEDULE_ACTIVITY);
    const days = new Map(work.map(({ tarVEXId, scheduleType, date }) => [`${tarVEXId} ${scheduleType}`, date]));
    const dayOf = ({ tarVEXId, scheduleType }: Row) => days.get(`${tarVEXId} ${scheduleType}`);
    const findIn = { tarVEXId: work.map(({ tarVEXId }) => tarVEXId) };
    const known = await this.dbService.select({ findIn }, ['id', 'tarVEXId', 'scheduleType', 'date', 'draft']);
    const moved = known.filter(row => !row['draft'] && dayOf(row) && dayOf(row) !== row['date']);
    if (moved.length) await this.dbService.write({ removals: moved.map(({ id }) => id as string) });
  }

  protected override takeOver(downloaded: Schedule, { record }: Row): void {
    downloaded.keepLocal(new Schedule(JSON.parse(record as string)));
  }

  getByProjectId(projectId: number, isQuote: boolean): Promise<Schedule[]> {
    return this.get({ filters: { projectId, scheduleType: isQuote ? SCHEDULE_QUOTE_TYPE : SCHEDULE_JOB_TYPE } });
  }

  getSchedulesByDate(date: string): Promise<Schedule[]> {
    return this.get({ filters: { date } });
  }

  getSchedulesByDateAndProjectIdAndCCId(
    date: string,
    projectId: number,
    associatedId: number,
  ): Promise<Schedule | undefined> {
    return this.get({ filters: { date, projectId, associatedId }, returnFirst: true });
  }

  /** The schedules from the first to the last date, both included. */
  getScheduleByDates(first: string, last: string): Promise<Schedule[]> {
    return this.get(ofDays(first, last));
  }

  /**
   * Takes over what the server lists for the days from `first` to `last`. Stored schedules of these days that it
   * doesn't list are deleted, except for drafts.
   */
  async replaceDays(listed: Schedule[], first: string, last: string, askedAt: number): Promise<void> {
    await this.inTurn(() => this.recogniseUnsent(listed, askedAt, ({ date }) => date >= first && date <= last));
    await this.inTurn(() => this.followMoves(listed));
    await this.replacePart(listed, ofDays(first, last), askedAt);
  }

  /**
   * Stores schedules as they are now. One without any time left is removed, unless it has other changes that wait for
   * time (`isWaiting`).
   */
  updateMultiple(schedules: Schedule[]): Promise<void> {
    return this.inTurn(async () => {
      const stored = await this.getRecordsBySqlQuery({ findIn: { id: schedules.map(({ id }) => id) } });
      const known = new Map(stored.map(record => [record['id'] as string, record]));
      const changed: Schedule[] = [];
      const added: Schedule[] = [];
      const emptied: Schedule[] = [];
      for (const schedule of schedules) {
        // The stored values count, because the page may have opened the schedule before the server gave it an id or
        // dropped its planned time.
        const { tarVEXId = null, dropped = schedule.dropped } = known.get(schedule.id) ?? {};
        schedule.tarVEXId ||= tarVEXId;
        schedule.dropped = dropped;
        if (!schedule.scheduleBlocks.length && !schedule.isWaiting) emptied.push(schedule);
        else (known.has(schedule.id) ? changed : added).push(schedule);
      }
      await this.applyChanges({
        removals: emptied.map(({ id }) => id),
        rewrites: [{ rows: this.toRows(changed), keys: ['id'] }],
        inserts: this.toRows(added),
      });
      this.outdateLists(emptied);
      for (const schedule of emptied) schedule.tarVEXId = null;
    });
  }

  /**
   * Stores the notes of a card and none of its other changes. With `isWaiting`, they go out with the card's first time.
   */
  keepNotes(card: Schedule, isWaiting: boolean): Promise<void> {
    return this.inTurn(async () => {
      const { workOrderNotes, scheduleNotes, server } = card;
      const notes = { workOrderNotes, scheduleNotes, server, isWaiting, draft: true };
      const changes = await this.changesOfSame(card, stored => Object.assign(stored, notes));
      const added = Object.assign(copyOf(card), notes, { scheduleBlocks: [], jobcardBlocks: [], plan: [] });
      await this.applyChanges(changes ?? { inserts: this.toRows([added]) });
    });
  }

  /**
   * Stores a card in place of the stored one, which may have come with a download meanwhile. With `blocksOnly`, only
   * the scheduled time is changed.
   */
  storeCard(schedule: Schedule, blocksOnly: boolean): Promise<void> {
    return this.inTurn(async () => {
      const changes = await this.changesOfSame(schedule, stored => {
        schedule.setId(stored.id);
        schedule.tarVEXId ||= stored.tarVEXId;
        schedule.dropped = stored.dropped;
        Object.assign(stored, blocksOnly ? { scheduleBlocks: schedule.scheduleBlocks } : schedule);
      });
      const added = blocksOnly ? removeMaterialChanges(schedule) : schedule;
      await this.applyChanges(changes ?? { inserts: this.toRows([added]) });
    });
  }

  /** Changes the stored copy of a schedule that was sent. If `change` gives false, that copy is deleted. */
  async changeSame(sent: Schedule, change: (stored: Schedule) => unknown): Promise<void> {
    // Time that was submitted for others isn't stored here.
    if (sent.duplicateEmployeeID) return;
    await this.inTurn(async () => {
      const changes = await this.changesOfSame(sent, change);
      if (changes) await this.applyChanges(changes);
      // A schedule without any time left isn't stored, but a list on its way may still have it and must not bring it
      // back.
      else this.outdateLists([sent]);
    });
  }

  /**
   * Applies `change` to the stored schedule of the same card, and gives what the caller has to write. If a download has
   * stored a second schedule beside the technician's draft, only the draft is kept.
   */
  private async changesOfSame(
    { date, projectId, associatedId, scheduleType }: Schedule,
    change: (stored: Schedule) => unknown,
  ): Promise<Changes | undefined> {
    const filters = { date, projectId, associatedId, scheduleType };
    const found = (await this.getRecordsBySqlQuery({ filters })).map(record => this.createObject(record));
    const stored = found.findLast(({ draft }) => draft) ?? found.at(-1);
    if (!stored) return undefined;
    const isKept = (await change(stored)) !== false;
    return {
      removals: found.flatMap(({ id }) => (isKept && id === stored.id ? [] : id)),
      rewrites: isKept ? [{ rows: this.toRows([stored]), keys: ['id'] }] : [],
    };
  }

  deleteTimeblock(schedule: Schedule, blockId: string): Schedule {
    const others = (blocks: Schedule['scheduleBlocks']) => blocks.filter(({ id }) => id !== blockId);
    schedule.setScheduleBlocks(others(schedule.scheduleBlocks), true);
    schedule.jobcardBlocks = others(schedule.jobcardBlocks);
    return schedule;
  }
}

const ofDays = (first: string, last: string): QueryOptions<Schedule> => ({
  whereClauseCond: [
    {
      where: 'date BETWEEN ? AND ?',
      value: [first, last],
      test: ({ date }) => date >= first && date <= last,
    },
  ],
});

function removeMaterialChanges(schedule: Schedule): Schedule {
  return Object.assign(copyOf(schedule), { materialUsed: [], technicianNotes: null, workOrderNotes: null });
}
