import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { Asset } from './asset';
import { AssetAPIService } from './asset-api.service';
import { AssetDBService } from './asset-db.service';

let assetAPIService: AssetAPIService;
let assets: AssetDBService;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { getDownloadImages: async () => ({}) });
  assetAPIService = TestBed.inject(AssetAPIService);
  assets = TestBed.inject(AssetDBService);
  await assets.store(Object.assign(new Asset(), { id: 'old', tarVEXId: 900, locationID: 5 }));
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

it('a site’s assets are replaced once all pages have come, and their types follow', async () => {
  const site = 'companies/3/assets/?locationIDs=5&module=SE';
  const headers = { 'result-pages': '2' };
  const firstPage = async () =>
    (await nextRequest(site)).flush([{ Id: 901, LocationID: 5, AssetTypeID: 1 }], { headers });

  const interrupted = assetAPIService.downloadAssetsByLocationID(3, 5);
  await firstPage();
  refuse(await nextRequest(`${site}&page=2`), 500);
  await interrupted;
  expect(await assets.getTarvexIds()).toEqual([900]);

  const refreshed = assetAPIService.downloadAssetsByLocationID(3, 5);
  await firstPage();
  (await nextRequest(`${site}&page=2`)).flush([{ Id: 902, LocationID: 5, AssetTypeID: 1 }]);
  (await nextRequest('companies/0/setup/assetTypes/?module=AT')).flush([{ Id: 1, Name: 'Pump' }]);
  await refreshed;
  expect(await assets.getTarvexIds()).toEqual([901, 902]);
});

it('single assets are downloaded even if they haven’t changed, and the stored ones stay', async () => {
  expect(await assetAPIService.downloadAssetsByAssetIDs([])).toEqual([]);
  const download = assetAPIService.downloadAssetsByAssetIDs([901, 902]);
  const request = await nextRequest('?module=AT&locationIDs=-1&assetIDs=901%2C902&useModifiedDate=0');
  expect(request.request.headers.has('If-Modified-Since')).toBe(false);
  request.flush([{ Id: 901 }, { Id: 902 }]);
  expect((await download).map(({ tarVEXId }) => tarVEXId)).toEqual([901, 902]);
  expect(await assets.getTarvexIds()).toEqual([900, 901, 902]);
});

it('of a job, only the changed assets are sent, in one message for each cost centre', () => {
  const Departments = { 11: { Assets: [{ Id: 1 }, { Id: 2 }] }, 12: { Assets: [{ Id: 3 }] } };
  const job = fromServer(Job, { Id: 7, CompanyId: 3, Sections: { 1: { Departments } } });
  expect(assetAPIService.getEntityObjects(job)).toEqual([]);
  job.passProjectAsset(2, 11);
  expect(assetAPIService.getAssetMessages(job)).toMatchObject([
    { url: '/updateAssets/?module=AT', body: { ProjectID: 7, JobCardDepID: 11, Assets: [{ AssetID: 2 }] } },
  ]);
});
