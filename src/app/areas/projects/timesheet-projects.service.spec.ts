import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ModelClass } from '../../base/store/table-types';
import { Schedule } from '../time/schedule';
import { ActivitiesService } from './activities.service';
import { Activity } from './activity';
import { Job } from './job';
import { JobsService } from './jobs.service';
import { MobileStatusLog } from './mobile-status-log';
import { ProjectAsset } from './project-asset';
import { ProjectTS } from './project-ts';
import { Quote } from './quote';
import { QuotesService } from './quotes.service';
import { TimesheetProjectsService } from './timesheet-projects.service';

const record = (Id: number, Materials: object[] = []) => ({
  Id,
  RequestNo: 'Tap',
  Sections: { 1: { Departments: { 41: { Materials }, 42: {} } } },
});

beforeEach(() => TestBed.configureTestingModule({ providers: withSqlite() }));

describe.each<[string, () => TimesheetProjectsService<ProjectTS>, ModelClass<ProjectTS>]>([
  ['jobs', () => TestBed.inject(JobsService), Job],
  ['quotes', () => TestBed.inject(QuotesService), Quote],
])('the %s that a technician works on', (_, inject, model) => {
  let table: TimesheetProjectsService<ProjectTS>;
  const stored = async () => (await table.getBytarVEXId(4))!;
  const copy = () => fromServer(model, record(4));

  beforeEach(async () => {
    table = inject();
    await table.store(copy());
  });

  it('keep what he did through every refresh', async () => {
    const project = copy();
    project.addMobileStatusLog(41, fromServer(MobileStatusLog, { StatusID: 12, Timestamp: '2026-03-05 07:30:00' }));
    expect(await table.updateMobileStatusLogs(project)).toBe(false);
    expect((await stored()).draft).toBe(false);
    expect(await table.updateMobileStatusLogs(project, 41)).toBe(true);

    await table.updateAPIData([record(4), record(5)], false, model);
    expect((await stored()).getCostCenterById(41)!.mobileStatusLogs).toMatchObject([{ statusId: 12 }]);
    expect(await table.copyProject(copy())).toMatchObject({ draft: true });
    expect(await table.getTarvexIds()).toEqual([4, 5]);
  });

  it('lose nothing when two copies are saved at once', async () => {
    const copies = [12, 15].map(StatusID => {
      const project = copy();
      project.addMobileStatusLog(41, fromServer(MobileStatusLog, { StatusID, Timestamp: '2026-03-05 07:30:00' }));
      return project;
    });
    copies[0].getCostCenterById(42)!.assets = [{ tarVEXId: 8 } as ProjectAsset];
    await Promise.all([
      ...copies.map(project => table.updateMobileStatusLogs(project, 41)),
      table.saveOnlyAssetsToLocalDB(copies[0], 42, false),
      table.updateCostcenterMaterials(fromServer(model, record(4, [{ ItemID: 9 }]))),
    ]);
    const project = await stored();
    expect(project.getCostCenterById(41)!.mobileStatusLogs.map(({ statusId }) => statusId)).toEqual([12, 15]);
    expect(project.getCostCenterById(41)!.stockMaterials).toEqual([{ ItemID: 9 }]);
    expect(project.getCostCenterAssets(42)).toEqual([{ tarVEXId: 8 }]);
  });

  it('are stored when they are opened for the first time, once', async () => {
    const found = fromServer(model, record(6));
    expect(await Promise.all([table.copyProject(found), table.copyProject(found)])).toEqual([found, found]);
    expect(await table.getTarvexIds()).toEqual([4, 6]);
    expect(await table.copyProject(copy())).toMatchObject({ draft: false });
  });
});

it('new assets get the ids that the server gave them, in the table and on the open card', async () => {
  const jobs = TestBed.inject(JobsService);
  const asset = () => ({ id: 'pump', tarVEXId: 0, hasEdit: true }) as ProjectAsset;
  const open = fromServer(Job, record(4));
  open.getCostCenterById(41)!.assets = [asset()];
  await jobs.store(open);
  jobs.projectInfo = open;
  jobs.tempData = { assets: [asset()] };
  await jobs.updateJobAssetsID({ projectId: 4 }, [{ ID: 'pump', tarVEXID: 80 }]);
  const known = [{ id: 'pump', tarVEXId: 80, hasEdit: false }];
  expect((await jobs.getBytarVEXId(4))!.getProjectAssets()).toEqual(known);
  expect([open.getProjectAssets(), jobs.tempData.assets]).toEqual([known, known]);
});

it('a test that is given up is not sent again with others, and a new asset goes from the open card, too', async () => {
  const jobs = TestBed.inject(JobsService);
  const assets = () =>
    [
      { id: 'pump', tarVEXId: 0, hasEdit: true },
      { tarVEXId: 80, hasEdit: true },
      { tarVEXId: 81, hasEdit: true },
    ] as ProjectAsset[];
  const open = fromServer(Job, record(4));
  open.getCostCenterById(41)!.assets = assets();
  await jobs.store(open);
  Object.assign(jobs, { projectInfo: open, tempData: { assets: assets() } });
  await jobs.forgetAssets(4, ({ id, tarVEXId }) => id === 'pump' || tarVEXId === 80);
  const left = [
    { tarVEXId: 80, hasEdit: false },
    { tarVEXId: 81, hasEdit: true },
  ];
  expect((await jobs.getBytarVEXId(4))!.getProjectAssets()).toEqual(left);
  expect([open.getProjectAssets(), jobs.tempData!.assets]).toEqual([left, left]);
});

describe('the job that stands for an activity', () => {
  it.each([
    ['its own company', false, 51, { companyId: 2, customerName: 'Toolbox talk', activityLabourTypeId: 31 }],
    ['the user’s company if all share their defaults', true, 51, { companyId: 1, customerName: 'Toolbox talk' }],
    ['the schedule’s record of a deleted activity', false, 60, { companyId: 2, customerName: 'Stocktake' }],
    ['no name if nothing tells it', false, 61, { companyId: 1, customerName: '' }],
  ])('has %s', async (_, isShared, id, expected) => {
    Object.assign(TestBed.inject(ConfigService), { isSharedDefaults: async () => isShared });
    Object.assign(TestBed.inject(UserService), { getDefaultCompanyID: async () => 1 });
    const activity = fromServer(Activity, { Id: 51, Name: 'Toolbox talk', CompanyId: 2, LabourTypeId: 31 });
    await TestBed.inject(ActivitiesService).store(activity);
    const deleted = fromServer(Schedule, { DeletedActivity: { Id: 60, Name: 'Stocktake', CompanyId: 2 } });
    const job = await TestBed.inject(JobsService).getNewActivityObject(id, id === 60 ? deleted : undefined);
    expect(job).toMatchObject({ isActivity: true, tarVEXId: id, ...expected });
  });
});
