import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { onPhone } from '../../../testing/phone';
import { withServer } from '../../../testing/server';
import { EventService } from '../../base/basics/event.service';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { MobileStatusLog } from '../projects/mobile-status-log';
import { ProjectAsset } from '../projects/project-asset';
import { ProjectAudit } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { QuotesService } from '../projects/quotes.service';
import { RunningProjectService } from '../time/running-project.service';
import { Schedule } from '../time/schedule';
import { ScheduleBlock } from '../time/schedule-block';
import { ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { ScheduleMessagesService } from '../time/schedule-messages.service';
import { ScheduleRate } from '../time/schedule-rate';
import { ScheduleRatesService } from '../time/schedule-rates.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { SchedulesService } from '../time/schedules.service';
import { TravelRate } from '../time/travel-rate';
import { TravelRatesService } from '../time/travel-rates.service';
import { OpenCard } from './open-card';
import { OpenCardsService } from './open-cards.service';
import { TimeTravelService } from './time-travel.service';

const DAY = '2026-03-05';
const TRAVEL_RATE = 31;
const WORK_RATE = 41;
const OVERTIME = 42;
const VAN = 2;
const VALVE = 9001;

const at = (time: string) => vi.setSystemTime(new Date(`${DAY}T${time}`));
/** The server lists recorded time twice, as scheduled and as recorded. */
const worked = [false, true].map(IsJobCard => ({
  StartTime: `${DAY} 07:00`,
  EndTime: `${DAY} 08:00`,
  LabourTypeId: WORK_RATE,
  IsJobCard,
}));

let cards: OpenCardsService;
let toast: ReturnType<typeof vi.fn>;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  toast = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      UserService,
      { provide: NetworkService, useValue: { isOnline$: of(false) } },
      { provide: ToastService, useValue: { presentToast: toast } },
    ],
  });
  onPhone();
  at('10:00');
  await TestBed.inject(UserService).update({ defaultCompany: { id: 2 }, currentModule: 'SE' });
  await TestBed.inject(TimesheetConfigService).store([
    fromServer(TimesheetConfig, { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7, GeoStamping: 0 }),
  ]);
  await TestBed.inject(TravelRatesService).store([
    fromServer(TravelRate, { ID: TRAVEL_RATE, CompanyID: 2, IsDefault: true }),
  ]);
  await TestBed.inject(ScheduleRatesService).store(
    [WORK_RATE, OVERTIME].map(Id =>
      fromServer(ScheduleRate, { Id, CompanyId: 2, ShowInMobile: true, ActivityOnly: false }),
    ),
  );
  cards = TestBed.inject(OpenCardsService);
});
afterEach(() => void vi.useRealTimers());

const open = async (schedule: ServerRecord = {}, costCentre = 501): Promise<OpenCard> => {
  const Materials = [{ ItemID: VALVE, ItemName: 'Valve', Required: 10, UpdatedRequired: 8, Type: 1, Billable: true }];
  const Departments = { 501: { DepartmentID: 4, Materials }, 502: { DepartmentID: 4 } };
  const projectInfo = fromServer(Job, { Id: 1001, CompanyId: 2, Sections: { 500: { Departments } } });
  await TestBed.inject(JobsService).store([copyOf(projectInfo)]);
  return cards.open({
    projectInfo,
    schedule: fromServer(Schedule, {
      Date: DAY,
      ProjectId: 1001,
      AssociatedId: costCentre,
      ScheduleType: 3,
      ...schedule,
    }),
    currentDate: DAY,
    scheduleBlockId: null,
    tempData: {},
    hasEdits: true,
  });
};
const use = ({ schedule }: OpenCard, usedQty: number) => {
  const [known] = schedule.materialUsed;
  if (known) known.usedQty = usedQty;
  else schedule.materialUsed = [{ tarVEXId: VALVE, storageDeviceId: VAN, usedQty, enterpriseQty: 0 }];
};
const queued = async (kind: string) =>
  (await TestBed.inject(ApiMessageDbService).get())
    .filter(({ entityType }) => entityType === kind)
    .map(message => message.getBody() as ServerRecord);
const reportedTimes = async () =>
  (await queued('schedule')).flatMap(({ Blocks }) =>
    Blocks.map(({ StartTime, EndTime, LabourType }: ServerRecord) => [
      StartTime.slice(11),
      EndTime.slice(11),
      LabourType,
    ]),
  );
const reportedUse = async () => (await queued('stock-material')).map(({ Materials }) => Materials[0]?.Used);
const kept = () => TestBed.inject(RunningProjectService).get();
/** Publishes a change of the card, and waits until it is kept. */
const change = async () => {
  const storing = vi.spyOn(TestBed.inject(RunningProjectService), 'keep');
  TestBed.inject(EventService).publish('SAVE_CHANGES');
  await storing.mock.results.at(-1)!.value;
};

it('a saved card reports its time, and each material once', async () => {
  const card = await open({ Blocks: worked });
  use(card, 3);
  card.schedule.workOrderNotes = 'Valve replaced';
  await change();
  const before = card.schedule;
  expect(await Promise.all([card.save(), card.save()])).toEqual([true, true]);
  expect(card.hasEdits).toBe(false);
  expect(card.schedule).not.toBe(before);
  expect(await kept()).toBeNull();

  use(card, 4);
  expect(await card.save()).toBe(true);
  expect(await reportedUse()).toEqual([3, 1]);
  expect(await reportedTimes()).toEqual([['07:00', '08:00', WORK_RATE]]);
  expect(await TestBed.inject(SchedulesDbService).get()).toMatchObject([
    { draft: true, workOrderNotes: 'Valve replaced', materialUsed: [{ usedQty: 4, enterpriseQty: 4 }] },
  ]);
  const job = await TestBed.inject(JobsService).getBytarVEXId(1001);
  expect(job!.getCostCenterById(501)!.materials).toMatchObject([{ updatedRequired: 4 }]);
});

it('time that was taken back on a card is gone, and no other time takes its place', async () => {
  const card = await open({ Blocks: worked });
  expect(await card.save()).toBe(true);
  await TestBed.inject(ApiMessageDbService).delete();
  Object.assign(card.schedule, { jobcardBlocks: [], scheduleBlocks: [] });
  expect(await card.save()).toBe(true);
  expect(await queued('schedule')).toMatchObject([{ Blocks: [] }]);
});

it.each<[string, ServerRecord | null, [string, string, number]]>([
  ['a step', null, ['10:00', '10:15', WORK_RATE]],
  ['the work so far', { isWork: true, labourTypeId: OVERTIME }, ['08:30', '10:00', OVERTIME]],
])('notes on a cost centre that nobody scheduled report %s', async (_, recording, expected) => {
  const card = await open();
  const recordings = TestBed.inject(ScheduleBlockTSService);
  const start = { date: DAY, startTime: `${DAY} 08:30`, actualStartDate: DAY, actualStartTime: '08:31:20' };
  if (recording) await recordings.store({ ...start, ...recording, schedule: card.schedule });
  for (const note of ['Valve replaced', 'Valve replaced, and tested']) {
    card.schedule.workOrderNotes = note;
    expect(await card.save()).toBe(true);
  }
  expect(await reportedTimes()).toEqual([expected]);
  expect(await recordings.onIsRecording()).toBe(!!recording);
});

it('notes on planned work go at once, and its time only with the finish', async () => {
  const planned = { StartTime: `${DAY} 10:00`, EndTime: `${DAY} 12:00`, LabourTypeId: WORK_RATE };
  const card = await open({ Id: 7001, Blocks: [planned] });
  card.schedule.workOrderNotes = 'No parking at the front';
  expect(await card.save()).toBe(true);
  expect(await reportedTimes()).toEqual([]);
  expect(await queued('stock-material')).toMatchObject([{ WorkNotes: 'No parking at the front' }]);
  expect(await TestBed.inject(SchedulesDbService).get()).toMatchObject([
    { draft: true, isWaiting: false, jobcardBlocks: [] },
  ]);
  at('12:00');
  expect(await card.save()).toBe(true);
  expect(await reportedTimes()).toEqual([]);
  const finish = { statusId: 1, submitRunningBlock: false };
  await TestBed.inject(TimeTravelService).stopWork(card.projectInfo, card.schedule, finish);
  expect(await reportedTimes()).toEqual([['10:00', '12:00', WORK_RATE]]);
});

it.each([
  ['queued', ApiMessageDbService, 'storeMessages'],
  ['stored', SchedulesDbService, 'storeCard'],
] as const)('a card that can’t be %s stays as it is, and is reported once in the end', async (_, table, write) => {
  const card = await open({ Blocks: worked });
  use(card, 3);
  const writing = vi.spyOn(TestBed.inject<Record<string, () => Promise<void>>>(table as never), write);
  writing.mockRejectedValueOnce(new Error('The disk is full'));
  expect(await card.save()).toBe(false);
  expect(toast).toHaveBeenCalledOnce();
  expect(card).toMatchObject({ hasEdits: true, schedule: { materialUsed: [{ usedQty: 3 }] } });
  expect(await kept()).toMatchObject({ date: DAY, schedule: { materialUsed: [{ usedQty: 3 }] } });

  // The queue may have sent meanwhile what it had.
  const sent = await reportedUse();
  await TestBed.inject(ApiMessageDbService).delete();
  expect(await card.save()).toBe(true);
  expect([...sent, ...(await reportedUse())].reduce((sum, used) => sum + used, 0)).toBe(3);
  expect(await kept()).toBeNull();
});

it('a card that the end of the app interrupted comes back on its day, and reports no material twice', async () => {
  expect(await cards.getInterrupted()).toBeUndefined();
  const card = await open({ Blocks: worked });
  card.currentDate = '2026-03-04';
  card.schedule.workOrderNotes = 'Valve replaced';
  use(card, 3);
  await change();
  // The app ends while it saves the card: this much is done.
  await TestBed.inject(TimeTravelService).submitCard(card.projectInfo, copyOf(card.schedule));
  const audit = { auditId: 5, beforeAfter: 1, status: 20 } as ProjectAudit;
  const asset = { id: 'pump', tarVEXId: 80 } as ProjectAsset;
  await TestBed.inject(JobsService).changeStored({}, job => {
    job.auditCompletions.push(audit);
    // The asset and the order have come from the server since.
    job.getCostCenters()[0].assets = [asset];
    job.getCostCenters()[0].purchaseOrders = [{ orderNo: 3318 }];
  });

  const params = (await cards.getInterrupted())!;
  expect(params.projectInfo).toMatchObject({ auditCompletions: [audit] });
  expect(params.projectInfo.getProjectAssets()).toEqual([asset]);
  expect(params.projectInfo.getCostCenterPurchaseOrders(501)).toEqual([{ orderNo: 3318 }]);
  expect(params.currentDate).toBe('2026-03-04');
  expect(params.projectInfo).toBeInstanceOf(Job);
  cards.close(card);
  const again = await cards.openWith(params);
  expect(again.hasEdits).toBe(true);
  expect(again.schedule.workOrderNotes).toBe('Valve replaced');
  await TestBed.inject(ApiMessageDbService).delete();
  await again.save();
  expect(await reportedUse()).toEqual([0]);
});

it('a card that is opened for a cost centre shows what is known of its day, and no activity of the same number', async () => {
  const { projectInfo } = await open();
  const costCenter = projectInfo.getCostCenterById(501);
  const stored = (more: ServerRecord) =>
    fromServer(Schedule, { Date: '2026-03-04', ProjectId: 1001, AssociatedId: 501, ScheduleType: 3, ...more });
  await TestBed.inject(SchedulesDbService).store([
    stored({ Id: 7000, ScheduleType: 4, ProjectId: null, WorkOrderNotes: 'Toolbox talk' }),
    stored({ Id: 7001, WorkOrderNotes: 'Valve replaced' }),
  ]);
  const onDay = async (currentDate: string) =>
    (await cards.openWith({ projectInfo, costCenter, currentDate })).schedule;
  expect(await onDay('2026-03-04')).toMatchObject({ tarVEXId: 7001, workOrderNotes: 'Valve replaced' });
  expect(await onDay(DAY)).toMatchObject({ tarVEXId: null, date: DAY, projectId: 1001, associatedId: 501 });
});

it('a card that is opened again has the travel before the work that goes on, and the time that was entered since', async () => {
  const card = await open();
  const { projectInfo } = card;
  const timeTravel = TestBed.inject(TimeTravelService);
  at('08:00');
  await timeTravel.startTravel(projectInfo, card.schedule);
  at('08:30');
  await timeTravel.startWork(projectInfo, card.schedule);
  await TestBed.inject(SchedulesDbService).store([
    fromServer(Schedule, { Date: DAY, ProjectId: 1001, AssociatedId: 501, ScheduleType: 3, Blocks: worked }),
  ]);
  const costCenter = projectInfo.getCostCenterById(501);
  const again = await cards.openWith({ projectInfo, costCenter, currentDate: DAY });
  expect(again.schedule.scheduleBlocks).toMatchObject([
    { startTime: `${DAY} 07:00`, labourTypeId: WORK_RATE },
    { startTime: `${DAY} 08:00`, endTime: `${DAY} 08:30`, labourTypeId: TRAVEL_RATE },
  ]);
  expect(await cards.getRunning(again)).toMatchObject({ isWork: true });
});

it('typed time is kept with its card before "Done", and is gone once it is discarded', async () => {
  const card = Object.assign(await open(), { hasEdits: false, scheduleBlockId: 'visit' });
  const typed = Object.assign(new ScheduleBlock(), { associatedId: 501, labourTypeId: WORK_RATE });
  typed.setStartTime(`${DAY} 22:30`);
  typed.setEndTime('2026-03-06 01:15');
  await cards.keepTimes(typed);
  const parts = [{ startTime: `${DAY} 22:30` }, { endTime: '2026-03-06 01:15' }];
  expect(await kept()).toMatchObject({ scheduleBlockID: 'visit', schedule: { scheduleBlocks: parts } });
  expect(card.schedule.scheduleBlocks).toEqual([]);
  await cards.keepTimes(null);
  expect(await kept()).toBeNull();
  // "Done" has put other time into the schedule.
  TestBed.inject(SchedulesService).addScheduleBlockToExistingSchedule(typed, card.schedule);
  card.schedule.draft = true;
  await cards.keepTimes(null);
  expect(await kept()).toMatchObject({ schedule: { scheduleBlocks: [{ startTime: `${DAY} 22:30` }] } });
});

it('only the topmost card is kept after a change, and the card below it is kept again once that closes', async () => {
  const beneath = await open();
  await change();
  const topmost = await open({}, 502);
  await change();
  expect(await kept()).toMatchObject({ schedule: { associatedId: 502 } });
  const { projectInfo, tempData } = topmost;
  expect(TestBed.inject(JobsService)).toMatchObject({ projectInfo, tempData });
  await cards.forget(topmost);
  cards.close(topmost);
  expect(TestBed.inject(JobsService).projectInfo).toBe(beneath.projectInfo);
  expect(await kept()).toMatchObject({ schedule: { associatedId: 501 } });
  await cards.forget(beneath);
  expect(await kept()).toBeNull();
});

it('a card that was interrupted opens as it was left on every way to it, whichever others are looked at before', async () => {
  const left = await open({ Blocks: worked });
  left.schedule.workOrderNotes = 'Valve replaced';
  await change();
  cards.close(left);
  const { projectInfo } = left;
  const openAt = (id: number) =>
    cards.openWith({ projectInfo, costCenter: projectInfo.getCostCenterById(id), currentDate: DAY });
  const other = await openAt(502);
  expect(other).toMatchObject({ hasEdits: false, schedule: { workOrderNotes: null } });
  await cards.forget(other);
  other.hasEdits = true;
  other.schedule.workOrderNotes = 'Tap replaced';
  await change();
  cards.close(other);
  for (const [id, workOrderNotes] of [
    [501, 'Valve replaced'],
    [502, 'Tap replaced'],
  ] as const) {
    const again = await openAt(id);
    expect(again).toMatchObject({ hasEdits: true, schedule: { workOrderNotes } });
    await cards.discard(again);
    cards.close(again);
  }
  expect(await kept()).toBeNull();
});

it.each([
  ['Travel', 1],
  ['Typed time', 0],
])('%s that is discarded while the work goes on is not reported', async (_, which) => {
  const card = await open();
  const timeTravel = TestBed.inject(TimeTravelService);
  at('08:00');
  await timeTravel.startTravel(card.projectInfo, card.schedule);
  const byHand = { startTime: `${DAY} 06:00`, endTime: `${DAY} 07:00`, labourTypeId: OVERTIME, isJobCard: true };
  const schedules = TestBed.inject(SchedulesService);
  schedules.addScheduleBlockToExistingSchedule(Object.assign(new ScheduleBlock(), byHand), card.schedule);
  at('08:30');
  await timeTravel.startWork(card.projectInfo, card.schedule);
  schedules.deleteTimeBlock(card.schedule, card.schedule.scheduleBlocks[which].id);
  at('09:30');
  await timeTravel.stopWork(card.projectInfo, card.schedule, { statusId: 1, submitRunningBlock: true });
  const left = [
    ['06:00', '07:00', OVERTIME],
    ['08:00', '08:30', TRAVEL_RATE],
  ].filter((_, at) => at !== which);
  expect(await reportedTimes()).toEqual([...left, ['08:30', '09:30', WORK_RATE]]);
});

it('travel stays with the work if the company has no rate for it', async () => {
  await TestBed.inject(TravelRatesService).delete();
  const card = await open();
  const timeTravel = TestBed.inject(TimeTravelService);
  at('08:00');
  await timeTravel.startTravel(card.projectInfo, card.schedule, { date: DAY });
  at('08:30');
  await timeTravel.startWork(card.projectInfo, card.schedule);
  await cards.discard(card);
  expect(card.schedule.jobcardBlocks).toMatchObject([{ startTime: `${DAY} 08:00`, endTime: `${DAY} 08:30` }]);
});

it('work takes the place of the nearest planned time, from wherever its card was opened', async () => {
  const Blocks = ['08:00', '11:00', '14:00'].map(time => ({
    StartTime: `${DAY} ${time}`,
    EndTime: `${DAY} ${time.replace(':00', ':30')}`,
    LabourTypeId: OVERTIME,
  }));
  const { projectInfo } = await open();
  await TestBed.inject(SchedulesDbService).store([
    fromServer(Schedule, { Date: DAY, ProjectId: 1001, AssociatedId: 501, ScheduleType: 3, Blocks }),
  ]);
  const costCenter = projectInfo.getCostCenterById(501);
  at('11:45');
  const { schedule, scheduleBlockId } = await cards.openWith({ projectInfo, costCenter, currentDate: DAY });
  const timeTravel = TestBed.inject(TimeTravelService);
  await timeTravel.startWork(projectInfo, schedule, { date: DAY, scheduleBlockId });
  at('12:45');
  await timeTravel.stopWork(projectInfo, schedule, { statusId: 1, submitRunningBlock: true });
  expect(await reportedTimes()).toEqual([['11:45', '12:45', WORK_RATE]]);
  const [stored] = await TestBed.inject(SchedulesDbService).get();
  expect(stored.getPlannedBlocks().map(({ startTimeHHmm }) => startTimeHHmm)).toEqual(['08:00', '14:00']);
});

it('discarding brings back what is stored, but for the travel before the work that goes on', async () => {
  const card = await open();
  const timeTravel = TestBed.inject(TimeTravelService);
  at('08:00');
  await timeTravel.startTravel(card.projectInfo, card.schedule);
  at('08:30');
  await timeTravel.startWork(card.projectInfo, card.schedule);
  at('09:00');
  card.schedule.workOrderNotes = 'Wrong job';
  use(card, 3);
  card.projectInfo.jobNotes = 'Wrong job';
  await change();
  await cards.discard(card);
  expect(card).toMatchObject({
    hasEdits: false,
    projectInfo: { jobNotes: '' },
    schedule: { workOrderNotes: null, materialUsed: [], jobcardBlocks: [{ labourTypeId: TRAVEL_RATE }] },
  });
  expect(await kept()).toBeNull();
  expect(await cards.getRunning(card)).toMatchObject({ isWork: true });
});

const openQuote = async (schedule: ServerRecord = {}) => {
  const Departments = { 601: { DepartmentName: 'Kitchen' }, 602: { DepartmentName: 'Bathroom' } };
  const record = { Id: 2001, CompanyId: 2, IsQuote: true, Sections: { 600: { Departments } } };
  await TestBed.inject(QuotesService).store([fromServer(Quote, record)]);
  const card = await open({ ProjectId: 2001, ScheduleType: 2, ...schedule }, 601);
  card.projectInfo = fromServer(Quote, record);
  return card;
};
const storedQuote = async () => (await TestBed.inject(QuotesService).getBytarVEXId(2001))!;

it('what the server made of a quote reaches its card and the phone, and no work on it is lost', async () => {
  const beneath = await openQuote();
  const card = await openQuote();
  await TestBed.inject(QuotesService).changeStored({}, quote => {
    quote.addMobileStatusLog(601, Object.assign(new MobileStatusLog(), { statusId: 11 }));
    quote.jobNotes = 'Key at the bar';
  });
  const Departments = { 601: { DepartmentName: 'New kitchen' } };
  await cards.takeOver(fromServer(Quote, { Id: 2001, IsQuote: true, Sections: { 600: { Departments } } }));
  expect(beneath.projectInfo).toBe(card.projectInfo);
  for (const quote of [card.projectInfo, await storedQuote()]) {
    expect(quote.jobNotes).toBe('Key at the bar');
    expect(quote.getCostCenters()).toMatchObject([{ name: 'New kitchen', mobileStatusLogs: [{ statusId: 11 }] }]);
  }
});

it('a quote that could not be read again stays marked, in its card and on the phone, until it has been read', async () => {
  const card = await openQuote();
  for (const isOutdated of [true, undefined]) {
    await cards.takeOver(Object.assign(fromServer(Quote, { Id: 2001, IsQuote: true }), { isOutdated }));
    expect([card.projectInfo.isOutdated, (await storedQuote()).isOutdated]).toEqual([isOutdated, isOutdated]);
  }
});

it('a quote is stored with each change while its card shows, and is a draft only as long as something waits', async () => {
  const card = await openQuote();
  const publish = (notes: string) => {
    Object.assign(card.projectInfo, { notes, draft: true });
    TestBed.inject(EventService).publish('SAVE_CHANGES');
  };
  card.isShown = true;
  publish('Two taps');
  await vi.waitFor(async () => expect(await storedQuote()).toMatchObject({ notes: 'Two taps', draft: false }));
  // A page of prices lies over the finished card.
  card.isShown = false;
  await cards.forget(card);
  publish('Three taps');
  expect((await storedQuote()).notes).toBe('Two taps');
  expect(await kept()).toBeNull();
});

it('the card of a quote reports its time on one card, even past midnight', async () => {
  const card = await openQuote();
  expect(await card.save()).toBe(true);
  expect(await reportedTimes()).toEqual([]);
  const overnight = [
    { StartTime: `${DAY} 23:00`, EndTime: '2026-03-06 00:00', LabourTypeId: TRAVEL_RATE, IsJobCard: true },
    { StartTime: '2026-03-06 00:00', EndTime: '2026-03-06 00:30', LabourTypeId: TRAVEL_RATE, IsJobCard: true },
  ];
  vi.setSystemTime(new Date('2026-03-06T00:45'));
  const next = await openQuote({ Blocks: overnight });
  expect(await next.save()).toBe(true);
  expect(await queued('schedule')).toMatchObject([{ JobCardDate: DAY, Blocks: [{}, {}] }]);
});

it.each([
  ['a quote', true, false, {}, true],
  ['a quote with something to save', true, true, {}, false],
  ['a quote with recorded time', true, false, { Blocks: worked }, false],
  ['a job, made of a quote', false, false, {}, false],
])('whether a card without its cost centre closes: %s', async (_, isQuote, hasEdits, schedule, isDeleted) => {
  const card = await open(schedule, 503);
  Object.assign(card, { hasEdits });
  card.projectInfo.isQuote = isQuote;
  expect(await cards.isDeleted(card)).toBe(isDeleted);
});

it('materials whose upload is discarded can be entered again, and what follows them still arrives', async () => {
  TestBed.inject(ScheduleMessagesService);
  const card = await open({ Blocks: worked });
  for (const valves of [2, 5]) {
    use(card, valves);
    expect(await card.save()).toBe(true);
  }
  use(card, 6);
  card.hasEdits = true;
  TestBed.inject(EventService).publish('SAVE_CHANGES');
  const counts = async () => {
    const stored = await TestBed.inject(SchedulesDbService).get({ filters: { date: DAY }, returnFirst: true });
    return [card.schedule, stored!].map(({ materialUsed: [use] }) => [use?.usedQty, use?.enterpriseQty]);
  };
  const needed = async () => {
    const jobs = [card.projectInfo, (await TestBed.inject(JobsService).getBytarVEXId(1001))!];
    return jobs.map(job => job.getCostCenterById(501)!.materials[0].updatedRequired);
  };
  expect(await needed()).toEqual([3, 3]);
  const filters = { entityType: 'stock-material' } as const;
  const [first, second] = await TestBed.inject(ApiMessageDbService).get({ filters });
  await TestBed.inject(TimeSheetAPIMessageService).discard(first);
  expect(await counts()).toEqual([
    [4, 3],
    [3, 3],
  ]);
  expect(await queued('stock-material')).toMatchObject([{ Materials: [{ Used: 3 }] }]);
  await TestBed.inject(TimeSheetAPIMessageService).discard(second);
  expect(await counts()).toEqual([
    [1, 0],
    [undefined, undefined],
  ]);
  expect(await needed()).toEqual([8, 8]);
  // The same holds after a restart.
  cards.close(card);
  const { schedule } = await cards.openWith(card);
  expect(schedule.materialUsed).toMatchObject([{ usedQty: 1, enterpriseQty: 0 }]);
});
