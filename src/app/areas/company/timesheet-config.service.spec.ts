import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { STAGE_ARCHIVED, STAGE_INVOICED } from '../projects/project-stage';
import { Quote } from '../projects/quote';
import { TimesheetConfig } from './timesheet-config';
import { TimesheetConfigService } from './timesheet-config.service';

let configs: TimesheetConfigService;
let company: { id: number; isShared: boolean };

beforeEach(() => {
  company = { id: 1, isShared: false };
  TestBed.configureTestingModule({ providers: withSqlite() });
  Object.assign(TestBed.inject(ConfigService), { isSharedDefaults: async () => company.isShared });
  Object.assign(TestBed.inject(UserService), { getDefaultCompanyID: async () => company.id });
  configs = TestBed.inject(TimesheetConfigService);
});

const save = (...records: object[]) => configs.store(records.map(record => fromServer(TimesheetConfig, record)));

it('each company has its own settings, or all have those of company 0', async () => {
  expect(await configs.getSchedulFormatByCompanyId(2)).toBeUndefined();
  await save({ CompanyId: 1, ScheduleFormat: 15 }, { CompanyId: 2, ScheduleFormat: 30, IsServiceSingleProjectView: 1 });
  expect(await configs.getSchedulFormatByCompanyId(1)).toBe(15);
  expect(await configs.getScheduleFormatBaseUnit(2)).toBe(0.5);
  expect(await configs.getIsServiceSingleProjectView()).toBe(0);
  // Another login may belong to another company.
  company.id = 2;
  expect(await configs.getIsServiceSingleProjectView()).toBe(1);
  company.isShared = true;
  await save({ CompanyId: 0, ScheduleFormat: 6 });
  expect(await configs.getSchedulFormatByCompanyId(2)).toBe(6);
});

it('companies that share their settings have those of the default company if company 0 has none', async () => {
  company.isShared = true;
  await save(
    { CompanyId: 1, ScheduleFormat: 15, GeoStamping: 2, AllowOvertime: 1, IsRestrictArchived: 1 },
    { CompanyId: 2, ScheduleFormat: 30, GeoStamping: 0 },
  );
  for (const companyId of [0, 2]) {
    expect(await configs.getTimeSteps(companyId)).toMatchObject({ step: 15 });
    expect(await configs.getGeoStampingByCompanyId(companyId)).toBe(2);
    expect(await configs.getAllowOverTimeByCompanyId(companyId)).toBe(1);
  }
  expect(configs.isJobReadonly(fromServer(Job, { Stage: STAGE_ARCHIVED }))).toBe(false);
});

it.each([
  [0, 0, false],
  [false, 0, false],
  ['0', 0, false],
  [null, 0, null],
  [1, 1, true],
  [true, 1, true],
  ['1', 1, true],
  [2, 2, 2],
])('a setting that comes as %o is read as off, on or another value', async (sent, single, quotes) => {
  await save({ CompanyId: 1, IsServiceSingleProjectView: sent, IsAllowQuoteToJobConversion: sent });
  expect(await configs.getIsServiceSingleProjectView()).toBe(single);
  expect(await configs.getIsAllowQuoteToJobConversion(1)).toBe(quotes);
});

describe('whether a project is read only', () => {
  const job = (Stage: number) => fromServer(Job, { Stage, IsFullyInvoiced: true });
  const closed = fromServer(Quote, { Closed: true });

  it.each([
    ['an archived job', {}, job(STAGE_ARCHIVED), true],
    ['an archived job if the company allows it', { IsRestrictArchived: 1 }, job(STAGE_ARCHIVED), false],
    ['an invoiced job', { IsRestrictArchived: 1, IsRestrictInvoiced: 0 }, job(STAGE_INVOICED), true],
    ['a closed quote', {}, closed, true],
    ['a closed quote if the company allows it', { IsAllowEditingArchivedQuotes: 1 }, closed, false],
    ['an activity', {}, Object.assign(job(STAGE_ARCHIVED), { isActivity: true }), false],
  ])('%s: $3', async (_, settings, project, isReadonly) => {
    await save({ CompanyId: 1, ...settings });
    await configs.loadData();
    expect([configs.isJobReadonly(project), configs.isJobReadonly({ project })]).toEqual([isReadonly, isReadonly]);
  });
});
