import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { Job } from '../../areas/projects/job';
import { ClockOnOffRecord } from '../../areas/time/clock-on-off-record';
import { SCHEDULE_JOB_TYPE, Schedule } from '../../areas/time/schedule';
import { ScheduleBlock } from '../../areas/time/schedule-block';
import { TIME_STAMP, formatDate } from '../basics/dates';
import { EntityType } from '../basics/entity-type';
import { IdempotencyKeysDbService } from '../server/idempotency-keys-db.service';
import { LocalStoreService } from '../store/local-store.service';
import { ApiMessage, SyncState } from './api-message';
import { ApiMessageDbService } from './api-message-db.service';

const schedule = (technicianNotes: string, associatedId = 121) =>
  Object.assign(new Schedule(), { projectId: 12, associatedId, scheduleType: SCHEDULE_JOB_TYPE, technicianNotes });
const notes = (jobNotes: string) => Object.assign(new Job(), { tarVEXId: 12, jobNotes, hasNotesChanged: true });

describe.each([
  ['SQLite', withSqlite],
  ['the key-value storage', withKeyValueStorage],
])('in %s', (_, withStore) => {
  let messages: ApiMessageDbService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: withStore() });
    messages = TestBed.inject(ApiMessageDbService);
  });

  async function queue(type: EntityType, entityObj: object): Promise<ApiMessage> {
    const message = messages.populateObject(type, 'post', { entityObj })!;
    await messages.storeMessages([message]);
    return message;
  }
  const queued = async () =>
    (await messages.get()).map(({ body }) => Object.values(body as object).find(value => /^[a-z]$/.test(value)));

  it('a refusal and a logout don’t wait for each other', async () => {
    const refusal = messages.dropIfReplaced(await queue('stock-material', schedule('a')));
    await Promise.all([refusal, TestBed.inject(LocalStoreService).clear([])]);
    expect(await messages.getCount()).toBe(0);
  });

  it('a time card takes the place of the one that waits, and goes to the end', async () => {
    await queue('schedule', schedule('a'));
    await queue('schedule', schedule('b', 122));
    await queue('schedule', schedule('c'));
    expect(await queued()).toEqual(['b', 'c']);
  });

  it('while something is planned, a waiting card with time is sent before the empty card that follows it', async () => {
    const [worked, planned] = [new ScheduleBlock(), new ScheduleBlock()];
    const card = (technicianNotes: string, jobcardBlocks: ScheduleBlock[]) =>
      Object.assign(schedule(technicianNotes), { jobcardBlocks, scheduleBlocks: [...jobcardBlocks, planned] });
    for (const [text, blocks] of [
      ['a', [worked]],
      ['b', []],
      ['c', []],
    ] as const)
      await queue('schedule', card(text, [...blocks]));
    expect(await queued()).toEqual(['a', 'c']);
    await queue('schedule', card('d', [worked]));
    expect(await queued()).toEqual(['d']);
  });

  it('a message that may have arrived stays before the one that replaces it, and others are replaced', async () => {
    const first = await queue('schedule', schedule('a'));
    await firstValueFrom(TestBed.inject(IdempotencyKeysDbService).addIdempotencyKey$('key', first.id));
    await queue('schedule', schedule('b'));
    await queue('schedule', schedule('c'));
    expect(await queued()).toEqual(['a', 'c']);
    messages.inFlight.add((await messages.get())[1].id);
    await queue('schedule', schedule('d'));
    expect(await queued()).toEqual(['a', 'c', 'd']);
  });

  it('messages that add something to a record never replace each other', async () => {
    for (const text of ['a', 'b']) {
      await queue('stock-material', schedule(text));
      await queue('service-project', notes(text));
    }
    expect(await queued()).toEqual(['a', 'a', 'b', 'b']);
  });

  it('a refused message is dropped if a newer one says all of it', async () => {
    const [materials, time] = [await queue('stock-material', schedule('a')), await queue('schedule', schedule('b'))];
    messages.inFlight.add(time.id);
    await queue('schedule', schedule('c'));
    await queue('stock-material', schedule('d'));
    expect([await messages.dropIfReplaced(materials), await messages.dropIfReplaced(time)]).toEqual([false, true]);
    expect(await queued()).toEqual(['a', 'c', 'd']);
  });

  it('a message that has waited for more than a week is left to the technician', async () => {
    const daysAgo = (days: number) => formatDate(new Date(Date.now() - days * 24 * 60 * 60 * 1000), TIME_STAMP);
    const store = async (backgroundSyncStatusTS: SyncState, days: number) => {
      const message = messages.populateObject('clock-on-off', 'post', { entityObj: new ClockOnOffRecord() })!;
      Object.assign(message, { backgroundSyncStatusTS, timestamp: daysAgo(days), syncAttempts: 2 });
      await messages.store(message, true);
    };
    // `waitingInfo` has to be among them: a message that waits for ever would otherwise never show on "Data errors".
    for (const state of ['pending', 'failed', 'ignore', 'waitingInfo'] as const) await store(state, 7.01);
    await store('ignore', 6.99);
    await messages.clearTimesheetIgnoredMessages();
    await messages.updateIgnoredAndWaitingInfoToPendingStatus();
    expect((await messages.get()).map(one => `${one.backgroundSyncStatusTS} ${one.syncAttempts}`)).toEqual([
      'archive 2',
      'archive 2',
      'archive 2',
      'archive 2',
      'pending 0',
    ]);
    expect(await messages.checkFailedMessages()).toBe(true);
  });
});
