import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { MobileStatus } from './mobile-status';
import { MobileStatusesService } from './mobile-statuses.service';
import { ProjectStatus } from './project-status';
import { ProjectStatusService } from './project-status.service';
import { TimesheetConfigService } from './timesheet-config.service';

let isSharedDefaults = false;

beforeEach(() => {
  isSharedDefaults = false;
  TestBed.configureTestingModule({ providers: withSqlite() });
  Object.assign(TestBed.inject(ConfigService), { isSharedDefaults: async () => isSharedDefaults });
});

describe('a job takes the status that goes with a mobile status', () => {
  const SCHEDULED = 1;
  const FINISHED = 4;

  it.each([
    ['a later one', { Status: SCHEDULED }, {}, 0, FINISHED],
    ['no earlier one', { Status: 5 }, {}, 0, 5],
    ['an earlier one if the company ignores the order', { Status: 5 }, {}, 1, FINISHED],
    ['no earlier one if the status itself keeps the order', { Status: 5 }, { IgnoreStatusPriority: false }, 1, 5],
    ['one instead of an unknown one', { Status: 99 }, {}, 0, FINISHED],
    ['none if the office sets it', { Status: SCHEDULED, AutoAdjust: false }, {}, 0, SCHEDULED],
  ])('%s', async (_, record, status, ignoreStatusPriority, expected) => {
    const [jobs, statuses] = [TestBed.inject(JobsService), TestBed.inject(ProjectStatusService)];
    Object.assign(TestBed.inject(TimesheetConfigService), {
      getIgnoreStatusPriority: async () => ignoreStatusPriority,
    });
    const orders = [SCHEDULED, FINISHED, 5].map(ID => fromServer(ProjectStatus, { ID, DisplayOrder: ID }));
    await statuses.store(orders);
    const finished = { Name: 'Finished', JobStatusCode: FINISHED, Stage: 4 };
    await TestBed.inject(MobileStatusesService).store([
      fromServer(MobileStatus, { ...finished, ID: 25, IsQuote: 1, JobStatusCode: 99 }),
      fromServer(MobileStatus, { ...finished, ID: 15, IsQuote: 0, ...status }),
    ]);
    const project = (model: new () => ProjectTS) => fromServer(model, { Id: 4, AutoAdjust: true, Stage: 2, ...record });
    await jobs.store(project(Job) as Job);

    // A quote with the number of the job leaves the job alone.
    await statuses.updateProjectStatus('Finished', Object.assign(project(Quote), { isQuote: true }));
    expect(await jobs.getBytarVEXId(4)).toMatchObject({ status: record.Status, stage: 2 });

    const job = project(Job);
    await statuses.updateProjectStatus('Finished', job);
    const changed = { status: expected, stage: expected === record.Status ? 2 : 4 };
    expect([job, await jobs.getBytarVEXId(4)]).toMatchObject([changed, changed]);
  });
});

it('work is finished with a required status that ends it, or any that is not required', async () => {
  const statuses = TestBed.inject(MobileStatusesService);
  const status = (Name: string, ScheduleEffect: number, Required: number, more = {}) =>
    fromServer(MobileStatus, { ID: Name.charCodeAt(0), Name, CompanyID: 1, ScheduleEffect, Required, ...more });
  await statuses.store([
    status('A', 3, 1),
    status('B', 2, 1),
    status('C', 2, 0),
    status('D', 0, 0),
    status('E', 3, 0, { IsBreak: 1 }),
    status('F', 3, 0, { IsRemoved: true }),
    status('G', 3, 1, { IsQuote: 1 }),
    status('H', 3, 1, { CompanyID: 2 }),
  ]);
  const names = async (found: Promise<MobileStatus[]>) => (await found).map(({ name }) => name).join('');
  expect(await names(statuses.getJobComplitionStatus(1))).toBe('AC');
  expect(await names(statuses.getQuoteCompletionStatus(1))).toBe('G');
  isSharedDefaults = true;
  expect(await names(statuses.getJobComplitionStatus(1))).toBe('ACH');
  expect([await statuses.getStatusName(65), await statuses.getStatusName(1)]).toEqual(['A', '']);
});
