import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { EventService } from '../../base/basics/event.service';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { Job } from '../projects/job';
import { Quote } from '../projects/quote';
import { Schedule } from './schedule';
import { RunningBlock, ScheduleBlockTSService } from './schedule-block-ts.service';
import { TravelRate } from './travel-rate';
import { TravelRatesService } from './travel-rates.service';

const DAY = '2024-03-05';
const job = fromServer(Job, { Id: 4, CompanyId: 2 });
const scheduleOf = (AssociatedId: number, hours: string[] = []) =>
  fromServer(Schedule, {
    Date: DAY,
    AssociatedId,
    Blocks: hours.map(hour => ({ StartTime: `${DAY} ${hour}:00`, EndTime: `${DAY} ${hour}:30` })),
  });

let service: ScheduleBlockTSService;
let isShared: boolean;
const saveConfigs = (...records: object[]) =>
  TestBed.inject(TimesheetConfigService).store(records.map(record => fromServer(TimesheetConfig, record)));

beforeEach(async () => {
  isShared = false;
  TestBed.configureTestingModule({ providers: withSqlite() });
  Object.assign(TestBed.inject(ConfigService), { isSharedDefaults: async () => isShared });
  Object.assign(TestBed.inject(UserService), { getDefaultCompanyID: async () => 1 });
  service = TestBed.inject(ScheduleBlockTSService);
  await saveConfigs(
    { CompanyId: 1, ScheduleFormat: 15, TimeBlockThreshold: 7 },
    { CompanyId: 2, ScheduleFormat: 30, TimeBlockThreshold: 10 },
  );
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

describe('the rounding', () => {
  it('is that of the company, or of the default one if the tenant has no company 0', async () => {
    const round = (companyId: number) => service.roundingTime('08:10', companyId);
    expect([await round(1), await round(2), await round(0)]).toEqual(['08:15', '08:30', '08:15']);
    isShared = true;
    expect(await round(2)).toBe('08:15');
    await saveConfigs({ CompanyId: 0, ScheduleFormat: 30, TimeBlockThreshold: 15 });
    expect(await round(2)).toBe('08:00');
    await TestBed.inject(TimesheetConfigService).delete();
    expect(await round(2)).toBe('08:10');
  });

  it.each([
    ['2024-03-05', '08:07', '09:20', '08:00', '09:15'],
    // Sydney's clock goes from 3 back to 2.
    ['2026-04-05', '02:47', '02:58', '02:45', '03:00'],
    ['2026-04-05', '02:40', '02:10', '02:45', '03:15'],
  ])('ends a block as long after its start as it took, on %s too', async (day, start, end, ...rounded) => {
    vi.stubEnv('TZ', 'Australia/Sydney');
    const begun = await service.calculateStartTime(`${day} ${start}`, 1);
    const ended = await service.calculateEndTime(end, `${day} ${start}`, begun!, 1, day);
    expect([begun, ended]).toEqual(rounded.map(time => `${day} ${time}`));
  });

  it.each([
    ['08:00', DAY, '09:20', '1 hr 20 mins'],
    ['22:00', DAY, '00:00', '2 hr'],
    ['22:00', '2024-03-06', '00:00', '2 hr'],
    ['00:00', DAY, '00:00', undefined],
  ])('tells the time from %s until %s %s', (start, endDate, end, text) =>
    expect(service.formatRecordedHours(DAY, start, endDate, end)).toBe(text),
  );
});

describe('the running block', () => {
  it('is there at once, and everybody hears when it changes', async () => {
    const heard = vi.fn();
    TestBed.inject(EventService).events.EVENT_TIMESHEET_IS_RECORDING_CHANGE.subscribe(heard);
    const writes = [service.store({ date: DAY }), service.store({ date: DAY, startTime: '08:00', endTime: '08:30' })];
    expect(await service.getDbData()).toMatchObject({ startTime: '08:00' });
    await Promise.all(writes);
    expect(await service.getScheduleBlock()).toMatchObject({ startTime: `${DAY} 08:00`, hours: 0.5 });
    await service.delete();
    expect(await service.onIsRecording()).toBe(false);
    expect(heard).toHaveBeenCalledTimes(3);
  });

  it('does not come back when it is changed after its end', async () => {
    await service.store({ date: DAY });
    await Promise.all([service.delete(), service.mutate(block => ({ ...block, isEnded: true }))]);
    expect(await service.getDbData()).toBeNull();
  });

  it('loses no change if two are made at once', async () => {
    await service.store({ date: DAY });
    await Promise.all([
      service.mutate(block => ({ ...block, labourTypeId: 5 })),
      service.mutate(block => ({ ...block, isMidnightLogged: true })),
    ]);
    expect(await service.getDbData()).toEqual({ date: DAY, labourTypeId: 5, isMidnightLogged: true });
  });

  it.each([
    ['quote', fromServer(Quote, { Id: 4, IsQuote: true })],
    ['activity', Object.assign(fromServer(Job, { Id: 4 }), { isActivity: true })],
  ])('stays with its %s when the job of the same id is opened', async (_, other) => {
    await service.store({ projectInfo: other, date: DAY, isWork: false });
    const block = (await service.getDbData())!;
    expect([job, other].map(project => service.isScheduleBlockRunning(block, project, DAY))).toEqual([false, true]);
    expect([await service.isTravelBlockRunning(job), await service.isTravelBlockRunning(other)]).toEqual([false, true]);
  });

  it('keeps the travel before the work until its card is saved', async () => {
    const card = scheduleOf(41, ['07', '08']);
    const [first, second] = (card.jobcardBlocks = card.scheduleBlocks);
    await service.store({ schedule: card });
    expect(await service.getTravel(scheduleOf(42))).toEqual([]);
    expect(await service.getTravel(scheduleOf(41))).toMatchObject([{ id: first.id }, { id: second.id }]);
    await service.updateScheduleInfo(scheduleOf(42));
    expect(await service.getTravel(card)).toHaveLength(2);
    await service.updateScheduleInfo(card);
    expect(await service.getTravel(card)).toEqual([]);
    await expect(service.updateScheduleInfo(null!)).rejects.toThrow();
  });

  it.each<[string, RunningBlock, Partial<Job> | null, boolean]>([
    ['neither has a job', {}, null, true],
    ['only the page has a job', {}, { tarVEXId: 4, isQuote: false }, false],
    ['same job', { date: DAY, projectInfo: { tarVEXId: 4, isQuote: false } }, { tarVEXId: 4, isQuote: false }, true],
    ['a quote', { date: DAY, projectInfo: { tarVEXId: 4, isQuote: true } }, { tarVEXId: 4, isQuote: false }, false],
    ['another day', { date: '', projectInfo: { tarVEXId: 4, isQuote: false } }, { tarVEXId: 4, isQuote: false }, false],
  ])('tells whether a recording is that of the page: %s', (_, block, project, isRunning) =>
    expect(service.isScheduleBlockRunning(block, project as Job, DAY)).toBe(isRunning),
  );
});

it("travel starts now, in Service, at the default rate of the project's company, or else at its first", async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T08:20:40`) });
  const rates = [
    { ID: 1, Name: 'Elsewhere', CompanyID: 1, IsDefault: true },
    { ID: 2, Name: 'After hours', CompanyID: 2, IsDefault: false },
  ];
  const saveRates = (...records: object[]) =>
    TestBed.inject(TravelRatesService).store(records.map(record => fromServer(TravelRate, record)));
  await saveRates(rates[0]);
  await expect(service.startTravelInBackground(job, scheduleOf(41))).rejects.toThrow('travel rate');
  expect(await service.onIsRecording()).toBe(false);
  await saveRates(...rates);
  await service.startTravelInBackground(job, scheduleOf(41));
  expect(await service.getDbData()).toMatchObject({ labourTypeId: 2 });

  await saveRates(...rates, { ID: 3, Name: 'Travel', CompanyID: 2, IsDefault: true });
  await service.startTravelInBackground(job, scheduleOf(41));
  expect(await service.getDbData()).toMatchObject({
    startTime: `${DAY} 08:30`,
    actualStartTime: '08:20:40',
    labourTypeId: 3,
    isServiceModule: true,
    schedule: { associatedId: 41 },
  });
  expect(await service.isTravelBlockRunning(job)).toBe(true);
});
