import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { EventService } from '../../base/basics/event.service';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetService, EditedAsset } from './asset.service';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';

let assets: AssetService;
let messages: ApiMessageDbService;
let places: CostCenterAssetsDBService;
let toasts: string[];
let events: string[];

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  // Nothing is sent while nobody is logged in.
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => false });
  assets = TestBed.inject(AssetService);
  messages = TestBed.inject(ApiMessageDbService);
  places = TestBed.inject(CostCenterAssetsDBService);
  toasts = [];
  events = [];
  Object.assign(TestBed.inject(ToastService), { presentToast: async (text: string) => void toasts.push(text) });
  for (const name of ['EVENT_ASSET_UPDATED', 'SAVE_CHANGES'] as const)
    TestBed.inject(EventService).events[name].subscribe(() => events.push(name));
});

const breakQueue = () =>
  vi.spyOn(messages, 'storeMessages').mockRejectedValueOnce(new Error('database or disk is full'));
const siteAsset = Object.assign(new Asset(), { id: 'a', tarVEXId: 71, assetTypeID: 3, walkOrder: 2 });
const add = () => assets.createCostcenterAsset(siteAsset, 501, 12, false, 1);

const fill = () => vi.spyOn(places, 'store').mockRejectedValueOnce(new Error('database or disk is full'));

it('an asset is put on a cost centre and tested, or the page hears that it has to try again', async () => {
  breakQueue();
  expect(await add()).toBeNull();
  expect(await places.getCount()).toBe(0);
  // The message is queued although the place can't be stored. The next try replaces it instead of adding the asset a
  // second time.
  fill();
  expect(await add()).toBeNull();
  const [{ id, entityId }] = await messages.get();
  const place = (await add())!;
  expect((await messages.get()).map(message => [message.id, message.entityId])).toEqual([[id, entityId]]);
  expect(place.id).toBe(entityId);

  place.testResult = 1;
  breakQueue();
  expect(await assets.submitAssetTestResult(1, [place])).toBe(false);
  expect((await places.getById(place.id))!.testResult).toBe(-1);
  expect(toasts).toEqual(Array(3).fill('Unable to add Asset into background queue, please try again '));

  expect(await assets.submitAssetTestResult(1, [place])).toBe(true);
  expect((await places.getById(place.id))!.testResult).toBe(1);
  expect((await messages.get()).map(({ entityType }) => entityType)).toEqual(['costcenter-asset', 'assets-test']);
  expect(events).toEqual(['EVENT_ASSET_UPDATED', 'SAVE_CHANGES', 'EVENT_ASSET_UPDATED', 'SAVE_CHANGES']);
});

it('the record of a job keeps its assets, each of which is known by either id', async () => {
  const jobs = TestBed.inject(JobsService);
  const department = { DepartmentID: 501, CostCenterID: 501, Assets: [{ Id: 71, TestResult: null }] };
  const job = fromServer(Job, {
    Id: 12,
    SiteID: 5,
    CompanyId: 1,
    Sections: { 1: { Departments: { 501: department } } },
  });
  await jobs.store(job);
  const costCenterId = job.getCostcentersIDs()[0];
  const known = { ...job.getCostCenterAssets(costCenterId)[0], testResult: 1, hasEdit: true } as EditedAsset;
  const fresh = {
    id: 'new',
    tarVEXId: 0,
    assetTypeID: 3,
    testResult: null,
    customFields: [],
    hasEdit: true,
  } as unknown;
  for (const asset of [known, fresh as EditedAsset, { ...(fresh as EditedAsset), testResult: 0 }])
    assets.saveAssetProjectData(asset, job, costCenterId);
  const stored = async () =>
    (await jobs.getBytarVEXId(12))!.getCostCenterAssets(costCenterId).map(({ testResult }) => testResult);

  const submit = () => assets.submitBulkAssets(job, costCenterId, job.getCostCenterAssets(costCenterId));
  breakQueue();
  expect(await submit()).toBe(false);
  expect(await stored()).toEqual([null]);

  expect(await submit()).toBe(true);
  expect(await stored()).toEqual([1, 0]);
  expect(await TestBed.inject(AssetDBService).getIds()).toEqual(['new']);
  const [{ entity }] = await messages.get();
  expect(entity!.entityObj['assets']).toHaveLength(2);
});
