import { Injectable, inject } from '@angular/core';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Changes, Column, QueryOptions, Row } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { UnsentWorkService } from '../projects/unsent-work.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from './schedule';

/** The schedules on this device: what is planned, and what was submitted, be it sent or not. */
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

  /** Those of an activity may have one id on all its days. */
  override readonly SERVER_KEYS = ['tarVEXId', 'scheduleType', 'date'];
  protected override readonly TAKEN_OVER = ['record'];

  createObject(record: ServerRecord): Schedule {
    return new Schedule(record);
  }

  override getIsDraft(): boolean {
    return true;
  }

  override async updateAPIData(...download: Parameters<TableService<Schedule>['updateAPIData']>): Promise<unknown> {
    const listed = download[0].filter(Boolean).map(record => fromServer(Schedule, record));
    await this.inTurn(() => this.recogniseUnsent(listed));
    await this.inTurn(() => this.followMoves(listed));
    return super.updateAPIData(...download);
  }

  /** The answer that would have told a draft's id, or ended it, may be lost or have come before a page stored the draft. */
  private async recogniseUnsent(listed: Schedule[], isListedWhole = (_: Schedule) => false): Promise<void> {
    const messages = await this.unsentWork.getScheduleMessages();
    const waiting = messages.map(({ entityId }) => entityId);
    const known = new Map(listed.map(schedule => [schedule.getKey(), schedule]));
    // Schedules without any time left are no longer stored here, and the list must not bring them back.
    const emptied = messages.filter(({ entity }) => !(entity!.entityObj as Schedule).scheduleBlocks.length);
    this.outdateLists(emptied.flatMap(({ entityId }) => known.get(entityId) ?? []));
    for (const record of await this.getRecordsBySqlQuery({ filters: { draft: true } })) {
      const draft = this.createObject(record);
      const server = known.get(draft.getKey());
      const isQueued = waiting.includes(draft.getKey());
      // The office has taken back what the technician had not begun to report.
      const isRemoved = draft.isAhead() && !draft.getDroppedBlocks().length && isListedWhole(draft);
      // The server may never list it again.
      const isOver = draft.isLongOver();
      const isEnded = !server && !!draft.tarVEXId && !isQueued && (isRemoved || isOver);
      if (!server && !isEnded) continue;
      const isKnown = isEnded || (!isQueued && draft.isCoveredBy(server!));
      const changes = await this.changesOfSame(draft, stored =>
        Object.assign(stored, { tarVEXId: server?.tarVEXId ?? stored.tarVEXId, draft: !isKnown }),
      );
      // Not by `applyChanges`: the download would then count as older than this schedule, and it may know more of it.
      if (changes) await this.dbService.write(changes);
    }
  }

  /** The office has planned some work for another day. */
  private async followMoves(listed: Schedule[]): Promise<void> {
    const work = listed.filter(({ scheduleType }) => scheduleType !== SCHEDULE_ACTIVITY);
    const days = new Map(work.map(({ tarVEXId, scheduleType, date }) => [`${tarVEXId} ${scheduleType}`, date]));
    const dayOf = ({ tarVEXId, scheduleType }: Row) => days.get(`${tarVEXId} ${scheduleType}`);
    const findIn = { tarVEXId: work.map(({ tarVEXId }) => tarVEXId) };
    const known = await this.dbService.select({ findIn }, ['id', 'tarVEXId', 'scheduleType', 'date', 'draft']);
    const moved = known.filter(row => !row['draft'] && dayOf(row) && dayOf(row) !== row['date']);
    if (!moved.length) return;
    const records = await this.getRecordsBySqlQuery({ findIn: { id: moved.map(({ id }) => id as string) } });
    const schedules = records.map(record => this.createObject(record));
    for (const schedule of schedules) schedule.date = dayOf(schedule as unknown as Row)!;
    await this.dbService.write({ rewrites: [{ rows: this.toRows(schedules), keys: ['id'] }] });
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

  /** Both dates included. */
  getScheduleByDates(first: string, last: string): Promise<Schedule[]> {
    return this.get(ofDays(first, last));
  }

  /** Takes over all that the server has for some days, both included, be it nothing. */
  async replaceDays(listed: Schedule[], first: string, last: string, askedAt: number): Promise<void> {
    await this.inTurn(() => this.recogniseUnsent(listed, ({ date }) => date >= first && date <= last));
    await this.inTurn(() => this.followMoves(listed));
    await this.replacePart(listed, ofDays(first, last), askedAt);
  }

  /** Stores each as it is now. A schedule without any time left is removed, unless something on it waits for time. */
  updateMultiple(schedules: Schedule[]): Promise<void> {
    return this.inTurn(async () => {
      const stored = await this.getRecordsBySqlQuery({ findIn: { id: schedules.map(({ id }) => id) } });
      const known = new Map(stored.map(record => [record['id'] as string, record]));
      const changed: Schedule[] = [];
      const added: Schedule[] = [];
      const emptied: Schedule[] = [];
      for (const schedule of schedules) {
        // The page may have opened it before the server gave it an id, and dropped what was planned.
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

  /** Keeps the notes alone. Those that wait go out with the card's first time. */
  keepNotes(card: Schedule, isWaiting: boolean): Promise<void> {
    return this.inTurn(async () => {
      const { workOrderNotes, scheduleNotes, server } = card;
      const notes = { workOrderNotes, scheduleNotes, server, isWaiting, draft: true };
      const changes = await this.changesOfSame(card, stored => Object.assign(stored, notes));
      const added = Object.assign(copyOf(card), notes, { scheduleBlocks: [], jobcardBlocks: [] });
      await this.applyChanges(changes ?? { inserts: this.toRows([added]) });
    });
  }

  /** In the place of what is stored of the same card, which may have come meanwhile. */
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

  /** Changes what is stored of a schedule that was sent. Where `change` gives false, it goes. */
  async changeSame(sent: Schedule, change: (stored: Schedule) => unknown): Promise<void> {
    // What was recorded for others isn't stored here.
    if (sent.duplicateEmployeeID) return;
    await this.inTurn(async () => {
      const changes = await this.changesOfSame(sent, change);
      if (changes) await this.applyChanges(changes);
      // Without any time left it is stored no more, but a list may still have it.
      else this.outdateLists([sent]);
    });
  }

  /**
   * The stored schedule of the same card may have another local id. Where a download has brought one while the technician
   * made it anew, his stays.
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
