import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { AlertService } from '../../base/basics/alert.service';
import { EventService } from '../../base/basics/event.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { registerMessageHandlers } from '../../message-handlers';
import { TimesheetEmployee } from '../company/timesheet-employee';
import { TimesheetEmployeesService } from '../company/timesheet-employees.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTimes } from './project-times.service';
import { Schedule } from './schedule';
import { ScheduleMessagesService } from './schedule-messages.service';
import { SchedulesDbService } from './schedules-db.service';
import { SchedulesService } from './schedules.service';
import { StoppedRecordingsService } from './stopped-recordings.service';
import { TimeSelectionUtils } from './time-selection-utils.service';

const DAY = '2026-03-05';
const JOB = 1004;
const COST_CENTRE = 10041;
const VAN = 3;
const VALVE = 9;
const OFFICE = { companyId: 0, customerName: 'Harbour Cafe' };

const block = (from: string, to: string) => ({
  StartTime: `${DAY} ${from}`,
  EndTime: `${DAY} ${to}`,
  LabourTypeId: 31,
});
/** A schedule as the server sends it. It lists recorded time twice, as scheduled and as recorded. */
const record = (to: string, valves = 0) => ({
  Id: 77,
  Date: DAY,
  ProjectId: JOB,
  AssociatedId: COST_CENTRE,
  ScheduleType: 3,
  MaterialsUsed: valves ? [{ StockItemID: VALVE, Quantity: valves, StorageDeviceID: VAN }] : [],
  Blocks: [false, true].map(IsJobCard => ({ ...block('08:00', to), IsJobCard })),
});
const project = (left: number) => ({
  Id: JOB,
  Sections: { 1: { Departments: { [COST_CENTRE]: { Materials: [{ ItemID: VALVE, UpdatedRequired: left }] } } } },
});

let messages: ApiMessageService;
let schedules: SchedulesDbService;
let jobs: JobsService;
let schedule: Schedule;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer(), TimeSelectionUtils, ProjectTimes] });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  TestBed.runInInjectionContext(registerMessageHandlers);
  messages = TestBed.inject(ApiMessageService);
  schedules = TestBed.inject(SchedulesDbService);
  jobs = TestBed.inject(JobsService);
  await jobs.store(Object.assign(fromServer(Job, project(6)), { draft: true }));
  // The schedule was made on this phone, and the server doesn't know it yet.
  schedule = Object.assign(fromServer(Schedule, record('10:00')), { tarVEXId: null });
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

/** Saves the schedule as pages do: the change is queued first, and then stored. */
async function save(...kinds: ('schedule' | 'stock-material')[]): Promise<void> {
  schedule.draft = true;
  await messages.createMessage(kinds.map(entityType => ({ entityObj: schedule, entityType })));
  if (kinds.includes('stock-material')) for (const used of schedule.materialUsed) used.enterpriseQty = used.usedQty;
  await schedules.updateMultiple([schedule]);
}
const use = (usedQty: number) => {
  const [known] = schedule.materialUsed;
  schedule.materialUsed = [
    { tarVEXId: VALVE, storageDeviceId: VAN, enterpriseQty: known?.enterpriseQty ?? 0, usedQty },
  ];
};

const stored = async () => (await schedules.getById(schedule.id))!;
const isJobDraft = async () => (await jobs.getBytarVEXId(JOB))!.draft;
const queued = async () => (await TestBed.inject(ApiMessageDbService).get()).length;
/** The request for what others have put on the card. It comes before time or a report is sent. */
const question = () => nextRequest(`/serviceAgenda/?date=${DAY}&module=TS&appVersion=`);
/** The request for the notes of a colleague. It comes before time is reported for him. */
const questionOfOthers = () =>
  vi.waitFor(() =>
    TestBed.inject(HttpTestingController).expectOne(({ url }) =>
      url.includes(
        `/otherTechniciansTimes/?module=TS&projectID=${JOB}&date=${DAY}&costcentreID=${COST_CENTRE}&isQuote=false`,
      ),
    ),
  );
const time = async () => {
  (await question()).flush(null);
  return nextRequest('/jobCards/?module=TS&appVersion=');
};
const bareReport = () => nextRequest('/updateJobCard/?module=SE&appVersion=');
const report = async () => {
  (await question()).flush(null);
  return bareReport();
};
const whenAllIsSent = () => vi.waitFor(async () => expect(await queued()).toBe(0));

describe('a schedule that was sent', () => {
  it('takes the id that the server gives', async () => {
    await save('schedule');
    (await time()).flush(77);
    await whenAllIsSent();
    expect(await stored()).toMatchObject({ tarVEXId: 77, draft: false });
    expect(await isJobDraft()).toBe(false);
  });

  const visit = block('13:00', '15:00');

  it.each([
    ['keeps a visit that the server drops', [visit], [], ['13:00']],
    ['keeps a visit that the server had dropped before the app ended', [], [], ['13:00']],
    ['keeps a visit if the server can’t tell whether it has dropped it', [visit], undefined, ['13:00']],
    ['loses a visit that the office takes back', [visit], [visit], []],
  ])('%s', async (_, before, after, expected) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T12:00`) });
    const Schedules = (planned: object[]) => {
      const listed = record('10:00');
      return [{ ...listed, Id: 77, Blocks: [...listed.Blocks, ...planned] }];
    };
    schedule = fromServer(Schedule, Schedules([visit])[0]);
    if (!before.length) await TestBed.inject(IdempotencyKeysDbService).reserve('tried');
    await messages.createMessage({ entityObj: schedule, entityType: 'schedule', messageId: 'tried' });
    await schedules.updateMultiple([schedule]);
    (await question()).flush({ Schedules: Schedules(before) });
    (await nextRequest('/jobCards/?module=TS&appVersion=')).flush(77);
    if (after) (await question()).flush({ Schedules: Schedules(after) });
    else refuse(await question(), 500);
    await whenAllIsSent();
    // A page that has stayed open stores the schedule as it was sent.
    await schedules.updateMultiple([schedule]);
    const refresh = () => schedules.replaceDays([fromServer(Schedule, Schedules([])[0])], DAY, DAY, performance.now());
    for (let refreshes = 0; refreshes < 2; refreshes++) await refresh();
    const left = async () => {
      const card = await stored();
      return [card.draft, ...card.getPlannedBlocks().map(({ startTimeHHmm }) => startTimeHHmm)];
    };
    expect(await left()).toEqual([expected.length > 0, ...expected]);

    vi.setSystemTime(new Date('2026-03-13T08:00'));
    await schedules.replaceDays([], '2026-03-13', '2026-03-13', performance.now());
    expect(await left()).toEqual([false, ...expected]);
    await refresh();
    expect(await left()).toEqual([false]);
    vi.useRealTimers();
  });

  it('of an activity takes its id, too', async () => {
    Object.assign(schedule, { scheduleType: 4, projectId: null, associatedId: 51 });
    await save('schedule');
    (await time()).flush(78);
    await whenAllIsSent();
    expect(await stored()).toMatchObject({ tarVEXId: 78, draft: false });
  });

  it('keeps the time that was recorded after all earlier time had been deleted', async () => {
    const { scheduleBlocks } = schedule;
    schedule.scheduleBlocks = schedule.jobcardBlocks = [];
    await save('schedule');
    refuse(await time(), 500);
    await vi.waitFor(() => expect(TestBed.inject(TimeSheetAPIMessageService).isTimesheetSyncFailed).toBe(true));
    schedule = Object.assign(fromServer(Schedule, record('10:00')), { tarVEXId: null, scheduleBlocks });
    await save('schedule');
    // The server may have booked the deletion before it failed.
    (await time()).flush(77);
    const last = await time();
    expect(last.request.body.Blocks).toHaveLength(1);
    last.flush(77);
    await whenAllIsSent();
    expect(await stored()).toMatchObject({ tarVEXId: 77, draft: false });
  });

  it('does not come back once all its time is deleted', async () => {
    await save('schedule');
    const first = await time();
    schedule.scheduleBlocks = schedule.jobcardBlocks = [];
    await save('schedule');
    first.flush(77);
    const deletion = await time();
    const download = (askedAt: number) => schedules.updateAPIData([record('10:00')], false, Schedule, askedAt);
    await download(performance.now());
    expect(await schedules.getCount()).toBe(0);
    const askedAt = performance.now();
    deletion.flush(77);
    await whenAllIsSent();
    await download(askedAt);
    expect(await schedules.getCount()).toBe(0);
  });

  it('is deleted in the end, even if the server first refused that and listed it again', async () => {
    await schedules.store([fromServer(Schedule, record('10:00'))]);
    schedule.scheduleBlocks = schedule.jobcardBlocks = [];
    await save('schedule');
    refuse(await time(), 422, { errors: [{ code: 216, message: 'Refused' }] });
    const queue = TestBed.inject(TimeSheetAPIMessageService);
    await vi.waitFor(() => expect(queue.isTimesheetSyncFailed).toBe(true));
    await schedules.updateAPIData([record('10:00')], false, Schedule, performance.now());
    expect(await schedules.getCount()).toBe(1);
    await queue.autoRetryFailedMessages();
    (await time()).flush(77);
    await whenAllIsSent();
    expect(await schedules.getCount()).toBe(0);
  });

  it('keeps the plan when time is discarded that the server never took', async () => {
    const [planned] = fromServer(Schedule, { ...record('10:00'), Blocks: [block('13:00', '15:00')] }).scheduleBlocks;
    schedule.scheduleBlocks.push(planned);
    const saveInVain = async () => {
      await save('schedule');
      refuse(await time(), 422, { errors: [{ code: 216 }] });
      const getFirst = async () => (await TestBed.inject(ApiMessageDbService).get())[0];
      await vi.waitFor(async () => expect((await getFirst()).backgroundSyncStatusTS).toBe('ignore'));
      return getFirst();
    };
    await saveInVain();
    Object.assign(schedule, { scheduleBlocks: [planned], jobcardBlocks: [] });
    const refused = await saveInVain();
    expect(await queued()).toBe(2);
    await TestBed.inject(TimeSheetAPIMessageService).discard(refused);
    expect(await queued()).toBe(0);
    expect((await stored()).draft).toBe(false);
  });

  it('keeps what was changed while it was on its way', async () => {
    await save('schedule');
    const first = await time();
    schedule.scheduleBlocks[0].setEndTime(`${DAY} 11:30`);
    schedule.jobcardBlocks = schedule.scheduleBlocks;
    await save('schedule');
    first.flush(77);
    const second = await time();
    expect(await stored()).toMatchObject({ tarVEXId: 77, draft: true, jobcardBlocks: [{ endTime: `${DAY} 11:30` }] });
    expect(await isJobDraft()).toBe(true);
    second.flush(77);
    await whenAllIsSent();
    expect(await stored()).toMatchObject({ draft: false, jobcardBlocks: [{ endTime: `${DAY} 11:30` }] });
  });

  it('is what the server holds once the payroll is closed, and the technician is told', async () => {
    Object.assign(TestBed.inject(UserService), { getTimeFormat: async () => 'hh:mm a' });
    const alert = vi.spyOn(TestBed.inject(AlertService), 'present').mockResolvedValue();
    schedule.projectInfo = { companyId: 0, customerName: 'Harbour Cafe' };
    const jack = fromServer(TimesheetEmployee, { Id: 23, Name: 'Jack Murray' });
    await TestBed.inject(TimesheetEmployeesService).store([jack]);
    await save('schedule');
    const [{ id }] = schedule.jobcardBlocks;
    const locked = { isPayRollLocked: true, scheduleID: 77, Project: project(2) };
    (await time()).flush({ ...locked, Schedule: record('09:00') });
    await whenAllIsSent();
    await messages.createMessage([{ entityObj: Object.assign(copyOf(schedule), { duplicateEmployeeID: 23 }) }]);
    (await questionOfOthers()).flush(null);
    (await nextRequest('/jobCards/?module=TS&appVersion=')).flush({ ...locked, Schedule: record('06:00') });
    await whenAllIsSent();
    const { tarVEXId, draft, jobcardBlocks, scheduleBlocks } = await stored();
    expect({ tarVEXId, draft }).toEqual({ tarVEXId: 77, draft: false });
    for (const [own] of [jobcardBlocks, scheduleBlocks])
      expect(own).toMatchObject({ id, scheduleId: schedule.id, endTime: `${DAY} 09:00` });
    expect((await jobs.getBytarVEXId(JOB))!.getCostCenterById(COST_CENTRE)!.materials[0].updatedRequired).toBe(2);
    await vi.waitFor(() => expect(alert).toHaveBeenCalled(), 5000);
    expect(alert.mock.calls.map(([{ message }]) => message!.split('\n').slice(1))).toEqual([
      ['Harbour Cafe, 05/03/2026', '08:00 am - 10:00 am', 'Jack Murray: 08:00 am - 10:00 am'],
    ]);
  });
});

it.each<[string, (question: TestRequest) => void, string | null]>([
  [
    'leaves him his notes',
    question => question.flush({ TechnicianSchedules: [{ id: 23, workNotes: 'Gate 12', scheduleBlocks: [] }] }),
    'Gate 12',
  ],
  ['goes out if they can’t be read', question => refuse(question, 403), null],
])('time that is reported for a colleague %s', async (_, answer, notes) => {
  await messages.createMessage([
    { entityObj: Object.assign(schedule, { duplicateEmployeeID: 23, moduleName: 'TS', workOrderNotes: null }) },
  ]);
  answer(await questionOfOthers());
  const { request } = await nextRequest('/jobCards/?module=TS&appVersion=');
  expect(request.body).toMatchObject({ DuplicateEmployeeID: 23, WorkNotes: notes });
});

describe('a card that others report on, too', () => {
  const blocks = (...times: string[]) =>
    times.map(text => {
      const [from, to] = text.split('-');
      return block(from, to);
    });
  const card = (...times: string[]) => ({
    ...record('10:00'),
    Blocks: [false, true].flatMap(IsJobCard => blocks(...times).map(one => ({ ...one, IsJobCard }))),
  });
  const open = async (...times: string[]) => {
    schedule = fromServer(Schedule, card(...times));
    await schedules.store([schedule]);
  };
  /** Submits the card with `times` while the server has those of `there`. Gives the times that are sent. */
  async function submit(times: string[], there: string[]): Promise<string[]> {
    const { scheduleBlocks, jobcardBlocks } = fromServer(Schedule, card(...times));
    Object.assign(schedule, { scheduleBlocks, jobcardBlocks, draft: true });
    await TestBed.inject(SchedulesService).submitSchedules([schedule], OFFICE, 'TS');
    (await question()).flush({ Schedules: [card(...there)], ActivitySchedules: null });
    const sent = await nextRequest('/jobCards/?module=TS&appVersion=');
    sent.flush(77);
    await whenAllIsSent();
    return sent.request.body.Blocks.map(({ StartTime, EndTime }: ServerRecord) =>
      [StartTime, EndTime].map(text => text.slice(11)).join('-'),
    ).sort();
  }

  it.each<[string, string[], string[], string[], string[]]>([
    [
      'the time that a colleague has reported for the technician',
      ['08:00-09:00'],
      ['08:00-09:00', '10:00-11:00'],
      ['08:00-09:00', '13:00-15:00'],
      ['08:00-09:00', '10:00-11:00', '13:00-15:00'],
    ],
    ['no hour twice', [], ['08:00-10:00'], ['09:00-12:00'], ['08:00-12:00']],
    [
      'what the office has corrected, and without what it has discarded',
      ['06:00-07:00', '08:00-12:00'],
      ['06:00-07:00', '08:00-12:00', '13:00-14:00'],
      ['08:00-11:00'],
      ['08:00-11:00', '13:00-14:00'],
    ],
    [
      'nothing that the technician has discarded',
      ['08:00-09:00', '10:00-11:00'],
      ['10:00-11:00'],
      ['08:00-09:00', '10:00-11:00'],
      ['10:00-11:00'],
    ],
  ])('is sent with %s', async (_, before, own, there, expected) => {
    await open(...before);
    expect(await submit(own, there)).toEqual(expected);
    // The schedule is no draft any more, so the next download brings what others have changed.
    expect((await stored()).draft).toBe(false);
  });

  it('keeps a correction of time that was sent before', async () => {
    await open();
    await submit(['08:00-12:00'], []);
    expect(await submit(['08:00-11:00'], ['08:00-12:00', '13:00-14:00'])).toEqual(['08:00-11:00', '13:00-14:00']);
  });

  it('keeps a correction of time that a colleague has gone on from', async () => {
    await open();
    const there = await submit(['08:00-12:00'], ['12:00-13:00']);
    expect(await submit(['08:00-11:00'], there)).toEqual(['08:00-11:00', '12:00-13:00']);
  });

  it('keeps what the office has added to its notes meanwhile, and nothing that the technician has corrected', async () => {
    const wakeUp = vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue();
    schedule = fromServer(Schedule, { ...record('10:00'), WorkOrderNotes: 'Ring first' });
    for (const note of ['Ring first<br>Seel', 'Ring first<br>Seal']) {
      schedule.workOrderNotes = note;
      await TestBed.inject(SchedulesService).submitSchedules([schedule], OFFICE, 'TS');
      await save('stock-material');
    }
    wakeUp.mockRestore();
    void TestBed.inject(TimeSheetAPIMessageService).setIsMessageAvailable(true);
    const answer = async (WorkOrderNotes: string, request: typeof report) => {
      (await question()).flush({ Schedules: [{ ...record('10:00'), WorkOrderNotes }] });
      const sent = await request();
      sent.flush(77);
      return sent.request.body.WorkNotes;
    };
    // The second message with the time has replaced the first, and so comes after the first report.
    const first = await answer('Ring first<br>Gate 1234', bareReport);
    expect(first).toBe('Ring first<br>Seel<div>Gate 1234</div>');
    const last = 'Ring first<br>Seal<div>Gate 1234</div>';
    expect(await answer(first, () => nextRequest('/jobCards/?module=TS&appVersion='))).toBe(last);
    expect(await answer(last, bareReport)).toBe(last);
  });

  it('takes over what the office has corrected since it was sent, though the page stayed open', async () => {
    await open('08:00-09:00');
    await submit(['08:00-09:00', '10:00-12:00'], ['08:00-09:00']);
    expect(await submit(['08:00-09:00', '10:00-12:00', '13:00-14:00'], ['08:00-09:00', '10:00-11:00'])).toEqual([
      '08:00-09:00',
      '10:00-11:00',
      '13:00-14:00',
    ]);
    // The page still shows what it has sent.
    expect(
      await submit(['08:00-09:00', '10:00-12:00', '13:00-15:00'], ['08:00-09:00', '10:00-11:00', '13:00-14:00']),
    ).toEqual(['08:00-09:00', '10:00-11:00', '13:00-15:00']);
  });

  it('gets no time back that the technician discarded offline before he recorded anew', async () => {
    await open('08:00-09:00');
    const wakeUp = vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue();
    Object.assign(schedule, { scheduleBlocks: [], jobcardBlocks: [] });
    await TestBed.inject(SchedulesService).submitSchedules([schedule], OFFICE, 'TS');
    wakeUp.mockRestore();
    const job = Object.assign(new Job(), { tarVEXId: JOB });
    schedule = await TestBed.inject(SchedulesService).makeNewScheduleObject(DAY, COST_CENTRE, job, false);
    expect(await submit(['10:00-11:00'], ['08:00-09:00'])).toEqual(['10:00-11:00']);
  });

  it('gets no time back that the technician discarded after the answer to it was lost', async () => {
    const sender = TestBed.inject(TimeSheetAPIMessageService);
    await open();
    const { scheduleBlocks, jobcardBlocks } = fromServer(Schedule, card('08:00-10:00'));
    Object.assign(schedule, { scheduleBlocks, jobcardBlocks });
    await TestBed.inject(SchedulesService).submitSchedules([schedule], OFFICE, 'TS');
    refuse(await time(), 500);
    await vi.waitFor(() => expect(sender.isTimesheetSyncFailed).toBe(true));
    const wakeUp = vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue();
    Object.assign(schedule, { scheduleBlocks: [], jobcardBlocks: [] });
    await TestBed.inject(SchedulesService).submitSchedules([schedule], OFFICE, 'TS');
    const job = Object.assign(new Job(), { tarVEXId: JOB });
    schedule = await TestBed.inject(SchedulesService).makeNewScheduleObject(DAY, COST_CENTRE, job, false);
    use(2);
    await schedules.store(schedule, true);
    wakeUp.mockRestore();
    void sender.setIsMessageAvailable(true);
    (await question()).flush({ Schedules: [card('08:00-10:00')] });
    (await nextRequest('/jobCards/?module=TS&appVersion=')).flush(77);
    (await time()).flush(77);
    await whenAllIsSent();
    expect((await stored()).jobcardBlocks).toEqual([]);
  });

  it('is sent as it is if the server fails twice to say what others have reported', async () => {
    await save('schedule');
    refuse(await question(), 500);
    await vi.waitFor(() => expect(TestBed.inject(TimeSheetAPIMessageService).isTimesheetSyncFailed).toBe(true));
    void TestBed.inject(TimeSheetAPIMessageService).setIsMessageAvailable(true);
    refuse(await question(), 500);
    (await nextRequest('/jobCards/?module=TS&appVersion=')).flush(77);
    await whenAllIsSent();
  });

  it.each([
    ['waits for what others have reported if the first two requests for that get no answer', true],
    ['is sent as it is if only the requests for what others have reported never get an answer', false],
  ])('%s', async (_, isAnswered) => {
    const sender = TestBed.inject(TimeSheetAPIMessageService);
    await save('schedule');
    for (const attempts of [1, 2]) {
      (await question()).error(new ProgressEvent('error'));
      (await nextRequest('currentUser/?module=CM&appVersion=')).flush({});
      await vi.waitFor(async () =>
        expect((await TestBed.inject(ApiMessageDbService).get())[0].syncAttempts).toBe(attempts),
      );
      void sender.setIsMessageAvailable(true);
    }
    const last = await question();
    if (isAnswered) last.flush({ Schedules: [card('08:00-10:00', '13:00-14:00')] });
    else last.error(new ProgressEvent('error'));
    const sent = await nextRequest('/jobCards/?module=TS&appVersion=');
    expect(sent.request.body.Blocks).toHaveLength(isAnswered ? 2 : 1);
    sent.flush(77);
    await whenAllIsSent();
  });

  it('of a deleted job gives its time back to be recorded on something else, with the colleagues who worked along', async () => {
    schedule.projectInfo = OFFICE;
    schedule.jobcardBlocks[0].employeeIds = [23];
    await schedules.store([schedule]);
    await TestBed.inject(SchedulesService).submitSchedules([schedule], OFFICE, 'TS');
    const unknown = { errors: [{ code: 102 }] };
    refuse(await time(), 422, unknown);
    refuse(await questionOfOthers(), 422, unknown);
    refuse(await nextRequest('/jobCards/?module=TS&appVersion='), 422, unknown);
    const db = TestBed.inject(ApiMessageDbService);
    await vi.waitFor(async () => expect((await db.get()).map(({ errorCode }) => errorCode)).toEqual([102, 102]));
    const service = TestBed.inject(ScheduleMessagesService);
    const [message, forJack] = await db.get();
    expect([message, forJack].map(one => service.canRelease(one))).toEqual([true, false]);
    // The second round is a second tap.
    for (let taps = 0; taps < 2; taps++) expect(await service.release(message)).toMatchObject([{ id: forJack.id }]);
    const recordings = await TestBed.inject(StoppedRecordingsService).get();
    expect(recordings).toMatchObject([
      {
        date: DAY,
        startTime: `${DAY} 08:00`,
        endTime: `${DAY} 10:00`,
        lostWork: 'Harbour Cafe',
        projectInfo: { tarVEXId: JOB },
        choices: { associatedId: null, employeeIds: [23] },
      },
    ]);
    expect(new Job(recordings[0].projectInfo!).getCostcentersIDs()).toEqual([]);
    expect(await schedules.get()).toEqual([]);
  });
});

describe('materials', () => {
  it('are taken over from the server only after the last report', async () => {
    const updates = vi.fn();
    TestBed.inject(EventService).events.UPDATE_STOCK.subscribe(updates);
    const answer = (valves: number) => ({ Schedule: record('10:00', valves), Project: project(6 - valves) });
    use(2);
    await save('schedule', 'stock-material');
    (await time()).flush(77);
    const first = await report();
    expect((await stored()).draft).toBe(true);
    use(5);
    await save('stock-material');
    first.flush(answer(2));
    const second = await report();
    expect(second.request.body.Materials).toEqual([{ ItemID: VALVE, StorageID: VAN, Used: 3 }]);
    expect(await stored()).toMatchObject({ draft: true, materialUsed: [{ usedQty: 5, enterpriseQty: 5 }] });
    // Someone else has used a valve, too.
    second.flush(answer(6));
    await whenAllIsSent();
    expect(await stored()).toMatchObject({ draft: false, materialUsed: [{ usedQty: 6, enterpriseQty: 6 }] });
    expect(updates).toHaveBeenCalledTimes(2);
  });

  it('that are not reported yet stay', async () => {
    use(2);
    await save('stock-material');
    const first = await report();
    use(3);
    await schedules.updateMultiple([schedule]);
    first.flush({ Schedule: record('10:00', 2), Project: project(4) });
    await whenAllIsSent();
    expect(await stored()).toMatchObject({
      tarVEXId: 77,
      draft: true,
      materialUsed: [{ usedQty: 3, enterpriseQty: 2 }],
    });
  });
});

it('a schedule stays a draft until the server has refused the last of it for good', async () => {
  const sender = TestBed.inject(TimeSheetAPIMessageService);
  const unknown = { errors: [{ code: 216 }] };
  await save('schedule', 'stock-material');
  refuse(await time(), 422, unknown);
  const last = await report();
  expect([(await stored()).draft, await isJobDraft()]).toEqual([true, true]);
  refuse(last, 500);
  await vi.waitFor(() => expect(sender.isTimesheetSyncFailed).toBe(true));
  expect([(await stored()).draft, await isJobDraft()]).toEqual([true, true]);

  void sender.setIsMessageAvailable(true);
  refuse(await report(), 422, unknown);
  await vi.waitFor(async () => expect([(await stored()).draft, await isJobDraft()]).toEqual([false, false]));
  // The refused messages wait for the technician.
  expect(await queued()).toBe(2);
});

it.each([true, false])(
  'a note on a planned visit that is corrected stays corrected (answered between: %s)',
  async isAnswered => {
    const visit = (WorkOrderNotes?: string) => ({
      ...record('10:00'),
      Blocks: [block('08:00', '10:00')],
      WorkOrderNotes,
    });
    schedule = fromServer(Schedule, visit());
    await schedules.store([schedule]);
    const times = TestBed.inject(ProjectTimes);
    times.projectInfo = fromServer(Job, { ...project(6), CompanyId: 0 });
    times.projectSchedules = times.schedules = [schedule];
    const wakeUp = vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable');
    if (!isAnswered) wakeUp.mockResolvedValue();
    const answer = async (there?: string) => {
      (await question()).flush({ Schedules: [visit(there)] });
      const sent = await bareReport();
      const { WorkNotes } = sent.request.body;
      sent.flush({ Schedule: visit(WorkNotes), Project: project(6) });
      return WorkNotes;
    };
    schedule.workOrderNotes = 'Door is blue';
    await times.saveNotes(schedule);
    if (isAnswered) {
      expect(await answer()).toBe('Door is blue');
      await whenAllIsSent();
    }
    schedule.workOrderNotes = 'Door is red';
    await times.saveNotes(schedule);
    if (!isAnswered) {
      wakeUp.mockRestore();
      void TestBed.inject(TimeSheetAPIMessageService).setIsMessageAvailable(true);
      expect(await answer()).toBe('Door is blue');
    }
    expect(await answer('Door is blue')).toBe('Door is red');
    await whenAllIsSent();
  },
);

it('on a card without time, a corrected note replaces the first one', async () => {
  const visit = (WorkOrderNotes?: string) => ({
    ...record('10:00'),
    Blocks: [block('08:00', '10:00')],
    WorkOrderNotes,
  });
  schedule = fromServer(Schedule, visit());
  const wakeUp = vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue();
  for (const note of ['Door is blue', 'Door is red']) {
    schedule.workOrderNotes = note;
    await TestBed.inject(SchedulesService).submitSchedules([schedule], OFFICE, 'TS');
    await save('stock-material');
  }
  wakeUp.mockRestore();
  void TestBed.inject(TimeSheetAPIMessageService).setIsMessageAvailable(true);
  for (const [before, note] of [
    [undefined, 'Door is blue'],
    ['Door is blue', 'Door is red'],
  ]) {
    (await question()).flush({ Schedules: [visit(before)] });
    const sent = await bareReport();
    expect(sent.request.body.WorkNotes).toBe(note);
    sent.flush({ Schedule: visit(note), Project: project(6) });
  }
  await whenAllIsSent();
});

it('a note that waits for the first time of its card is merged with what a refresh brings meanwhile', async () => {
  const visit = (WorkOrderNotes: string) => ({ ...record('10:00'), Blocks: [block('08:00', '10:00')], WorkOrderNotes });
  const list = (note: string) =>
    schedules.replaceDays([fromServer(Schedule, visit(note))], DAY, DAY, performance.now());
  await list('Gate 1');
  [schedule] = await schedules.get();
  schedule.workOrderNotes = 'Gate 1\nSeal';
  await schedules.keepNotes(schedule, true);
  await list('Gate 1\nDog');
  expect((await stored()).workOrderNotes).toBe('Gate 1\nSeal\nDog');
});

describe('beside an office that changes the same card', () => {
  const card = (WorkOrderNotes: string, ...times: string[][]) => ({
    ...record('10:00'),
    Blocks: times.flatMap(([from, to]) => [false, true].map(IsJobCard => ({ ...block(from, to), IsJobCard }))),
    WorkOrderNotes,
  });
  const list = (listed: ServerRecord) =>
    schedules.replaceDays([fromServer(Schedule, listed)], DAY, DAY, performance.now());
  const add = (to: Schedule, time: string[]) => {
    const [added] = fromServer(Schedule, card('', time)).jobcardBlocks;
    TestBed.inject(SchedulesService).addScheduleBlockToExistingSchedule(added, to);
  };
  /** Submits a schedule while the server has `current`. Gives the request that reports its time. */
  const submit = async (submitted: Schedule, current: ServerRecord) => {
    await TestBed.inject(SchedulesService).submitSchedules([submitted], OFFICE, 'TS');
    (await question()).flush({ Schedules: [current] });
    return nextRequest('/jobCards/?module=TS&appVersion=');
  };
  const startsAndEnds = ({ request }: { request: { body: ServerRecord } }) =>
    request.body['Blocks'].map(({ StartTime, EndTime }: ServerRecord) => [StartTime.slice(11), EndTime.slice(11)]);
  const EARLY = ['06:00', '07:00'];
  const OWN = ['08:00', '10:00'];
  const LATE = ['13:00', '14:00'];
  const OFFICES = ['17:00', '18:00'];

  it.each([
    ['a note came with the first, then his hour was shortened', card('Dog', EARLY), [EARLY, ['08:00', '09:00']]],
    ['an hour came with the first, then his was discarded', card('', EARLY, OFFICES), [EARLY, OFFICES]],
  ])('a page that stays open submits its next hour alone: %s', async (_, first, then) => {
    await list(card('', EARLY));
    const [open] = await schedules.get();
    add(open, OWN);
    (await submit(open, first)).flush(77);
    await whenAllIsSent();
    add(open, LATE);
    const sent = await submit(open, card(first.WorkOrderNotes, ...then));
    expect(startsAndEnds(sent).sort()).toEqual([...then, LATE].sort());
    sent.flush(77);
    await whenAllIsSent();
  });

  it('a technician who discards all visits of a card deletes none that was planned since', async () => {
    const visits = (...times: string[][]) => ({ ...card(''), Blocks: times.map(([from, to]) => block(from, to)) });
    await list(visits(EARLY));
    const [open] = await schedules.get();
    const service = TestBed.inject(SchedulesService);
    service.deleteTimeBlock(open, open.scheduleBlocks[0].id);
    await service.submitSchedules([open], OFFICE, 'TS');
    (await question()).flush({ Schedules: [visits(EARLY, LATE)] });
    // No card is sent, because the server would take an empty one as a deletion of both visits.
    await whenAllIsSent();
  });

  it('an hour that the office has added is sent again after the first card with it was refused', async () => {
    await list(card('', EARLY));
    const [open] = await schedules.get();
    add(open, OWN);
    refuse(await submit(open, card('', EARLY, OFFICES)), 422, { errors: [{ code: 216, message: 'Refused' }] });
    await vi.waitFor(() => expect(TestBed.inject(TimeSheetAPIMessageService).isTimesheetSyncFailed).toBe(true));
    add(open, LATE);
    const sent = await submit(open, card('', EARLY, OFFICES));
    expect(startsAndEnds(sent).sort()).toEqual([EARLY, OWN, LATE, OFFICES]);
    sent.flush(77);
    await whenAllIsSent();
  });

  it('an hour that was corrected and corrected back can be discarded by the office', async () => {
    await list(card('', EARLY));
    const [open] = await schedules.get();
    const wakeUp = vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue();
    add(open, OWN);
    for (const end of ['10:00', '11:00']) {
      open.jobcardBlocks[1].setEndTime(`${DAY} ${end}`);
      await TestBed.inject(SchedulesService).submitSchedules([open], OFFICE, 'TS');
    }
    open.jobcardBlocks[1].setEndTime(`${DAY} 10:00`);
    wakeUp.mockRestore();
    (await submit(open, card('', EARLY))).flush(77);
    await whenAllIsSent();
    add(open, LATE);
    const sent = await submit(open, card('', EARLY));
    expect(startsAndEnds(sent)).toEqual([EARLY, LATE]);
    sent.flush(77);
    await whenAllIsSent();
  });

  it('time that was typed before a restart leaves the note as the office has it since', async () => {
    await list(card('Gate 1', EARLY));
    const [typed] = await schedules.get();
    add(typed, LATE);
    await list(card('Gate 2', EARLY));
    TestBed.inject(SchedulesService).takeOverStored(typed, (await schedules.get())[0]);
    const sent = await submit(typed, card('Gate 2', EARLY));
    expect(sent.request.body.WorkNotes).toBe('Gate 2');
    sent.flush(77);
    await whenAllIsSent();
  });

  const SHORT = ['06:00', '06:30'];
  it.each([
    ['what the office had corrected', [SHORT], [SHORT, OWN], [LATE]],
    [
      'what the office had added to the technician’s hour',
      [EARLY, ['09:00', '11:00']],
      [EARLY, ['08:00', '11:00']],
      [LATE],
    ],
    ['what the office records in its place', [EARLY], [EARLY, OWN, ['13:30', '14:30']], []],
  ])('a card with a visit that the server has dropped takes over %s', async (_, before, after, visits) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T12:00`) });
    const visit = block('13:00', '14:00');
    const planned = (listed: ReturnType<typeof card>) => ({ ...listed, Blocks: [...listed.Blocks, visit] });
    await list(planned(card('', EARLY)));
    const [open] = await schedules.get();
    add(open, OWN);
    (await submit(open, planned(card('', ...before)))).flush(77);
    (await question()).flush({ Schedules: [card('', ...before, OWN)] });
    await whenAllIsSent();
    await list(card('', ...after));
    const [left] = await schedules.get();
    const timesOf = (blocks: Schedule['jobcardBlocks']) =>
      blocks.map(({ startTime, endTime }) => [startTime!.slice(11), endTime!.slice(11)]);
    expect([timesOf(left.jobcardBlocks), timesOf(left.getPlannedBlocks())]).toEqual([after, visits]);
    vi.useRealTimers();
  });
});
