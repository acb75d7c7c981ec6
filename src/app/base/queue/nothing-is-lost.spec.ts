import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { Assets, anAsset } from '../../../testing/day/assets';
import { Audits } from '../../../testing/day/audits';
import { Cards } from '../../../testing/day/cards';
import { Clock } from '../../../testing/day/clock';
import { Colleagues } from '../../../testing/day/colleagues';
import { Conversions } from '../../../testing/day/conversions';
import { Deeds, TODAY, deed } from '../../../testing/day/deeds';
import { JobCards } from '../../../testing/day/job-cards';
import { NewJobs } from '../../../testing/day/new-jobs';
import { Notes } from '../../../testing/day/notes';
import { Payments } from '../../../testing/day/payments';
import { Photos } from '../../../testing/day/photos';
import { ProjectAssets } from '../../../testing/day/project-assets';
import { Purchases } from '../../../testing/day/purchases';
import { Reports } from '../../../testing/day/reports';
import { Sales } from '../../../testing/day/sales';
import { Tasks } from '../../../testing/day/tasks';
import { Times } from '../../../testing/day/times';
import { Fate, Field, TokenKind } from '../../../testing/field';
import { AttachmentUploadsService } from '../../areas/attachments/attachment-uploads.service';
import { AttachmentsAPIService } from '../../areas/attachments/attachments-api.service';
import { TimesheetConfigAPIService } from '../../areas/company/timesheet-config-api.service';
import { TasksAPIService } from '../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { AgendaRefreshService } from '../../shell/download/agenda-refresh.service';
import { TableDownloadsService } from '../../shell/download/table-downloads.service';
import { MobileSecurityGroupAPIService } from '../server/mobile-security-group-api.service';
import { MobileSecurityGroupService } from '../server/mobile-security-group.service';
import { UserAPIService } from '../server/user-api.service';
import { ApiMessage } from './api-message';
import { ApiMessageDbService } from './api-message-db.service';
import { TimeSheetAPIMessageService } from './timesheet-api-message.service';

/** The name of something that happens, and the values it happens with. */
type Step = [name: string, ...values: never[]];

// RUNS=5000 npm run unit -- --include '**/nothing-is-lost.spec.ts'
const numRuns = Number(process.env['RUNS'] ?? 20);
const seed = Number(process.env['SEED'] ?? Date.now());
/**
 * The classes of the work to which the days are limited. One kind of work alone finds more faults than a mix of all.
 */
const kinds = process.env['KINDS']?.split(',');

/** The messages of the background loop. Those of Sales wait until the technician sends them. */
const OF_THE_LOOP = { filters: { isTimeSheet: true } };

const tick = () =>
  Promise.all([
    TestBed.inject(TimeSheetAPIMessageService).checkIsMessagesAvailable(),
    TestBed.inject(TasksAPIService).performSync(),
    readDataErrors(),
  ]);

/** The technician gives up what waits for his word, such as the note on an asset that somebody else has tested meanwhile. */
async function readDataErrors(): Promise<void> {
  const undecided = await TestBed.inject(ApiMessageDbService).get({ filters: { backgroundSyncStatusTS: 'archive' } });
  for (const message of undecided) await TestBed.inject(TimeSheetAPIMessageService).discard(message);
}

/** Resumes the uploads, as the app does when it starts. */
const resume = () =>
  TestBed.inject(AttachmentUploadsService)
    .resume()
    .catch(() => undefined);

/** Downloads what the agenda downloads when it refreshes. */
async function refresh(): Promise<void> {
  await TestBed.inject(TimeSheetAPIMessageService).autoRetryFailedMessages();
  const downloads = TestBed.inject(TableDownloadsService);
  await downloads.downloadJobs(false);
  await downloads.downloadQuotes(false);
  await downloads.downloadSchedules(false);
  await downloads.downloadScheduledActivity(true);
  await downloads.downloadTasks(false);
  await TestBed.inject(AttachmentsAPIService).downloadAttachments(false);
  await downloads.downloadAssets(true);
  await downloads.downloadCostCenterAssets(true);
}

class Day {
  readonly field = new Field();
  private readonly assets = new Assets();
  readonly work: Deeds[] = [
    new Cards(),
    new JobCards(),
    new Reports(),
    new Notes(),
    new Photos(),
    new Tasks(),
    this.assets,
    new Times(),
    new Colleagues(),
    new Clock(),
    new Audits(),
    new Sales(),
    new Conversions(),
    new NewJobs(),
    new ProjectAssets(),
    new Purchases(),
    new Payments(),
  ].filter(({ constructor }) => !kinds || kinds.includes(constructor.name));
  readonly deeds: Deeds['all'] = Object.assign({}, ...this.work.map(({ all }) => all));

  /** What happens without the technician. */
  readonly events: Deeds['all'] = {
    fate: deed(
      [
        fc.constantFrom<Fate>(
          'lost',
          'answer lost',
          'answer cut off',
          'login page',
          'slow',
          'answer slow',
          'booked, then failed',
          429,
          500,
          503,
          215,
          216,
        ),
      ],
      async fate => {
        this.field.fates.push(fate);
      },
    ),
    'get stuck': deed([fc.constantFrom<Fate>('lost', 'login page', 401, 408, 429, 500, 504)], async fate => {
      this.field.nextStuck = fate;
    }),
    // Whether the server deletes planned time that a time card leaves out.
    'drop plans': deed([fc.boolean()], async drops => {
      this.field.tenant.state.dropsPlans = drops;
    }),
    'fail list': deed([fc.nat(9), fc.constantFrom<Fate>('lost', 'login page', 429, 500)], async (at, fate) => {
      this.field.listFates[at] = fate;
    }),
    'repeat records': deed([fc.boolean()], async repeats => {
      this.field.repeatsRecords = repeats;
    }),
    online: deed([fc.boolean()], async isOnline => this.field.isOnline$.next(isOnline)),
    restart: deed([], async () => {
      this.field.start();
      await resume();
    }),
    'end while testing': deed([anAsset, fc.nat(300)], async (which, turns) => {
      void this.assets.fail(which).catch(() => undefined);
      for (let turn = 0; turn < turns; turn++) await Promise.resolve();
      this.field.start();
      await resume();
    }),
    'fill phone': deed([fc.boolean()], async isFull => {
      await this.field.rest();
      this.field.isFull = isFull;
    }),
    refresh: deed([fc.nat(4)], async slowLists => {
      this.field.slowLists = slowLists;
      void refresh().catch(() => undefined);
    }),
    'refresh day': deed([fc.nat(2)], async slowLists => {
      this.field.slowLists = slowLists;
      void TestBed.inject(AgendaRefreshService)
        .updateServiceSchedule(TODAY, false, true)
        .catch(() => undefined);
    }),
    expire: deed([fc.constantFrom<TokenKind[]>(['access'], ['access', 'refresh'])], async kinds =>
      this.field.expire(kinds),
    ),
    'speed up': deed([], async () => this.field.speedUp()),
    // At the thirteenth tick, a pass that hangs is given up and another one begins.
    tick: deed([fc.constantFrom(1, 13)], async times => {
      for (let time = 0; time < times; time++) void tick();
    }),
    rest: deed([], () => this.field.rest()),
    // Whatever comes next finds the app in the middle of something.
    pause: deed([fc.nat(300)], async turns => {
      for (let turn = 0; turn < turns; turn++) await Promise.resolve();
    }),
  };

  async live(steps: Step[]): Promise<void> {
    this.field.start();
    for (const work of this.work) work.plan?.(this.field.tenant.state, this.field.tenant);
    await this.logIn();
    for (const [name, ...values] of steps) {
      if (name in this.deeds && !this.field.isLoggedIn) await this.logIn();
      try {
        await { ...this.deeds, ...this.events }[name].run(...values);
      } catch (error) {
        // On a full phone the technician is told that it failed, and after a logout he sees the login page. What he did
        // doesn't count then.
        if (!this.field.isFull && this.field.isLoggedIn) throw error;
        await this.field.rest();
      }
    }
  }

  private async logIn(): Promise<void> {
    await this.field.rest();
    Object.assign(this.field, { isFull: false, slowLists: 0, listFates: [] });
    const isOnline = this.field.isOnline$.value;
    this.field.isOnline$.next(true);
    await this.field.logIn();
    const downloads = TestBed.inject(TableDownloadsService);
    await downloads.downloadActivities(false);
    await downloads.downloadScheduleRates(false);
    await downloads.downloadTravelRates(false);
    await downloads.downloadMobileSatuses(false);
    await TestBed.inject(TimesheetConfigAPIService).downloadTimesheetConfig(false);
    await TestBed.inject(UserAPIService).updateCurrentUser();
    await TestBed.inject(MobileSecurityGroupAPIService).downloadMobileSecurityGroup(false);
    await TestBed.inject(MobileSecurityGroupService).loadUserSecurityGroup();
    await refresh();
    this.field.isOnline$.next(isOnline);
  }

  /** Ends the day: the network is back for good, and the agenda refreshes until nothing waits any more. */
  async end(): Promise<void> {
    Object.assign(this.field, { fates: [], nextStuck: undefined, isFull: false, slowLists: 0, listFates: [] });
    this.field.isOnline$.next(true);
    await this.field.rest();
    this.field.speedUp();
    await this.field.rest();
    await resume();
    if (this.field.stuck.size) await this.goOnWithoutStuck();
    for (let refreshes = 0; !(await this.isSettled()) && refreshes < 20; refreshes++) {
      await tick();
      await this.field.rest();
    }
    for (const work of this.work) await work.end?.();
    expect(await TestBed.inject(ApiMessageDbService).get()).toEqual([]);
    for (const work of this.work) await work.check(this.field.tenant.state);
  }

  /** Checks that messages which never get through are put aside, and hold back only what comes after them. */
  private async goOnWithoutStuck(): Promise<void> {
    await TestBed.inject(TimeSheetAPIMessageService).autoRetryFailedMessages();
    for (let ticks = 0; (await this.getUnsent()).length && ticks < 30; ticks++) {
      if (!this.field.isLoggedIn) await this.logIn();
      await tick();
      await this.field.rest();
    }
    expect(await this.getUnsent()).toEqual([]);
    this.field.stuck.clear();
  }

  /** The work that should have been sent: it is neither stuck itself nor waits for something that is. */
  private async getUnsent(): Promise<object[]> {
    const messages = await TestBed.inject(ApiMessageDbService).get(OF_THE_LOOP);
    const isHeldBack = (message: ApiMessage, at: number) =>
      message.backgroundSyncStatusTS === 'waitingInfo' ||
      messages.slice(0, at).some(earlier => message.follows(earlier));
    const isPutAside = ({ id, url, backgroundSyncStatusTS }: ApiMessage) =>
      backgroundSyncStatusTS === 'ignore' && this.field.isStuck(id, url);
    const unsent = messages.filter((message, at) => !isHeldBack(message, at) && !isPutAside(message));
    return [...unsent, ...(await TestBed.inject(TasksDBService).getTasksForSync())];
  }

  private async isSettled(): Promise<boolean> {
    if (!this.field.isLoggedIn) await this.logIn();
    const tasks = TestBed.inject(TasksDBService);
    await tasks.updateIgnoredTaskToNeedUpload();
    const wasWaiting =
      (await TestBed.inject(ApiMessageDbService).getCount(OF_THE_LOOP)) || (await tasks.getTasksForSync()).length;
    const isRefreshed = await refresh().then(
      () => true,
      () => false,
    );
    return isRefreshed && !wasWaiting;
  }
}

const { deeds, events } = new Day();
const oneOf = (all: Deeds['all']) =>
  fc.oneof(...Object.entries(all).map(([name, { values }]) => values.map((all): Step => [name, ...all])));
const steps = fc.array(fc.oneof({ weight: 3, arbitrary: oneOf(deeds) }, { weight: 1, arbitrary: oneOf(events) }), {
  maxLength: 40,
  size: 'max',
});

it(
  'the back office gets all that the technician did, each thing once, whatever happens',
  async () => {
    // Always noon: at other hours, recorded time could coincide with planned time, and after midnight the plans would
    // be of yesterday.
    vi.useFakeTimers({
      toFake: ['Date'],
      now: new Date(`${TODAY}T12:00`),
      shouldAdvanceTime: true,
      advanceTimeDelta: 1,
    });
    // A spy would keep all that thousands of days have logged.
    vi.stubGlobal('console', { ...console, log: () => undefined, error: () => undefined });
    const live = async (steps: Step[]) => {
      const day = new Day();
      await day.live(steps);
      await day.end();
    };
    await fc.assert(fc.asyncProperty(steps, live), { seed, numRuns, timeout: 20_000 });
  },
  numRuns * 10_000,
);
