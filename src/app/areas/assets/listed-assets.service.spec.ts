import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetType } from './asset-type';
import { ListedAssets, ListedAssetsService, isUntested, unsavedTestsIn } from './listed-assets.service';
import { ServiceLevel } from './service-level';
import { ServiceLevelsService } from './service-levels.service';

const SITE = 507;
const entry = (Id: number, TestResult: number | boolean | null, pressure: string, AssetTypeID = 3) => ({
  Id,
  TestResult,
  AssetTypeID,
  ServiceLevelID: 8,
  FailurePoints: [],
  Notes: '',
  TestedEmployeeID: 99,
  TestReadings: [{ id: 901, name: 'Pressure', value: pressure }],
});
const extinguisher = fromServer(AssetType, {
  Id: 3,
  Name: 'Fire extinguisher',
  CustomFields: [
    { fieldID: 1, fieldName: 'Location', type: 1 },
    { fieldID: 2, fieldName: 'Installed', type: 2 },
  ],
  TestReadings: [{ fieldID: 901, fieldName: 'Pressure', mandatory: true }],
  ServiceLevels: [],
});

let service: ListedAssetsService;
let job: Job;
let listed: ListedAssets;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: withServer() });
  service = TestBed.inject(ListedAssetsService);
  listed = {};
  job = fromServer(Job, {
    Id: 1001,
    SiteID: SITE,
    Sections: {
      1: {
        Departments: {
          501: { Assets: [entry(72, -1, ''), entry(71, null, '12'), entry(73, -1, '12'), entry(74, false, '3')] },
          502: { Assets: [entry(71, null, '12')] },
        },
      },
    },
  });
  await TestBed.inject(JobsService).store(job);
  await TestBed.inject(ServiceLevelsService).store(fromServer(ServiceLevel, { Id: 8, Name: 'Yearly' }));
  const asset = (Id: number | null, WalkOrder: number, location: string, installed = '') =>
    fromServer(Asset, {
      Id,
      WalkOrder,
      AssetTypeID: 3,
      LocationID: SITE,
      Fields: [
        { fieldID: 1, name: 'Location', value: location },
        { fieldID: 2, name: 'Installed', value: installed },
      ],
    });
  await TestBed.inject(AssetDBService).store([
    asset(71, 2, 'Lobby', '2030-03-04'),
    asset(72, 1, 'Roof', 'last spring'),
    asset(73, 3, 'Cellar'),
    asset(74, 4, 'Kitchen'),
    asset(null, 5, 'Garage'),
  ]);
  await service.loadLocationAssets(listed, job, [extinguisher]);
});

const ofCostCentre = () => listed.assets!.filter(({ costcenterId }) => costcenterId === 501);
const breakQueue = () =>
  vi.spyOn(TestBed.inject(ApiMessageDbService), 'storeMessages').mockRejectedValueOnce(new Error('full'));

it('lists the assets of a job as they stand at their site, in the order of the walk', () => {
  expect(listed.assets!.map(({ tarVEXId, costcenterId }) => `${tarVEXId}@${costcenterId}`).join(' ')).toBe(
    '72@501 71@501 71@502 73@501 74@501',
  );
  const [roof, lobby] = listed.assets!;
  const values = [roof, lobby].map(({ assetType }) => assetType!.customFields.map(({ fieldValue }) => fieldValue));
  expect(values).toEqual([
    ['Roof', 'Invalid date: last spring'],
    ['Lobby', '04 Mar 2030'],
  ]);
  expect(lobby).toMatchObject({ serviceLevelName: 'Yearly', fields: [{ searchValue: 'lobby' }, {}] });
});

it('puts an asset of the site on the cost centre, or leaves it where it is', async () => {
  await service.loadAllLocationAssets(listed, job, [extinguisher]);
  const garage = listed.assets!.at(-1)!;
  expect(garage).toMatchObject({ walkOrder: 5, assetTypeName: 'Fire extinguisher' });
  breakQueue();
  expect(await service.add(garage, job, 501)).toBe(false);
  expect([garage.costcenterId, job.getCostCenterAssets(501).length]).toEqual([undefined, 4]);

  const contract = { contractId: 77, contractName: 'Fire safety' };
  Object.assign(garage, contract);
  expect(await service.add(garage, job, 501)).toBe(true);
  expect(job.getCostCenterAssets(501)).toHaveLength(5);
  for (const asset of [garage, job.getCostCenterAssets(501)[4]])
    expect(asset).toMatchObject({ costcenterId: 501, ...contract });
  // The asset isn't stored a second time, although it is new to the server.
  expect(await TestBed.inject(AssetDBService).getCount()).toBe(5);
});

it('passes what is untested and lacks no reading, whichever way the server says so', async () => {
  breakQueue();
  expect(await service.passUntested(ofCostCentre(), job, 501)).toBeUndefined();
  expect(job.getCostCenterAssets(501).map(({ testResult }) => testResult)).toEqual([-1, null, -1, 0]);

  const required = await service.passUntested(ofCostCentre(), job, 501);
  expect(required).toMatchObject([{ tarVEXId: 72, mandatoryTestFieldCount: 1 }]);
  // -1 stands for nobody: the user could not correct somebody else's test.
  const results = [
    [-1, 99],
    [1, -1],
    [1, -1],
    [0, 99],
  ];
  for (const assets of [ofCostCentre(), job.getCostCenterAssets(501)])
    expect(assets.map(({ testResult, testedEmployeeID }) => [testResult, testedEmployeeID])).toEqual(results);
});

it('passes nothing whose test was cut short', async () => {
  const [, begun] = ofCostCentre();
  await TestBed.inject(UnsavedInputService).keep(unsavedTestsIn(job, begun)[0], { testResult: 0 });
  expect(await service.passUntested(ofCostCentre(), job, 501)).toContain(begun);
});

it('lists an asset as untested whose next test was cut short', async () => {
  const failed = ofCostCentre().at(-1)!;
  // The asset was new when its test began, and has a server id now.
  await TestBed.inject(UnsavedInputService).keep(unsavedTestsIn(job, { ...failed, tarVEXId: 0 })[0], { testResult: 1 });
  expect(failed.testResult).toBe(0);
  const loadAs = async (employeeId: number) => {
    listed = {};
    vi.spyOn(TestBed.inject(UserService), 'getEmployeeId').mockResolvedValue(employeeId);
    await service.loadLocationAssets(listed, job, [extinguisher]);
    const asset = ofCostCentre().at(-1)!;
    return [asset.testResult, isUntested(asset)];
  };
  // The saved result stays, so that the technician can take it back.
  expect(await loadAs(99)).toEqual([0, true]);
  // What a colleague has found stays.
  expect(await loadAs(7)).toEqual([0, false]);
});

it('passes no asset whose type cannot be downloaded', async () => {
  listed = {};
  const loading = service.loadLocationAssets(listed, job, []);
  refuse(await nextRequest('/setup/assetTypes/3?module=AT&'), 500);
  await loading;
  expect(await service.passUntested(ofCostCentre(), job, 501)).toHaveLength(3);
});
