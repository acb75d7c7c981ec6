import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM, inDays } from '../../../../dev/tenant/sample/company';
import { Fate, Field } from '../../../testing/field';
import { TableDownloadsService } from '../download/table-downloads.service';
import { MobileStatusLog } from '../projects/mobile-status-log';
import { ProjectLogMessage } from '../projects/project-log-message';
import { JobsService } from '../timesheet/jobs.service';
import { ClockOnOffRecord } from '../timesheet/clock-on-off-record';
import { SCHEDULE_JOB_TYPE, Schedule } from '../timesheet/schedule';
import { ScheduleBlock } from '../timesheet/schedule-block';
import { SchedulesDbService } from '../timesheet/schedules-db.service';
import { ApiMessageDbService } from './api-message-db.service';
import { ApiMessageIntakeService } from './api-message-intake.service';
import { MessageConfiguration } from './message-configuration';
import { TimeSheetAPIMessageService } from './timesheet-api-message.service';

const JOBS = [1004, 1005, 1007];
const TODAY = inDays(0);

/** What the technician did, as the back office should know it in the end. */
class Diary {
  readonly cards: Record<number, string[]> = {};
  readonly materials: Record<number, Record<number, number>> = {};
  readonly notes: Record<number, string> = {};
  readonly clock: string[] = [];
  readonly statuses: string[] = [];
  readonly logs: string[] = [];
}

type Step = [name: string, ...values: unknown[]];

const save = (configuration: MessageConfiguration) =>
  TestBed.inject(ApiMessageIntakeService).updateAndProcessApiMessageConfs(configuration);

async function scheduleOf(job: number): Promise<Schedule> {
  const schedules = TestBed.inject(SchedulesDbService);
  const filters = { date: TODAY, projectId: job, associatedId: job * 10 + 1 };
  const stored = await schedules.get({ filters, returnFirst: true });
  return stored ?? Object.assign(new Schedule(), { ...filters, scheduleType: SCHEDULE_JOB_TYPE });
}

async function store(schedule: Schedule): Promise<void> {
  const schedules = TestBed.inject(SchedulesDbService);
  schedule.draft = true;
  if (await schedules.getCount({ filters: { id: schedule.id } })) await schedules.updateRecordByUUID(schedule);
  else await schedules.store(schedule, true);
}

const block = (startTime: string) => {
  const made = new ScheduleBlock();
  made.setStartTime(`${TODAY} ${startTime}`);
  made.setEndTime(`${TODAY} ${startTime.slice(0, 3)}45`);
  return Object.assign(made, { labourTypeId: 1, isJobCard: true });
};

const deeds: Record<string, (diary: Diary, ...values: never[]) => Promise<void>> = {
  async work(diary, job: number, startTime: string) {
    const schedule = await scheduleOf(job);
    const blocks = [...schedule.jobcardBlocks.filter(other => !other.startTime?.endsWith(startTime)), block(startTime)];
    schedule.scheduleBlocks = schedule.jobcardBlocks = blocks;
    await store(schedule);
    await save({ entityObj: schedule });
    diary.cards[job] = blocks.map(({ startTime }) => startTime!);
  },
  async use(diary, job: number, item: number, quantity: number) {
    const schedule = await scheduleOf(job);
    let entry = schedule.materialUsed.find(({ tarVEXId }) => tarVEXId === item);
    if (!entry)
      schedule.materialUsed.push((entry = { tarVEXId: item, usedQty: 0, enterpriseQty: 0, storageDeviceId: 3 }));
    entry.usedQty += quantity;
    await save({ entityObj: schedule, entityType: 'stock-material', otherData: { companyId: 0 } });
    for (const entry of schedule.materialUsed) entry.enterpriseQty = entry.usedQty;
    await store(schedule);
    const used = (diary.materials[job] ??= {});
    used[item] = (used[item] ?? 0) + quantity;
  },
  async note(diary, job: number, text: string) {
    const jobs = TestBed.inject(JobsService);
    const project = (await jobs.getBytarVEXId(job))!;
    Object.assign(project, { jobNotes: text, hasNotesChanged: true, draft: true });
    await jobs.updateRecordByTarvexId(project);
    await save({ entityObj: project });
    diary.notes[job] = text;
  },
  async clock({ clock }) {
    const time = `${TODAY} 07:00:${clock.length}`;
    await save({ entityObj: Object.assign(new ClockOnOffRecord(), { clockOnTime: time }) });
    clock.push(time);
  },
  async travel({ statuses }, job: number) {
    const date = `${TODAY} 08:00:${statuses.length}`;
    const status = { statusId: 11, date, jobCardDate: TODAY, projectId: job, costCenterId: job * 10 + 1, companyId: 0 };
    await save({ entityObj: Object.assign(new MobileStatusLog(), { ...status, isQuote: false }) });
    statuses.push(date);
  },
  async call({ logs }, job: number) {
    const message = `call ${logs.length}`;
    const log = {
      projectID: job,
      companyID: 0,
      isQuote: false,
      employeeID: 21,
      message,
      moduleName: 'SE',
      date: TODAY,
    };
    await save({ entityObj: Object.assign(new ProjectLogMessage(), log) });
    logs.push(message);
  },
};

async function refresh(isMerge: boolean): Promise<void> {
  await TestBed.inject(TimeSheetAPIMessageService).autoRetryFailedMessages();
  const downloads = TestBed.inject(TableDownloadsService);
  await downloads.downloadSchedules(isMerge);
  await downloads.downloadJobs(isMerge);
}

const tick = () => TestBed.inject(TimeSheetAPIMessageService).checkIsMessagesAvailable();

const job = fc.constantFrom(...JOBS);
const step: fc.Arbitrary<Step> = fc.oneof(
  fc.tuple(fc.constant('work'), job, fc.constantFrom('09:00', '10:00', '11:00')),
  fc.tuple(fc.constant('use'), job, fc.constantFrom(31, 32), fc.integer({ min: 1, max: 3 })),
  fc.tuple(fc.constant('note'), job, fc.constantFrom('a', 'b', 'c')),
  fc.tuple(fc.constant('clock')),
  fc.tuple(fc.constant('travel'), job),
  fc.tuple(fc.constant('call'), job),
  fc.tuple(fc.constant('fate'), fc.constantFrom<Fate>('lost', 'answer lost', 'slow', 500, 215, 216)),
  fc.tuple(fc.constant('online'), fc.boolean()),
  fc.tuple(fc.constant('restart')),
  fc.tuple(fc.constant('refresh'), fc.boolean()),
  fc.tuple(fc.constant('expire'), fc.constantFrom('access', 'refresh')),
  fc.tuple(fc.constant('speed up')),
  fc.tuple(fc.constant('tick'), fc.constantFrom(1, 13)),
  fc.tuple(fc.constant('rest')),
  fc.tuple(fc.constant('pause'), fc.nat(300)),
);

async function live(steps: Step[]): Promise<void> {
  const field = new Field();
  const diary = new Diary();
  field.start();
  await field.logIn();
  await refresh(false);
  for (const [name, ...values] of steps) {
    if (name in deeds) {
      if (!field.isLoggedIn) await logInAgain(field);
      await deeds[name](diary, ...(values as never[]));
    } else await happens(field, name, values);
  }

  field.fates = [];
  field.isOnline$.next(true);
  field.speedUp();
  await field.rest();
  for (let refreshes = 0; !(await isSettled(field)) && refreshes < 20; refreshes++) {
    await tick();
    await field.rest();
  }
  expect(await TestBed.inject(ApiMessageDbService).get()).toEqual([]);
  await compare(field, diary);
}

/** After a refresh of the agenda. */
async function isSettled(field: Field): Promise<boolean> {
  if (!field.isLoggedIn) await logInAgain(field);
  const hadMessages = await TestBed.inject(ApiMessageDbService).getCount();
  const isRefreshed = await refresh(false).then(
    () => true,
    () => false,
  );
  return isRefreshed && !hadMessages;
}

async function logInAgain(field: Field): Promise<void> {
  await field.rest();
  const isOnline = field.isOnline$.value;
  field.isOnline$.next(true);
  await field.logIn();
  await refresh(false);
  field.isOnline$.next(isOnline);
}

async function happens(field: Field, name: string, [value]: unknown[]): Promise<void> {
  switch (name) {
    case 'fate':
      return void field.fates.push(value as Fate);
    case 'online':
      return field.isOnline$.next(value as boolean);
    case 'restart':
      return field.start();
    case 'refresh':
      return void refresh(value as boolean).catch(() => undefined);
    case 'expire':
      return field.expire(...(value === 'access' ? (['access'] as const) : (['access', 'refresh'] as const)));
    case 'speed up':
      return field.speedUp();
    case 'tick':
      for (let times = 0; times < (value as number); times++) void tick();
      return undefined;
    case 'rest':
      return field.rest();
    case 'pause':
      for (let turns = 0; turns < (value as number); turns++) await Promise.resolve();
  }
}

async function compare({ tenant }: Field, diary: Diary): Promise<void> {
  const { state } = tenant;
  expect(state.clockTimes.map(({ ClockOnTime }) => ClockOnTime).sort()).toEqual(diary.clock);
  expect(state.mobileStatusLogs.map(({ TimeStamp }) => TimeStamp).sort()).toEqual(diary.statuses);
  expect(state.projectLogs.map(({ message }) => message).sort()).toEqual(diary.logs);
  const schedules = await TestBed.inject(SchedulesDbService).get();
  for (const job of JOBS) {
    const [schedule, ...others] = state.schedules.filter(
      ({ ProjectId, Date, EmployeeID }) => ProjectId === job && Date === TODAY && EmployeeID === SAM,
    );
    expect(others).toEqual([]);
    if (diary.cards[job]) {
      const blocks = schedule['Blocks'].filter(({ IsJobCard }: any) => IsJobCard);
      expect(blocks.map(({ StartTime }: any) => StartTime)).toEqual(diary.cards[job]);
    }
    const used = (schedule?.['MaterialsUsed'] ?? []).map(({ StockItemID, Quantity }: any) => [StockItemID, Quantity]);
    expect(Object.fromEntries(used)).toEqual(diary.materials[job] ?? {});
    if (diary.notes[job]) expect(state.jobs.find(({ Id }) => Id === job)!['JobNotes']).toBe(diary.notes[job]);

    const mine = schedules.filter(({ projectId, date }) => projectId === job && date === TODAY);
    expect(mine.map(({ tarVEXId, draft }) => [tarVEXId, !!draft])).toEqual(schedule ? [[schedule['Id'], false]] : []);
    for (const { materialUsed } of mine)
      expect(materialUsed.map(({ tarVEXId, usedQty, enterpriseQty }) => [tarVEXId, usedQty, enterpriseQty])).toEqual(
        used.map(([id, quantity]: number[]) => [id, quantity, quantity]),
      );
    const project = (await TestBed.inject(JobsService).getBytarVEXId(job))!;
    expect([project.jobNotes, project.draft]).toEqual([diary.notes[job] ?? '', false]);
  }
}

it('the back office gets what the technician did, whatever happens', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const numRuns = Number(process.env['RUNS'] ?? 50);
  const t = performance.now();
  await fc.assert(fc.asyncProperty(fc.array(step, { maxLength: 40, size: 'max' }), live), { numRuns });
  process.stdout.write(`${numRuns} ${performance.now() - t}\n`);
}, 1e9);
