import { TestBed } from '@angular/core/testing';
import { SqlitePlugin } from '../../../../dev/phone/sqlite';
import { withServer } from '../../../testing/server';
import { ConfigService } from '../../base/server/config.service';
import { GeneralRights, MobileSecurityGroup } from '../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { MobileStatus } from '../company/mobile-status';
import { MobileStatusesService } from '../company/mobile-statuses.service';
import { ProjectStatus } from '../company/project-status';
import { ProjectStatusService } from '../company/project-status.service';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ActivitiesService } from '../projects/activities.service';
import { Activity } from '../projects/activity';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { Quote } from '../projects/quote';
import { QuotesService } from '../projects/quotes.service';
import { Schedule } from '../time/schedule';
import { ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { TravelRate } from '../time/travel-rate';
import { TravelRatesService } from '../time/travel-rates.service';
import { AgendaItemTS } from './agenda-item-ts';
import { AgendaTSService } from './agenda-ts.service';

const DAY = '2026-03-05';
const ME = 7;
const COST_CENTRE = 41;

let agenda: AgendaTSService;
let rights: MobileSecurityGroup;

const project = (CustomerName: string, record: ServerRecord = {}) => ({
  Id: 4,
  CompanyId: 2,
  CustomerName,
  Status: 1,
  Technician: ME,
  Sections: {
    1: { Departments: { [COST_CENTRE]: { MobileStatusLogs: [{ ID: 1, JobcardDate: DAY, StatusID: 12 }] } } },
  },
  ...record,
});
const storeJobs = (...jobs: ServerRecord[]) =>
  TestBed.inject(JobsService).store(jobs.map(record => fromServer(Job, record)));
const storeQuotes = (...quotes: ServerRecord[]) =>
  TestBed.inject(QuotesService).store(quotes.map(record => fromServer(Quote, { IsQuote: true, ...record })));
const schedule = (ScheduleType: number, ProjectId: number | null, periods: string[], more: ServerRecord = {}) =>
  fromServer(Schedule, {
    Date: DAY,
    ScheduleType,
    ProjectId,
    AssociatedId: COST_CENTRE,
    Blocks: periods.map(period => {
      const [LabourTypeName, StartTime, EndTime] = period.split(/[ -]/);
      return { LabourTypeName, StartTime: `${DAY} ${StartTime}`, EndTime: `${DAY} ${EndTime}` };
    }),
    ...more,
  });
const storeSchedules = (...schedules: Schedule[]) => TestBed.inject(SchedulesDbService).store(schedules);
const configure = (settings: ServerRecord) =>
  TestBed.inject(TimesheetConfigService).store(fromServer(TimesheetConfig, { CompanyId: 0, ...settings }));
const names = (items: AgendaItemTS[]) => items.map(item => item.customerName);
const times = (items: AgendaItemTS[]) => items.map(({ startTime, endTime }) => `${startTime}-${endTime}`);

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T08:00`) });
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  await TestBed.inject(UserService).update({
    employeeId: ME,
    defaultCompany: { id: 0 },
    currentModule: 'SE',
    mobileAPIVersion: '14.0',
  });
  rights = new MobileSecurityGroup();
  vi.spyOn(TestBed.inject(MobileSecurityGroupService), 'getUserSecurityGroup').mockImplementation(async () => rights);
  await TestBed.inject(TravelRatesService).store(fromServer(TravelRate, { ID: 1, Name: 'Travel' }));
  await TestBed.inject(ProjectStatusService).store(fromServer(ProjectStatus, { ID: 1, Color: '#111111' }));
  await TestBed.inject(MobileStatusesService).store([
    fromServer(MobileStatus, { ID: 12, Name: 'Onsite', Color: '#222222', IsQuote: 0 }),
    fromServer(MobileStatus, { ID: 22, StatusID: 12, Name: 'At the site', Color: '#333333', IsQuote: 1 }),
  ]);
  await TestBed.inject(ActivitiesService).store(
    fromServer(Activity, { Id: 9, Name: 'Toolbox talk', ScheduleColor: '#444444' }),
  );
  agenda = TestBed.inject(AgendaTSService);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('tells a job, a quote of the same id and an activity apart', async () => {
  await storeJobs(project('Ann'));
  await storeQuotes(project('Bob'));
  await storeSchedules(
    schedule(2, 4, ['Work 08:00-09:00']),
    schedule(3, 4, ['Work 09:00-10:00']),
    schedule(4, null, ['Work 10:00-11:00'], { AssociatedId: 9, ActivityName: 'Toolbox talk' }),
    schedule(1, 4, ['Work 11:00-12:00']),
  );
  await TestBed.inject(ScheduleBlockTSService).store({ date: DAY, projectInfo: { tarVEXId: 4, isQuote: true } });
  const { scheduled } = await agenda.getAgendaForSelectedDay(DAY);
  expect(scheduled).toMatchObject([
    { customerName: 'Bob', isRecordingOn: true, statusColor: '#111111', mobileStatusColor: '#333333' },
    { customerName: 'Ann', isRecordingOn: false, mobileStatusColor: '#222222', startTime: '09:00' },
    { activityName: 'Toolbox talk', tarVEXId: null, customerName: '', statusColor: '#444444', isRecordingOn: false },
  ]);
});

it.each([
  ['that it began from', 1, '07:45', [false, true, false]],
  ['that was to begin last', undefined, '12:30', [false, true, false]],
  ['that comes first', undefined, '07:45', [true, false, false]],
])('of several visits to a job, the recording shows on the one %s', async (_, from, startTime, expected) => {
  const day = schedule(3, 4, ['Work 08:00-09:00', 'Work 12:00-13:00', 'Work 15:00-16:00']);
  await storeJobs(project('Ann'));
  await storeSchedules(day);
  const scheduleBlockId = from === undefined ? from : day.scheduleBlocks[from].id;
  const projectInfo = { tarVEXId: 4, isQuote: false };
  await TestBed.inject(ScheduleBlockTSService).store({ date: DAY, startTime, projectInfo, scheduleBlockId });
  const { scheduled } = await agenda.getAgendaForSelectedDay(DAY);
  expect(scheduled.map(({ isRecordingOn }) => isRecordingOn)).toEqual(expected);
});

it('lists what is scheduled, not what was recorded, and merges travel for Service alone', async () => {
  await storeJobs(project('Ann'));
  const day = schedule(3, 4, ['Travel 09:00-10:00', 'Work 10:00-12:00']);
  day.jobcardBlocks = schedule(3, 4, ['Work 13:00-14:00']).scheduleBlocks;
  await storeSchedules(day);
  expect(times((await agenda.getAgendaForSelectedDay(DAY, 'SE')).scheduled)).toEqual(['09:00-12:00']);
  expect(times((await agenda.getAgendaForSelectedDay(DAY)).scheduled)).toEqual(['09:00-10:00', '10:00-12:00']);
});

it('lists a job that is not on the device without a customer', async () => {
  await storeSchedules(schedule(3, 99, ['Work 08:00-09:00']));
  expect((await agenda.getAgendaForSelectedDay(DAY, 'SE', true)).scheduled).toMatchObject([
    { tarVEXId: 99, customerName: '', siteName: '', startTime: '08:00', project: { isActivity: false } },
  ]);
});

it('names the company of each item for those who work for several', async () => {
  vi.spyOn(TestBed.inject(UserService), 'getCompanyNameById').mockImplementation(async id => `Company ${id}`);
  const config = TestBed.inject(ConfigService);
  vi.spyOn(config, 'getIsMultipleComapniesAssigned').mockResolvedValue(true);
  vi.spyOn(config, 'isSharedDefaults').mockResolvedValue(false);
  await TestBed.inject(ActivitiesService).store(fromServer(Activity, { Id: 9, CompanyId: 3 }));
  await storeJobs(project('Ann'));
  await storeSchedules(
    schedule(3, 4, ['Work 08:00-09:00']),
    schedule(4, null, ['Work 09:00-10:00'], { AssociatedId: 9 }),
    schedule(4, null, ['Work 10:00-11:00'], { AssociatedId: 10 }),
  );
  const { scheduled } = await agenda.getAgendaForSelectedDay(DAY);
  expect(scheduled.map(({ companyName }) => companyName)).toEqual(['Company 2', 'Company 3', undefined]);
});

it('reads the store as often for a long day as for a short one', async () => {
  await storeJobs(project('Ann'));
  await storeSchedules(schedule(3, 4, ['Work 08:00-09:00']));
  await agenda.getAgendaForSelectedDay(DAY, 'SE', true);
  const query = vi.spyOn(SqlitePlugin.prototype, 'query');
  const countReads = async () => {
    query.mockClear();
    await agenda.getAgendaForSelectedDay(DAY, 'SE', true);
    return query.mock.calls.length;
  };
  const reads = await countReads();
  expect(reads).toBeGreaterThan(0);
  await storeSchedules(schedule(3, 4, Array(20).fill('Work 08:00-09:00')), schedule(4, null, ['Work 10:00-11:00']));
  expect(await countReads()).toBe(reads);
});

describe('due work', () => {
  const due = { DueDate: DAY };
  const own = { ...due, CreatedEmployeeID: ME };

  beforeEach(async () => {
    await storeJobs(
      project('Scheduled', own),
      project('Own', { ...own, Id: 5 }),
      project('Office', { ...due, Id: 6 }),
      project('Colleague', { ...own, Id: 7, Technician: 8 }),
      project('Tomorrow', { ...own, Id: 8, DueDate: '2026-03-06' }),
    );
    // The first quote has the id of the scheduled job.
    await storeQuotes(project('Quote', own), project('Closed', { ...own, Id: 5, Closed: true }));
    await storeSchedules(schedule(3, 4, ['Work 08:00-09:00']));
  });

  it.each([
    ['all of the technician’s', 1, 0, 1, ['Scheduled', 'Own', 'Office', 'Quote', 'Closed']],
    ['what he made himself, in the single-project view', 1, 1, 1, ['Own', 'Quote']],
    ['none if the company shows none', 0, 0, 1, []],
    ['none without the right', 1, 0, 0, []],
  ])('lists %s', async (_, TodayRunSheetShows, IsServiceSingleProjectView, todaysAgenda, expected) => {
    await configure({ TodayRunSheetShows, IsServiceSingleProjectView });
    rights.general = Object.assign(new GeneralRights(), { todaysAgenda });
    expect(names((await agenda.getAgendaForSelectedDay(DAY)).assigned)).toEqual(expected);
  });
});

it.each([
  ['an archived job', { Stage: 6 }, {}, false, false],
  ['an archived job that is hidden', { Stage: 6 }, { hideArchivedJobsFromScheduleView: 1 }, true, true],
  ['an archived job that nobody edits', { Stage: 6 }, { allowEditingArchivedJobs: 0 }, false, true],
  ['a partly invoiced job', { Stage: 5 }, { hideFullyInvoicedFromScheduleView: 1 }, true, false],
  ['a fully invoiced job', { Stage: 5, IsFullyInvoiced: true }, { hideFullyInvoicedFromScheduleView: 1 }, true, true],
])('%s is hidden or read only as the security group says', async (_, record, general, isHidden, isReadOnly) => {
  rights.general = Object.assign(new GeneralRights(), general);
  await storeJobs(project('Ann', record));
  await storeSchedules(schedule(3, 4, ['Work 08:00-09:00']));
  const [{ project: job }] = (await agenda.getAgendaForSelectedDay(DAY)).scheduled;
  expect((await agenda.getAgendaForSelectedDay(DAY, 'SE', true)).scheduled).toHaveLength(isHidden ? 0 : 1);
  expect(await agenda.isReadOnly(job)).toBe(isReadOnly);
});
