import type { MockInstance } from 'vitest';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { withServer } from '../../../testing/server';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { InvoiceApiMessageService } from '../../base/queue/invoice-api-message.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { MobileStatus } from '../company/mobile-status';
import { MobileStatusesService } from '../company/mobile-statuses.service';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { QuotesService } from '../projects/quotes.service';
import { choicesOf } from '../time/block-choices';
import { ClockOnOffService } from '../time/clock-on-off.service';
import { ProjectTimes } from '../time/project-times.service';
import { Schedule } from '../time/schedule';
import { ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { isChartHasConflicts } from '../time/schedule-conflicts';
import { ScheduleRate } from '../time/schedule-rate';
import { ScheduleRatesService } from '../time/schedule-rates.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { TimeSelectionUtils } from '../time/time-selection-utils.service';
import { TravelRate } from '../time/travel-rate';
import { TravelRatesService } from '../time/travel-rates.service';
import { OpenCardsService } from './open-cards.service';
import { TimeTravelService } from './time-travel.service';

const DAY = '2026-03-05';
const NEXT_DAY = '2026-03-06';
const COST_CENTRE = 41;
const TRAVEL_RATE = 21;
const WORK_RATE = 31;
const OVERTIME = 32;
const COLLEAGUE = 23;
const WAITING_PARTS = 7;
const FINISHED = 8;
const FINISH = { statusId: FINISHED, submitRunningBlock: true };

const sectionsOf = (...ids: number[]) => ({ 40: { Departments: Object.fromEntries(ids.map(id => [id, {}])) } });
const record = { Id: 4, CompanyId: 2, CustomerName: 'Ann Lee', Sections: sectionsOf(COST_CENTRE) };
const scheduleOf = (changes: ServerRecord = {}) =>
  fromServer(Schedule, { Date: DAY, ProjectId: 4, AssociatedId: COST_CENTRE, ScheduleType: 3, ...changes });
const at = (time: string, day = DAY) => vi.setSystemTime(new Date(`${day}T${time}`));

let service: TimeTravelService;
let recording: ScheduleBlockTSService;
let schedules: SchedulesDbService;
let permission: 'granted' | 'denied';
let job: Job;
let schedule: Schedule;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      TimeSelectionUtils,
      { provide: NetworkService, useValue: { isOnline$: of(false) } },
    ],
  });
  permission = 'granted';
  onPhone({
    Geolocation: {
      checkPermissions: async () => ({ location: permission }),
      getCurrentPosition: async () => ({ coords: { latitude: -27.5, longitude: 153 } }),
    },
  });
  await TestBed.inject(UserService).update({ defaultCompany: { id: 1 }, currentModule: 'SE' });
  service = TestBed.inject(TimeTravelService);
  recording = TestBed.inject(ScheduleBlockTSService);
  schedules = TestBed.inject(SchedulesDbService);
  job = fromServer(Job, record);
  schedule = scheduleOf();
  await TestBed.inject(JobsService).store([job]);
  await TestBed.inject(TimesheetConfigService).store([
    fromServer(TimesheetConfig, { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7, GeoStamping: 2 }),
  ]);
  await TestBed.inject(TravelRatesService).store([
    fromServer(TravelRate, { ID: 20, CompanyID: 1, Name: 'Far', IsDefault: true }),
    fromServer(TravelRate, { ID: TRAVEL_RATE, CompanyID: 2, Name: 'Travel', IsDefault: true }),
  ]);
  await TestBed.inject(ScheduleRatesService).store([
    fromServer(ScheduleRate, { Id: 30, CompanyId: 1, Name: 'Other', ShowInMobile: true, ActivityOnly: false }),
    fromServer(ScheduleRate, { Id: WORK_RATE, CompanyId: 2, Name: 'Work', ShowInMobile: true, ActivityOnly: false }),
    fromServer(ScheduleRate, { Id: OVERTIME, CompanyId: 2, Name: 'Overtime', ShowInMobile: true, ActivityOnly: false }),
  ]);
  const names = { 1: 'Travelling', 2: 'Onsite', [WAITING_PARTS]: 'Waiting parts', [FINISHED]: 'Finished' };
  await TestBed.inject(MobileStatusesService).store(
    Object.entries(names).flatMap(([id, Name]) => [
      fromServer(MobileStatus, { ID: Number(id), Name, IsQuote: 0 }),
      fromServer(MobileStatus, { ID: Number(id) + 100, Name, IsQuote: 1 }),
    ]),
  );
});

afterEach(() => void vi.useRealTimers());

const queued = async (kind: string) =>
  (await TestBed.inject(ApiMessageDbService).get())
    .filter(({ entityType }) => entityType === kind)
    .map(message => message.getBody() as ServerRecord);
const loggedStatuses = async () =>
  (await queued('mobile-status-log')).map(log => [log['TimeStamp'], log['MobileStatusID']]);
const timesOf = ({ jobcardBlocks }: Schedule) =>
  jobcardBlocks
    .map(({ startTime, endTime, labourTypeId }) => [startTime!.slice(5), endTime!.slice(5), labourTypeId])
    .sort();
const openAgain = async (card: Schedule) =>
  (await TestBed.inject(OpenCardsService).openWith({ projectInfo: job, schedule: card })).schedule;
const storedTimes = async () => (await schedules.get({ orderBy: 'date' })).map(timesOf);

it('a working day becomes one job card', async () => {
  at('08:02:10');
  await service.startTravel(job, schedule);
  expect(await recording.getDbData()).toMatchObject({ isServiceModule: true, labourTypeId: TRAVEL_RATE });
  at('08:31:20');
  await service.startWork(job, schedule);
  at('09:33:30');
  await service.pauseWork(job, schedule, WAITING_PARTS);

  expect(await storedTimes()).toEqual([
    [
      ['03-05 08:00', '03-05 08:30', TRAVEL_RATE],
      ['03-05 08:30', '03-05 09:30', WORK_RATE],
    ],
  ]);
  expect(await loggedStatuses()).toEqual([
    [`${DAY} 08:02:10`, 1],
    [`${DAY} 08:31:20`, 2],
    [`${DAY} 09:33:30`, WAITING_PARTS],
  ]);
  expect(await queued('schedule')).toMatchObject([
    { JobCardDate: DAY, Blocks: [{ LabourType: TRAVEL_RATE }, { LabourType: WORK_RATE }] },
  ]);
  expect(await queued('stock-material')).toHaveLength(1);
  expect(await recording.getDbData()).toBeNull();
  const stored = await TestBed.inject(JobsService).getBytarVEXId(4);
  expect(stored).toMatchObject({ draft: true });
  expect(stored!.getCostCenterById(COST_CENTRE)!.mobileStatusLogs).toHaveLength(3);
});

it('a recording belongs to the opened visit and the shown day, but work after travel belongs to today', async () => {
  const visit = { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00` };
  schedule = scheduleOf({ Blocks: [visit] });
  const shown = { date: '2026-03-04', scheduleBlockId: schedule.scheduleBlocks[0].id };
  at('08:02');
  await service.startWork(job, schedule, shown);
  expect(await recording.getDbData()).toMatchObject({ ...shown, startTime: `${DAY} 08:00`, actualStartDate: DAY });
  await recording.delete();
  await service.startTravel(job, schedule, shown);
  expect(await recording.getDbData()).toMatchObject({ ...shown, startTime: `${DAY} 08:00`, actualStartDate: DAY });
  await service.startWork(job, schedule, shown);
  expect(await recording.getDbData()).toMatchObject({ ...shown, date: DAY });
  // A visit that has recorded time is not taken. Its time would be lost if the new recording was stopped in Timesheet.
  schedule = scheduleOf({ Blocks: [visit, { ...visit, IsJobCard: true }] });
  for (const start of [service.startTravel, service.startWork]) {
    await start.call(service, job, schedule, { scheduleBlockId: schedule.jobcardBlocks[0].id });
    expect(await recording.getDbData()).toMatchObject({ scheduleBlockId: null });
  }
});

it('a working day with one refused position before each step ends the same', async () => {
  const insist = async (step: () => Promise<unknown>) => {
    permission = 'denied';
    await expect(step()).rejects.toBe(false);
    permission = 'granted';
    await step();
  };
  at('08:02');
  await insist(() => service.startTravel(job, schedule));
  at('08:31');
  await insist(() => service.startWork(job, schedule));
  at('09:33');
  await insist(() => service.pauseWork(job, schedule, WAITING_PARTS));
  expect(await storedTimes()).toEqual([
    [
      ['03-05 08:00', '03-05 08:30', TRAVEL_RATE],
      ['03-05 08:30', '03-05 09:30', WORK_RATE],
    ],
  ]);
  expect(await queued('mobile-status-log')).toMatchObject(
    [1, 2, WAITING_PARTS].map(MobileStatusID => ({ MobileStatusID, Latitude: -27.5 })),
  );
  expect(await queued('schedule')).toHaveLength(1);
  expect(await queued('stock-material')).toHaveLength(1);
  expect(await recording.getDbData()).toBeNull();
});

it.each([
  [15, 7, ['08:15', '08:45', '09:45']],
  [30, 15, ['08:00', '08:30', '09:30']],
])('times are rounded to steps of %i minutes', async (ScheduleFormat, TimeBlockThreshold, [travel, work, end]) => {
  await TestBed.inject(TimesheetConfigService).store([
    fromServer(TimesheetConfig, { CompanyId: 2, ScheduleFormat, TimeBlockThreshold, GeoStamping: 2 }),
  ]);
  at('08:10');
  await service.startTravel(job, schedule);
  at('08:40');
  await service.startWork(job, schedule);
  at('09:33');
  await service.pauseWork(job, schedule, WAITING_PARTS);
  expect(await storedTimes()).toEqual([
    [
      [`03-05 ${travel}`, `03-05 ${work}`, TRAVEL_RATE],
      [`03-05 ${work}`, `03-05 ${end}`, WORK_RATE],
    ],
  ]);
  expect(await queued('schedule')).toMatchObject([
    { Blocks: [{ StartTime: expect.stringContaining(travel) }, { EndTime: expect.stringContaining(end) }] },
  ]);
});

it.each([
  ['of one job are one', 4, [['03-05 08:15', '03-05 09:00', WORK_RATE]], false],
  [
    'of two jobs are in conflict',
    5,
    [
      ['03-05 08:15', '03-05 08:45', WORK_RATE],
      ['03-05 08:30', '03-05 09:00', WORK_RATE],
    ],
    true,
  ],
])('two recordings that overlap %s', async (_, Id, times, isConflict) => {
  at('08:08');
  await service.startWork(job, schedule);
  at('08:31');
  await service.pauseWork(job, schedule, WAITING_PARTS);

  const next = fromServer(Job, { ...record, Id });
  await TestBed.inject(JobsService).store([job, next]);
  const card = (await schedules.getByProjectId(Id, false))[0] ?? scheduleOf({ ProjectId: Id });
  at('08:32');
  await service.startWork(next, card);
  at('09:05');
  await service.pauseWork(next, card, WAITING_PARTS);

  expect((await storedTimes()).flat()).toEqual(times);
  expect((await queued('schedule')).flatMap(body => body['Blocks'])).toHaveLength(times.length);
  expect(isChartHasConflicts(await schedules.get())).toBe(isConflict);
});

it.each([
  ['over the missing hour', '2026-03-29', ['01:02', '01:31', '04:33'], ['01:00', '01:30', '04:30'], [0.5, 2]],
  ['up to the missing hour', '2026-03-29', ['01:32', '01:55', '04:02'], ['01:30', '03:00', '04:00'], [0.5, 1]],
  ['over the doubled hour', '2026-10-25', ['01:02', '01:31', '04:33'], ['01:00', '01:30', '04:30'], [0.5, 4]],
])('time %s of a clock change keeps its length', async (_, day, [travel, work, end], [first, second, last], hours) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  schedule = scheduleOf({ Date: day });
  at(travel, day);
  await service.startTravel(job, schedule);
  at(work, day);
  await service.startWork(job, schedule);
  at(end, day);
  await service.pauseWork(job, schedule, WAITING_PARTS);
  const stored = await schedules.get();
  const [{ scheduleBlocks }] = stored;
  expect(scheduleBlocks).toMatchObject([
    { startTime: `${day} ${first}`, endTime: `${day} ${second}`, hours: hours[0] },
    { startTime: `${day} ${second}`, endTime: `${day} ${last}`, hours: hours[1] },
  ]);
  expect(isChartHasConflicts(stored)).toBe(false);
  expect(
    await TestBed.inject(ClockOnOffService).getScheduleBlockGaps(`${day} ${first}`, `${day} ${last}`),
  ).toMatchObject({
    gapTime: [],
    recordedHrs: hours[0] + hours[1],
    openTimes: [],
  });
});

it.each([
  ['east', 'Australia/Brisbane', 'Australia/Sydney', ['09:30', '11:00']],
  ['west', 'Australia/Sydney', 'Australia/Brisbane', ['07:30', '09:00']],
])('a drive %s into another time zone takes as long as it took', async (_, home, away, [work, end]) => {
  vi.stubEnv('TZ', home);
  at('08:00');
  await service.startTravel(job, schedule);
  vi.stubEnv('TZ', away);
  at(work);
  await service.startWork(job, schedule);
  at(end);
  await service.pauseWork(job, schedule, WAITING_PARTS);
  expect(await storedTimes()).toEqual([
    [
      ['03-05 08:00', '03-05 08:30', TRAVEL_RATE],
      ['03-05 08:30', '03-05 10:00', WORK_RATE],
    ],
  ]);
});

it.each([
  ['to when he came', `${DAY} 15:55`, `${DAY} 15:30`, `${DAY} 16:40`, [`${DAY} 15:30-16:45`]],
  ['to when he came, of a last minute', `${DAY} 16:53`, `${DAY} 15:30`, `${DAY} 16:55`, [`${DAY} 15:30-17:00`]],
  ['to when he began', `${DAY} 07:00`, `${DAY} 07:45`, `${DAY} 09:00`, [`${DAY} 07:45-09:00`]],
  ['to what is still to come', `${DAY} 07:00`, `${DAY} 07:45`, `${DAY} 07:40`, [`${DAY} 07:45-08:00`]],
  [
    'back from midnight',
    `${DAY} 23:55`,
    `${DAY} 23:45`,
    `${NEXT_DAY} 00:40`,
    [`${DAY} 23:45-00:00`, `${NEXT_DAY} 00:00-00:45`],
  ],
  ['past midnight', `${DAY} 23:30`, `${NEXT_DAY} 00:15`, `${NEXT_DAY} 02:00`, [`${NEXT_DAY} 00:15-02:00`]],
  [
    'to the day before',
    `${NEXT_DAY} 00:10`,
    `${DAY} 23:45`,
    `${NEXT_DAY} 02:00`,
    [`${DAY} 23:45-00:00`, `${NEXT_DAY} 00:00-02:00`],
  ],
])('work whose start Timesheet has moved %s counts from there', async (_, tapped, startTime, end, booked) => {
  vi.setSystemTime(new Date(tapped));
  schedule = scheduleOf({ Date: tapped.slice(0, DAY.length) });
  await service.startWork(job, schedule);
  await recording.mutate(block => ({ ...block, startTime }));
  vi.setSystemTime(new Date(end));
  await service.stopWork(job, schedule, FINISH);
  const times = (await schedules.get({ orderBy: 'date' })).flatMap(({ date, jobcardBlocks }) =>
    jobcardBlocks.map(({ startTimeHHmm, endTimeHHmm }) => `${date} ${startTimeHHmm}-${endTimeHHmm}`),
  );
  expect(times).toEqual(booked);
});

describe('a drive ends where Timesheet has moved the start of the work after it', () => {
  const pause = async () => service.pauseWork(job, await openAgain(scheduleOf()), WAITING_PARTS);
  const stopInTimesheet = async () => {
    const times = TestBed.runInInjectionContext(() => new ProjectTimes());
    await times.open({ projectInfo: job, currentDate: DAY });
    const [startTime, endTime] = [`${DAY} 08:15`, `${DAY} 10:00`];
    times.saveTimeChange({ startTime, endTime, projectTimeHasEdits: true }, times.openBlock!);
    await times.ProcessScheduleBlock(times.openBlock!);
    await times.submit('TS');
  };

  it.each([
    ['with a pause', false, pause],
    ['with a pause after the card was saved', true, pause],
    ['with "Done" in Timesheet after the card was saved', true, stopInTimesheet],
  ])('%s', async (_, isSaved, end) => {
    const card = await TestBed.inject(OpenCardsService).openWith({ projectInfo: job, schedule });
    at('08:00');
    await service.startTravel(job, card.schedule);
    at('08:30');
    await service.startWork(job, card.schedule);
    if (isSaved) await card.save();
    TestBed.inject(OpenCardsService).close(card);
    await recording.mutate(block => ({ ...block, startTime: `${DAY} 08:15` }));
    at('10:00');
    await end();
    expect(await storedTimes()).toEqual([
      [
        ['03-05 08:00', '03-05 08:15', TRAVEL_RATE],
        ['03-05 08:15', '03-05 10:00', WORK_RATE],
      ],
    ]);
  });
});

it('a drive that is made longer on the card after "Start work" keeps its new end', async () => {
  at('08:00');
  await service.startTravel(job, schedule);
  at('08:15');
  await service.startWork(job, schedule);
  const times = TestBed.runInInjectionContext(() => new ProjectTimes());
  await times.open({ projectInfo: job, schedule, isTimesheet: false });
  await times.newTimeSelected({ startTime: '08:00', endTime: '08:45' }, schedule.jobcardBlocks[0]);
  at('10:00');
  await service.stopWork(job, schedule, FINISH);
  expect(await storedTimes()).toEqual([
    [
      ['03-05 08:00', '03-05 08:45', TRAVEL_RATE],
      ['03-05 08:45', '03-05 10:00', WORK_RATE],
    ],
  ]);
});

describe('what Timesheet has chosen for running work', () => {
  let times: ProjectTimes;
  const openTimesheet = async () => {
    times = TestBed.runInInjectionContext(() => new ProjectTimes());
    await times.open({ projectInfo: job, currentDate: DAY });
    await recording.mutate(block => ({ ...block, scheduleBlockId: times.openBlock!.id }));
  };
  const reported = async () =>
    (await queued('schedule')).map(body => [body['DuplicateEmployeeID'], ...body['Blocks'].map(Object.values)]);

  beforeEach(async () => {
    at('08:00');
    await service.startWork(job, schedule);
    await openTimesheet();
    const { openBlock } = times;
    openBlock!.employeeIds = [COLLEAGUE];
    times.setRateId(openBlock!, OVERTIME, openBlock!.costCenters![0]);
    await vi.waitFor(async () => expect(await recording.getDbData()).toMatchObject({ labourTypeId: OVERTIME }));
    at('10:00');
  });

  it.each<[string, () => Promise<unknown>]>([
    ['a pause', () => service.pauseWork(job, schedule, WAITING_PARTS)],
    ['the end', () => service.stopWork(job, schedule, FINISH)],
    [
      'the end after a save',
      async () => {
        at('09:00');
        const card = await TestBed.inject(OpenCardsService).openWith({ projectInfo: job, schedule });
        await card.save();
        expect(await reported()).toHaveLength(1);
        at('10:00');
        await service.stopWork(job, card.schedule, FINISH);
      },
    ],
  ])('goes out once with %s', async (_, step) => {
    await step();
    const time = [`${DAY} 08:00`, `${DAY} 10:00`, OVERTIME];
    expect(await reported()).toEqual([
      [undefined, time],
      [COLLEAGUE, time],
    ]);
  });

  it('gives way to the rate that its card has had since', async () => {
    await recording.mutate(block => ({ ...block, labourTypeId: WORK_RATE }));
    await openTimesheet();
    const rate = { labourTypeId: WORK_RATE };
    expect(times.openBlock).toMatchObject({ ...rate, costCenters: [rate], employeeIds: [COLLEAGUE] });
  });
});

it.each([
  ['gets its time, too', undefined, [undefined, COLLEAGUE]],
  ['gets none if he was taken off on the way', [], [undefined]],
])('a colleague who was chosen for a visit in Timesheet %s', async (_, employeeIds, workers) => {
  schedule = scheduleOf({ Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00` }] });
  const [visit] = schedule.scheduleBlocks;
  visit.employeeIds = [COLLEAGUE];
  const shown = { scheduleBlockId: visit.id };
  at('07:30');
  await service.startTravel(job, schedule, shown);
  if (employeeIds) await recording.mutate(block => ({ ...block, choices: { ...choicesOf(visit), employeeIds } }));
  at('08:00');
  await service.startWork(job, schedule, shown);
  const times = TestBed.runInInjectionContext(() => new ProjectTimes());
  await times.open({ projectInfo: job, currentDate: DAY });
  const onWork = { associatedId: COST_CENTRE, isTravel: false, labourTypeId: WORK_RATE };
  expect(times.openBlock).toMatchObject({ ...onWork, employeeIds: workers.slice(1) });
  at('09:30');
  await service.stopWork(job, schedule, FINISH);
  const reported = (await queued('schedule')).map(body => [body['DuplicateEmployeeID'], body['Blocks'].at(-1).EndTime]);
  expect(reported).toEqual(workers.map(id => [id, `${DAY} 09:30`]));
});

it('a colleague who rode along gets no minute twice if the card is saved during the work', async () => {
  const messages = TestBed.inject(ApiMessageDbService);
  const reported = async () =>
    (await queued('schedule'))
      .filter(body => body['DuplicateEmployeeID'])
      .flatMap(body => body['Blocks'].map((block: ServerRecord) => [block['StartTime'], block['EndTime']]));
  at('08:08');
  await service.startTravel(job, schedule);
  await recording.mutate(block => ({ ...block, choices: { employeeIds: [COLLEAGUE] } }));
  at('08:31');
  await service.startWork(job, schedule);
  const card = await TestBed.inject(OpenCardsService).openWith({ projectInfo: job, schedule });
  at('09:00');
  await card.save();
  expect(await reported()).toEqual([[`${DAY} 08:15`, `${DAY} 08:30`]]);
  await messages.delete();
  at('10:00');
  await service.stopWork(job, card.schedule, FINISH);
  expect(await reported()).toEqual([[`${DAY} 08:30`, `${DAY} 10:00`]]);
});

it('travel past midnight is on both days, and the work on the second', async () => {
  at('23:45');
  await service.startTravel(job, schedule);
  at('00:15', NEXT_DAY);
  await service.startWork(job, schedule);
  at('01:15', NEXT_DAY);
  await service.pauseWork(job, await openAgain(scheduleOf()), WAITING_PARTS);
  expect(await storedTimes()).toEqual([
    [['03-05 23:45', '03-06 00:00', TRAVEL_RATE]],
    [
      ['03-06 00:00', '03-06 00:15', TRAVEL_RATE],
      ['03-06 00:15', '03-06 01:15', WORK_RATE],
    ],
  ]);
  expect(await loggedStatuses()).toEqual([
    [`${DAY} 23:45:00`, 1],
    [`${NEXT_DAY} 00:00:00`, 41],
    [`${NEXT_DAY} 00:15:00`, 2],
    [`${NEXT_DAY} 01:15:00`, WAITING_PARTS],
  ]);
  expect((await queued('schedule')).map(body => body['JobCardDate'])).toEqual([DAY, NEXT_DAY]);
});

it('a start of work that is moved into a drive ends it after midnight, too, if the card was saved in between', async () => {
  at('23:45');
  await service.startTravel(job, schedule);
  at('00:30', NEXT_DAY);
  await service.startWork(job, schedule);
  const card = await TestBed.inject(OpenCardsService).openWith({ projectInfo: job, schedule });
  await card.save();
  await recording.mutate(block => ({ ...block, startTime: `${NEXT_DAY} 00:15` }));
  at('01:15', NEXT_DAY);
  await service.stopWork(job, card.schedule, FINISH);
  expect(await storedTimes()).toEqual([
    [['03-05 23:45', '03-06 00:00', TRAVEL_RATE]],
    [
      ['03-06 00:00', '03-06 00:15', TRAVEL_RATE],
      ['03-06 00:15', '03-06 01:15', WORK_RATE],
    ],
  ]);
});

it('a pause keeps the travel, what was entered by hand, and work without a rate', async () => {
  at('08:00');
  await service.startTravel(job, schedule);
  at('08:30');
  await service.startWork(job, schedule);
  await recording.mutate(block => ({ ...block, labourTypeId: null }));
  at('09:30');
  const byHand = { StartTime: `${DAY} 06:00`, EndTime: `${DAY} 07:00`, LabourTypeId: WORK_RATE, IsJobCard: true };
  await service.pauseWork(job, await openAgain(scheduleOf({ Blocks: [byHand] })), WAITING_PARTS);
  expect(await storedTimes()).toEqual([
    [
      ['03-05 06:00', '03-05 07:00', WORK_RATE],
      ['03-05 08:00', '03-05 08:30', TRAVEL_RATE],
      ['03-05 08:30', '03-05 09:30', WORK_RATE],
    ],
  ]);
});

it('a second visit after midnight adds its materials to those of the first, and keeps its signature', async () => {
  const visit = async (start: string, end: string, usedQty: number) => {
    at(start, NEXT_DAY);
    const materialUsed = [{ tarVEXId: 9, usedQty, enterpriseQty: 0, storageDeviceId: 3 }];
    const card = Object.assign(scheduleOf(), { materialUsed, clientSignature: `signed at ${end}` });
    await service.startWork(job, card);
    at(end, NEXT_DAY);
    await service.pauseWork(job, card, WAITING_PARTS);
  };
  await visit('00:30', '01:00', 3);
  await visit('02:00', '02:30', 1);
  expect(await schedules.get()).toMatchObject([
    { date: NEXT_DAY, materialUsed: [{ usedQty: 4, enterpriseQty: 4 }], clientSignature: 'signed at 02:30' },
  ]);
});

describe('work past midnight', () => {
  const untilMidnight = ['03-05 22:15', '03-06 00:00', WORK_RATE];
  const afterMidnight = ['03-06 00:00', '03-06 01:30', WORK_RATE];
  const midnight = [`${NEXT_DAY} 00:00:00`, 40];

  beforeEach(async () => {
    at('22:10');
    await service.startWork(job, schedule);
    at('01:20', NEXT_DAY);
  });

  it('is two job cards, and the next day keeps what it had', async () => {
    const Blocks = [
      { StartTime: `${NEXT_DAY} 07:00`, EndTime: `${NEXT_DAY} 08:00`, LabourTypeId: WORK_RATE, IsJobCard: true },
    ];
    const materialUsed = [{ tarVEXId: 9, usedQty: 2, enterpriseQty: 2, storageDeviceId: 3 }];
    await schedules.store([Object.assign(scheduleOf({ Id: 77, Date: NEXT_DAY, Blocks }), { materialUsed })]);
    await service.pauseWork(job, schedule, WAITING_PARTS);
    expect(await storedTimes()).toEqual([[untilMidnight], [afterMidnight, ['03-06 07:00', '03-06 08:00', WORK_RATE]]]);
    expect(await schedules.getBytarVEXId(77)).toMatchObject({ materialUsed });
    expect((await loggedStatuses()).slice(1)).toEqual([midnight, [`${NEXT_DAY} 01:20:00`, WAITING_PARTS]]);
  });

  it('is finished day by day, and the signature goes to the server alone', async () => {
    const materialUsed = [{ tarVEXId: 9, usedQty: 2, enterpriseQty: 0, storageDeviceId: 3 }];
    Object.assign(schedule, { materialUsed, clientSignature: 'data:image/png;base64,iVBORw0K' });
    const result = await service.stopWork(job, schedule, { ...FINISH, emails: ['ann@mail.example'] });
    expect(result).toMatchObject({ hadRunningBlock: true, hadMultiDayBlocks: true, schedule: { date: DAY } });
    expect(await storedTimes()).toEqual([[untilMidnight], [afterMidnight]]);
    expect((await loggedStatuses()).slice(1)).toEqual([midnight, [`${NEXT_DAY} 01:20:00`, FINISHED]]);
    const messages = (await TestBed.inject(ApiMessageDbService).get()).filter(
      ({ entityType }) => entityType !== 'mobile-status-log',
    );
    const cardOf = (JobCardDate: string, Used: object[]) => [
      ['schedule', { JobCardDate }],
      [
        'stock-material',
        {
          JobCardDate,
          Materials: Used,
          ToEmails: ['ann@mail.example'],
          IsStopWorkAndFinish: true,
          ClientSignature: { Base64: 'iVBORw0K' },
        },
      ],
    ];
    expect(messages.map(message => [message.entityType, message.getBody()])).toMatchObject([
      ...cardOf(DAY, [{ ItemID: 9, StorageID: 3, Used: 2 }]),
      ...cardOf(NEXT_DAY, []),
    ]);
    expect(await schedules.get({ orderBy: 'date' })).toMatchObject([
      { materialUsed: [{ usedQty: 2, enterpriseQty: 2 }], clientSignature: null },
      { materialUsed: [], clientSignature: null },
    ]);
    expect(await recording.getDbData()).toBeNull();
  });
});

it.each([1, 2, 3, 4, 5, 6, 7, 8])('loses no time if attempt %s to read the recording fails', async failure => {
  at('08:00');
  await service.startTravel(job, schedule);
  const get = recording.get.bind(recording);
  let reads = 0;
  vi.spyOn(recording, 'get').mockImplementation(async (...options) => {
    if (++reads === failure) throw new Error('unreadable');
    return get(...options);
  });
  at('08:30');
  await service.startWork(job, schedule).catch(() => service.startWork(job, schedule));
  at('10:00');
  const finish = () => service.stopWork(job, schedule, FINISH);
  await finish().catch(finish);
  expect(await storedTimes()).toEqual([
    [
      ['03-05 08:00', '03-05 08:30', TRAVEL_RATE],
      ['03-05 08:30', '03-05 10:00', WORK_RATE],
    ],
  ]);
  expect(await recording.getDbData()).toBeNull();
});

it.each<[string, () => Promise<unknown>]>([
  ['travel', () => service.startTravel(job, schedule)],
  ['work', () => service.startWork(job, schedule)],
  ['a pause', () => service.pauseWork(job, schedule, WAITING_PARTS)],
  ['the end', () => service.stopWork(job, schedule, FINISH)],
])('without the position that the company forces, %s changes nothing', async (_, step) => {
  at('08:00');
  await service.startTravel(job, schedule);
  const before = [await recording.getDbData(), structuredClone(timesOf(schedule)), await loggedStatuses()];
  at('09:00');
  permission = 'denied';
  await expect(step()).rejects.toBe(false);
  expect([await recording.getDbData(), timesOf(schedule), await loggedStatuses()]).toEqual(before);
  expect([await queued('schedule'), await schedules.get()]).toEqual([[], []]);
});

it.each<[string, () => Promise<unknown>, () => MockInstance]>([
  ['a pause', () => service.pauseWork(job, schedule, WAITING_PARTS), () => vi.spyOn(schedules, 'storeCard')],
  [
    'the end',
    () => service.stopWork(job, schedule, FINISH),
    () => vi.spyOn(TestBed.inject(InvoiceApiMessageService), 'createMessages'),
  ],
])(
  '%s after midnight that fails half way loses no time, and neither time nor status count twice',
  async (_, step, spy) => {
    at('23:00');
    await service.startWork(job, schedule);
    at('01:00', NEXT_DAY);
    const storing = spy().mockRejectedValueOnce(new Error('The disk is full'));
    await expect(step()).rejects.toThrow('The disk is full');
    expect(await recording.getDbData()).toMatchObject({ startTime: `${DAY} 23:00` });
    storing.mockRestore();
    at('01:30', NEXT_DAY);
    schedule = scheduleOf();
    // The technician taps twice.
    await Promise.all([step(), step()]);
    expect(await storedTimes()).toEqual([
      [['03-05 23:00', '03-06 00:00', WORK_RATE]],
      [['03-06 00:00', '03-06 01:30', WORK_RATE]],
    ]);
    expect(await queued('schedule')).toHaveLength(2);
    expect((await loggedStatuses()).map(([time]) => time)).toEqual([
      `${DAY} 23:00:00`,
      `${NEXT_DAY} 00:00:00`,
      `${NEXT_DAY} 01:30:00`,
    ]);
  },
);

it('a finish that is queued is done, whatever can no longer be stored', async () => {
  at('08:00');
  await service.startWork(job, schedule);
  at('09:00');
  vi.spyOn(schedules, 'storeCard').mockRejectedValue(new Error('The disk is full'));
  await service.stopWork(job, schedule, FINISH);
  expect(await queued('stock-material')).toHaveLength(1);
  expect(await recording.getDbData()).toBeNull();
});

it('a pause on a quote leaves the job with the same number alone', async () => {
  const quote = fromServer(Quote, { ...record, IsQuote: true });
  await TestBed.inject(QuotesService).store([quote]);
  schedule = scheduleOf({ ScheduleType: 2 });
  at('08:00');
  await service.startWork(quote, schedule);
  at('09:00');
  await service.pauseWork(quote, schedule, WAITING_PARTS + 100);
  expect(await TestBed.inject(QuotesService).getBytarVEXId(4)).toMatchObject({ draft: true, isQuote: true });
  expect(await TestBed.inject(JobsService).getBytarVEXId(4)).toMatchObject({ draft: false, isQuote: false });
});

it('the status of a job goes to the quote that it was made of while its schedule names that', async () => {
  const quote = fromServer(Quote, { ...record, Id: 3, IsQuote: true, Sections: sectionsOf(39) });
  await TestBed.inject(QuotesService).store([quote]);
  await service.updateMobileStatusLogs(job, 39, undefined, undefined, undefined, 3);
  await service.updateMobileStatusLogs(job, COST_CENTRE, undefined, undefined, undefined, 3);
  expect((await queued('mobile-status-log')).map(log => log['IsQuote'])).toEqual([1, 0]);
});

it('companies with statuses of their own get these', async () => {
  const onsiteOf = (CompanyID: number, ID: number) => fromServer(MobileStatus, { ID, Name: 'Onsite', CompanyID });
  await TestBed.inject(MobileStatusesService).store([onsiteOf(1, 51), onsiteOf(2, 52)]);
  at('08:02');
  await service.startWork(job, schedule);
  expect(await loggedStatuses()).toEqual([[`${DAY} 08:02:00`, 52]]);
});

describe('opening', () => {
  const withTwo = { ...record, Sections: sectionsOf(COST_CENTRE, 42) };
  const quoteOf = (changes: ServerRecord) => fromServer(Quote, { ...changes, Id: 5, IsQuote: true });

  it.each<[string, ProjectTS, Schedule | null, string, string[]]>([
    ['an activity', fromServer(Job, {}), scheduleOf({ ScheduleType: 4 }), '/project-times', ['schedule', 'moduleName']],
    ['a scheduled job', fromServer(Job, record), scheduleOf(), '/service-job-cards/41', ['projectInfo', 'schedule']],
    ['a job', fromServer(Job, record), null, '/service-job-cards/41', ['projectInfo', 'costCenter']],
    ['a larger job', fromServer(Job, { ...withTwo, Id: 6 }), null, '/service-job-overview', ['project']],
    ['a quote', quoteOf(record), null, '/service-quote-cards/41', ['projectInfo', 'costCenter']],
    ['a larger quote', quoteOf(withTwo), null, '/service-quote-overview', ['projectInfo']],
  ])('%s', async (_, project, scheduled, address, params) => {
    expect(await service.openProject(project, scheduled, null, DAY)).toBe(address);
    expect(TestBed.inject(NavParamsService).navParams).toMatchObject({ currentDate: DAY });
    expect(Object.keys(TestBed.inject(NavParamsService).navParams)).toEqual(expect.arrayContaining(params));
  });
});
