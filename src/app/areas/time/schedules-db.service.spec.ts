import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { formatDate } from '../../base/basics/dates';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { fromServer } from '../../base/store/from-server';
import { Schedule } from './schedule';
import { SchedulePostMessage } from './schedule-message';
import { SchedulesDbService } from './schedules-db.service';

const record = (Id: number | null, more = {}, hours = ['08', '10']) => ({
  Id,
  Date: '2026-03-05',
  ProjectId: 4,
  AssociatedId: 41,
  ScheduleType: 3,
  Blocks: hours.map(hour => ({ StartTime: `2026-03-05 ${hour}:00`, EndTime: `2026-03-05 ${hour}:30` })),
  ...more,
});

describe.each([
  ['on a phone', withSqlite],
  ['in a browser', withKeyValueStorage],
])('SchedulesDbService %s', (_, store) => {
  let schedules: SchedulesDbService;
  const save = async (...records: object[]) => {
    const objects = records.map(one => fromServer(Schedule, one));
    await schedules.updateMultiple(objects);
    return objects;
  };
  const download = (...records: object[]) => schedules.updateAPIData(records, false, Schedule, performance.now());
  const queue = (schedule: Schedule) =>
    TestBed.inject(ApiMessageDbService).storeMessages([new SchedulePostMessage(null, { entityObj: schedule })]);
  const idsOf = (schedule?: Schedule) => [schedule?.id, ...schedule!.scheduleBlocks.map(({ id }) => id)];

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: store() });
    schedules = TestBed.inject(SchedulesDbService);
  });

  it('finds the schedules of a job, and of some days', async () => {
    await save(record(1), record(2, { ScheduleType: 2 }), record(3, { Date: '2026-03-08', AssociatedId: 42 }));
    const found = async (query: Promise<Schedule[]>) => (await query).map(({ tarVEXId }) => tarVEXId);
    expect(await found(schedules.getByProjectId(4, false))).toEqual([1, 3]);
    expect(await found(schedules.getByProjectId(4, true))).toEqual([2]);
    expect(await found(schedules.getScheduleByDates('2026-03-06', '2026-03-08'))).toEqual([3]);
    expect(await schedules.getSchedulesByDateAndProjectIdAndCCId('2026-03-08', 4, 42)).toMatchObject({ tarVEXId: 3 });
  });

  it('keeps the local ids of schedules and blocks, which the recording and unsent messages name', async () => {
    const [before] = await save(record(1));
    await download(record(1, {}, ['07', '08', '10']));
    const [after] = await schedules.get();
    expect([after.id, ...after.scheduleBlocks.slice(1).map(({ id }) => id)]).toEqual(idsOf(before));
    expect(after.scheduleBlocks.map(({ scheduleId }) => scheduleId)).toEqual(Array(3).fill(before.id));
  });

  it('keeps the colleague and the rate that were chosen for the only visit if the office moves its start', async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T07:00') });
    const [card] = await save(record(1, {}, ['10']));
    Object.assign(card.scheduleBlocks[0], { employeeIds: [23], labourTypeId: 7 });
    await schedules.updateMultiple([Object.assign(card, { isWaiting: true, draft: true })]);
    for (let downloads = 0; downloads < 2; downloads++) await download(record(1, {}, ['11']));
    const [{ scheduleBlocks }] = await schedules.get();
    expect(scheduleBlocks).toMatchObject([{ startTimeHHmm: '11:00', employeeIds: [23], labourTypeId: 7 }]);
    vi.useRealTimers();
  });

  it('follows a job to another day, and keeps an activity of one id on several', async () => {
    const days = ['2026-03-05', '2026-03-06', '2026-03-07'];
    await save(record(1));
    const talks = days.map(Date => record(51, { Date, ScheduleType: 4, ProjectId: null, AssociatedId: 51 }));
    for (let downloads = 0; downloads < 2; downloads++) await download(record(1, { Date: days[1] }), ...talks);
    const stored = (await schedules.get()).map(({ date, tarVEXId }) => `${date} ${tarVEXId}`).sort();
    expect(stored).toEqual([`${days[0]} 51`, `${days[1]} 1`, `${days[1]} 51`, `${days[2]} 51`]);
    await schedules.replaceDays([fromServer(Schedule, talks[1])], days[1], days[2], performance.now());
    expect((await schedules.get()).map(({ date }) => date).sort()).toEqual(days.slice(0, 2));
  });

  it('keeps running work apart from its visit, which the office has moved to another day', async () => {
    const [card] = await save(record(1));
    await download(record(1, { Date: '2026-03-06' }));
    await schedules.storeCard(card, false);
    const dates = async () => (await schedules.get({ orderBy: 'date' })).map(({ date }) => date);
    expect(await dates()).toEqual(['2026-03-05', '2026-03-06']);
    for (const { id } of card.scheduleBlocks) schedules.deleteTimeblock(card, id);
    await schedules.updateMultiple([card]);
    expect(await dates()).toEqual(['2026-03-06']);
  });

  it.each([
    ['moved to another day', [record(1, { Date: '2026-03-06' })]],
    ['removed', []],
  ])('keeps notes that wait for time, without the visit that the office has %s', async (_, listed) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T09:00') });
    const [card] = await save(record(1));
    card.workOrderNotes = 'Valve replaced';
    await schedules.keepNotes(card, true);
    const days = ['2026-03-05', '2026-03-06'] as const;
    for (let downloads = 0; downloads < 2; downloads++)
      await schedules.replaceDays(
        listed.map(one => fromServer(Schedule, one)),
        ...days,
        performance.now(),
      );
    const [noted, ...others] = await schedules.get({ orderBy: 'date' });
    expect(noted).toMatchObject({ id: card.id, workOrderNotes: 'Valve replaced', isWaiting: true, scheduleBlocks: [] });
    expect(others).toMatchObject(listed.map(({ Date: date }) => ({ date, workOrderNotes: null })));
    vi.useRealTimers();
  });

  it('keeps notes that wait for time as a draft if a list was on its way, because a logout deletes all else', async () => {
    const Date = formatDate();
    const [card] = await save(record(1, { Date }));
    const askedAt = performance.now();
    await schedules.keepNotes(Object.assign(card, { workOrderNotes: 'Valve replaced' }), true);
    await schedules.updateAPIData([record(1, { Date })], false, Schedule, askedAt);
    expect(await schedules.get()).toMatchObject([{ workOrderNotes: 'Valve replaced', draft: true }]);
  });

  it('shows the visits of a card whose notes were stored while the phone did not have it', async () => {
    const card = fromServer(Schedule, record(1));
    await schedules.keepNotes(card, true);
    await download(record(1));
    expect(await schedules.get()).toMatchObject([{ isWaiting: true, scheduleBlocks: [{}, {}] }]);
  });

  it('shows no time twice that the server has booked before its answer came', async () => {
    const [made] = await save(record(null));
    made.draft = true;
    await queue(made);
    await schedules.updateMultiple([made]);
    await download(record(9), record(10, { AssociatedId: 42 }));
    expect((await schedules.get()).map(({ tarVEXId }) => tarVEXId)).toEqual([9, 10]);
  });

  it('ends a draft that the server knows all of', async () => {
    const recorded = record(1).Blocks.flatMap(block => [block, { ...block, IsJobCard: true }]);
    const listed = [record(9, { Blocks: recorded }), record(10, { AssociatedId: 42, Blocks: recorded })];
    const [late, changed] = await save({ ...listed[0], Id: null }, listed[1]);
    changed.jobcardBlocks[0].setEndTime('2026-03-05 09:00');
    await schedules.updateMultiple([late, changed].map(schedule => Object.assign(schedule, { draft: true })));
    await download(...listed);
    expect(await schedules.get()).toMatchObject([
      { tarVEXId: 10, draft: true },
      { tarVEXId: 9, draft: false, id: late.id },
    ]);
  });

  it('ends a draft that waits for time once its day is more than a week ago', async () => {
    const [card] = await save(record(1));
    await schedules.updateMultiple([Object.assign(card, { isWaiting: true, draft: true })]);
    await download(record(1));
    expect(await schedules.get()).toMatchObject([{ draft: false }]);
  });

  it('does not bring back deleted time whose message still waits, or was sent while the server answered', async () => {
    const [card] = await save(record(1), record(2, { AssociatedId: 42 }));
    schedules.deleteTimeblock(card, card.scheduleBlocks[0].id);
    schedules.deleteTimeblock(card, card.scheduleBlocks[0].id);
    await queue(card);
    await schedules.updateMultiple([card]);
    expect(card.tarVEXId).toBeNull();
    const listed = [record(1), record(2, { AssociatedId: 42 })];
    await download(...listed);
    expect(await schedules.getTarvexIds()).toEqual([2]);

    const askedAt = performance.now();
    await TestBed.inject(ApiMessageDbService).delete();
    await schedules.changeSame(fromServer(Schedule, record(1)), () => undefined);
    await schedules.updateAPIData(listed, false, Schedule, askedAt);
    expect(await schedules.getTarvexIds()).toEqual([2]);
  });

  it('keeps the id that the server gave while the page was open', async () => {
    const [open] = await save(record(null));
    await schedules.update({ tarVEXId: 9 }, open.id);
    await schedules.updateMultiple([open]);
    expect(await schedules.getTarvexIds()).toEqual([9]);
  });
});
