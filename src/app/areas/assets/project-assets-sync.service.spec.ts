import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetType } from './asset-type';
import { AssetTypeDBService } from './asset-type-db.service';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetsAPIService } from './costcenter-assets-api.service';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { ProjectAssetsSyncService } from './project-assets-sync.service';
import { ServiceLevelsService } from './service-levels.service';

const SITE = '?module=AT&locationIDs=5&useModifiedDate=0';
const SERVICE_LEVELS = 'setup/serviceLevels/?module=AT';

const job = fromServer(Job, {
  Id: 7,
  CompanyId: 3,
  SiteID: 5,
  Sections: { 1: { Departments: { 71: { Assets: [{ Id: 901 }, { Id: 902 }, { Id: 0 }] } } } },
});

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { getDownloadImages: async () => ({}) });
  await TestBed.inject(AssetDBService).store([fromServer(Asset, { Id: 901, LocationID: 5 })]);
  await TestBed.inject(AssetTypeDBService).store([fromServer(AssetType, { Id: 1 })]);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

it('brings only what a job’s assets lack here, and goes on without what doesn’t come', async () => {
  const sync = () => TestBed.inject(ProjectAssetsSyncService).syncProjectAssets(job);
  const first = sync();
  refuse(await nextRequest('?module=AT&locationIDs=-1&assetIDs=902&useModifiedDate=0'), 500);
  (await nextRequest(SITE)).flush([{ Id: 903, LocationID: 5, AssetTypeID: 1, ServiceLevelIDs: [8] }]);
  (await nextRequest(SERVICE_LEVELS)).flush([{ Id: 8 }]);
  expect(await first).toBe(true);
  expect(await TestBed.inject(AssetDBService).getTarvexIds()).toEqual([901, 903]);
  expect(await TestBed.inject(ServiceLevelsService).getTarvexIds()).toEqual([8]);

  const second = sync();
  (await nextRequest('assetIDs=902&useModifiedDate=0')).flush([{ Id: 902, LocationID: 5, ServiceLevelIDs: [8] }]);
  refuse(await nextRequest(SITE), 500);
  expect(await second).toBe(true);
  expect(await TestBed.inject(AssetDBService).getTarvexIds()).toEqual([901, 903, 902]);
});

it('brings the assets of the second company, too, if each has its own customers', async () => {
  const company = { isMultiCompany: true, sharedCustomers: false };
  await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
  const getCompanies = async () => ({ defaultCompany: { id: 2 }, assignedCompanies: [{ id: 2 }, { id: 3 }] });
  Object.assign(TestBed.inject(UserService), { getCompanies });
  const download = TestBed.inject(ProjectAssetsSyncService).getNewAssets(job);
  const list = 'assets/?module=AT&locationIDs=-1&assetIDs=902&useModifiedDate=0';
  (await nextRequest(`companies/2/${list}`)).flush([]);
  (await nextRequest(`companies/3/${list}`)).flush([{ Id: 902, LocationID: 5 }]);
  await download;
  expect(await TestBed.inject(AssetDBService).getTarvexIds()).toEqual([901, 902]);
});

it('a list of a whole job’s assets replaces all but unsent ones, and one that fails changes nothing', async () => {
  const places = TestBed.inject(CostCenterAssetsDBService);
  const place = (DepartmentAssetId: number, DepartmentId: number) =>
    fromServer(CostCenterAsset, { DepartmentAssetId, DepartmentId, ProjectId: 7 });
  await places.store([place(1, 71), Object.assign(place(2, 72), { draft: 1 }), place(3, 72)]);
  const sync = () => TestBed.inject(CostCenterAssetsAPIService).downloadCostCenterAssetsByCostCenterID(3, 7, false, 0);
  const list = 'companies/3/jobs/7/sections/0/costCenters/0/assets/?module=SE';

  const failing = sync();
  refuse(await nextRequest(list), 500);
  await failing;
  expect(await places.getTarvexIds()).toEqual([1, 2, 3]);

  const answered = sync();
  (await nextRequest(list)).flush([]);
  await answered;
  expect(await places.getTarvexIds()).toEqual([2]);
});
