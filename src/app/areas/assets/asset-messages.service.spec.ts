import { HttpTestingController } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { nextRequest, withServer } from '../../../testing/server';
import { EntityType } from '../../base/basics/entity-type';
import { EventService } from '../../base/basics/event.service';
import { RequestMethod } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { LoginService } from '../../shell/session/login.service';
import { AttachmentMessagesService } from '../attachments/attachment-messages.service';
import { Attachment } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectAsset } from '../projects/project-asset';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetDetailsUpdate } from './asset-details-update';
import { AssetMessagesService } from './asset-messages.service';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetResults } from './cost-center-asset-results';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { NewCostCenterAssets } from './new-cost-center-assets';

const JOB = { projectID: 7, isQuote: 0, costcenterID: 71 };

let assets: AssetDBService;
let attachments: AttachmentDBService;
let messages: ApiMessageDbService;
let places: CostCenterAssetsDBService;
let sender: TimeSheetAPIMessageService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  TestBed.inject(AssetMessagesService);
  assets = TestBed.inject(AssetDBService);
  attachments = TestBed.inject(AttachmentDBService);
  messages = TestBed.inject(ApiMessageDbService);
  places = TestBed.inject(CostCenterAssetsDBService);
  sender = TestBed.inject(TimeSheetAPIMessageService);
});
afterEach(() => TestBed.inject(HttpTestingController).verify());

const asset = (id: string, tarVEXId = 0) => Object.assign(new Asset(), { id, tarVEXId, locationID: 5, draft: 1 });
const place = (id: string, more: Partial<CostCenterAsset>) =>
  Object.assign(new CostCenterAsset(), { id, tarVEXId: 0, assetID: 0, draft: 1, ...JOB, ...more });

/** Makes a message as the pages queue it. */
const made = (type: EntityType, method: RequestMethod, entityObj: object) =>
  messages.populateObject(type, method, { entityObj })!;
const newAsset = (record: Asset) =>
  made(
    'asset',
    'post',
    new NewCostCenterAssets({
      id: 'new',
      companyID: 0,
      projectId: 7,
      isQuote: false,
      costcenterID: 71,
      assets: [record],
    }),
  );
const results = (list: ServerRecord[], more = {}) =>
  new CostCenterAssetResults({
    companyId: 0,
    projectId: 7,
    isQuote: false,
    assetCostCenterId: 71,
    assets: list,
    ...more,
  });
const tests = (...list: CostCenterAsset[]) => made('assets-test', 'patch', results(list));

const nextMessage = (end: string) => {
  // Starts the loop at once. Otherwise its timer would, seconds later.
  void sender.setIsMessageAvailable(true);
  return nextRequest(end);
};

it('a new asset brings its ids to all that waits for them', async () => {
  await assets.store(asset('valve'));
  const here = place('here', { assetLocalID: 'valve', testResult: 1 });
  const there = place('there', { assetLocalID: 'valve', costcenterID: 72 });
  await places.store([here, there]);
  await attachments.store([
    new Attachment({ uuID: 'a', id: 'valve', type: 'assets' }),
    new Attachment({ uuID: 'b', id: 'here', type: 'assetTestResult' }),
  ]);
  const details = new AssetDetailsUpdate({ id: 'valve', companyID: 0, projectId: 7, costcenterID: 71, walkOrder: 3 });
  await messages.storeMessages([
    tests(here),
    made('costcenter-asset', 'post', there),
    made('asset', 'patch', details),
    newAsset(asset('valve')),
  ]);

  const creation = await nextMessage('/assets/?module=AT&projectId=7&isQuote=0&departmentId=71');
  // A refresh may be faster than the answer.
  await assets.updateAPIData([{ Id: 901, LocationID: 5 }], true, Asset);
  await places.updateAPIData([{ DepartmentAssetId: 9901, AssetID: 901 }], true, CostCenterAsset);
  creation.flush({ Id: 901, DepartmentAssetID: 9901 });

  const tested = await nextMessage('/jobs/7/sections/0/costCenters/71/assets/multiple/?module=AT');
  expect(tested.request.body).toMatchObject([{ DepartmentAssetId: 9901, TestResult: 1 }]);
  expect(await places.getById('here')).toMatchObject({ tarVEXId: 9901, assetID: 901, draft: 1 });
  tested.flush({});
  const added = await nextMessage('/jobs/7/sections/0/costCenters/72/assets/?module=AT');
  expect(added.request.body).toEqual({ AssetID: 901 });
  added.flush({ DepartmentAssetId: 9902 });
  const changed = await nextMessage('/assets/901?module=AT&projectId=7&isQuote=0&departmentId=71');
  expect(changed.request.body).toEqual({ WalkOrder: 3 });
  expect((await assets.get()).map(({ id, tarVEXId, draft }) => [id, tarVEXId, draft])).toEqual([['valve', 901, 1]]);
  changed.flush({});

  await vi.waitFor(async () => expect(await messages.getCount()).toBe(0));
  expect((await assets.getById('valve'))?.draft).toBe(0);
  expect(await places.get()).toMatchObject([
    { id: 'here', tarVEXId: 9901, assetID: 901, draft: 0 },
    { id: 'there', tarVEXId: 9902, assetID: 901, draft: 0 },
  ]);
  expect((await attachments.get()).map(({ id }) => id)).toEqual([901, 9901]);
});

describe('a result that waits', () => {
  /** "1:0 2:1" are two assets with their results. */
  const read = (text: string) =>
    text.split(' ').map(entry => {
      const [tarVEXId, testResult] = entry.split(':').map(Number);
      return { tarVEXId, testResult };
    });
  const write = ({ assets }: ServerRecord) =>
    assets.map(({ tarVEXId, testResult }: ServerRecord) => `${tarVEXId}:${testResult}`).join(' ');

  it.each<[string, string, string, string[], object?]>([
    ['is replaced by a newer one', '1:0', '1:1', ['1:1']],
    ['is replaced by a newer one among others', '1:0', '2:1 1:1', ['2:1 1:1']],
    ['stays with those that have no newer one', '1:0 2:0', '2:1', ['1:0 2:0', '2:1']],
    ['stays beside that of another asset', '1:0', '2:1', ['1:0', '2:1']],
    ['stays beside that on another cost centre', '1:0', '1:1', ['1:0', '1:1'], { assetCostCenterId: 72 }],
    ['stays beside that of a quote', '1:0', '1:1', ['1:0', '1:1'], { isQuote: true }],
  ])('%s', async (_, first, second, expected, other = {}) => {
    for (const type of ['assets', 'assets-test'] as const) {
      await messages.storeMessages([made(type, 'post', results(read(first)))]);
      await messages.storeMessages([made(type, 'post', results(read(second), other))]);
    }
    const queued = await messages.get();
    expect(queued.map(({ entity }) => write(entity!.entityObj))).toEqual([...expected, ...expected]);
  });

  it('hands the creation of its asset over to the newer result that replaces it', async () => {
    const id = 'valve';
    const details = { customFields: [{ fieldID: 1, fieldValue: 'Laundry' }], assetTypeID: 4 };
    const creation = { id, startDate: '2030-01-01', addToDep: true, autoAddServiceLevels: true, ...details };
    await messages.storeMessages([made('assets', 'post', results([creation]))]);
    await messages.storeMessages([
      made('assets', 'post', results([{ id, testResult: 1, addToDep: false, ...details }])),
    ]);
    const [{ body }, ...others] = await messages.get();
    expect(others).toEqual([]);
    expect(body).toMatchObject({
      Assets: [
        {
          AssetID: -1,
          ID: 'valve',
          StartDate: '2030-01-01',
          AddToDep: true,
          AutoAddServiceLevels: 1,
          Fields: [{ ID: 1, Value: 'Laundry' }],
          TestResults: { Result: 1 },
        },
      ],
    });
  });
});

it('an asset that was made with its first result is not made again with the next', async () => {
  await assets.store(asset('valve'));
  const result = (testResult: number) => made('assets', 'post', results([{ id: 'valve', testResult }]));
  await messages.storeMessages([result(0)]);
  const first = await nextMessage('/updateAssets/?module=AT');
  expect(first.request.body).toMatchObject({ Assets: [{ AssetID: -1 }] });
  await messages.storeMessages([result(1)]);
  first.flush([{ ID: 'valve', tarVEXID: 901 }]);
  const second = await nextMessage('/updateAssets/?module=AT');
  expect(second.request.body).toMatchObject({ Assets: [{ AssetID: 901 }] });
  expect((await assets.getById('valve'))?.draft).toBe(1);
  second.flush([{ ID: '', tarVEXID: 901 }]);
  await vi.waitFor(async () => expect((await assets.getById('valve'))?.draft).toBe(0));
});

it('a new asset that is given up goes with all that waits for it, and nothing else', async () => {
  await assets.store([asset('valve'), asset('boiler', 902)]);
  const [fresh, known] = [place('fresh', { assetLocalID: 'valve' }), place('known', { tarVEXId: 9902, assetID: 902 })];
  await places.store([fresh, known]);
  const photo = new Attachment({ uuID: 'a', id: 'fresh', type: 'assetTestResult' });
  await attachments.store(photo);
  const creation = newAsset(asset('valve'));
  const waiting = Object.assign(tests(fresh, known), { backgroundSyncStatusTS: 'waitingInfo' });
  const others = [tests(fresh), made('costcenter-asset', 'post', fresh), made('attachments', 'post', photo)];
  await messages.storeMessages([creation, waiting, ...others]);
  await sender.discard(creation);

  const rest = await nextMessage('/assets/multiple/?module=AT');
  expect(rest.request.body).toMatchObject([{ DepartmentAssetId: 9902 }]);
  rest.flush({});
  await vi.waitFor(async () => expect(await messages.getCount()).toBe(0));
  expect([await assets.getIds(), await places.getIds(), await attachments.get()]).toEqual([['boiler'], ['known'], []]);
});

it('a new asset that is discarded also leaves the record of its job, and the card counts its assets again', async () => {
  const jobs = TestBed.inject(JobsService);
  const costCentre = { 71: { DepartmentID: 1 } };
  const job = fromServer(Job, { Id: 7, Sections: { 1: { Departments: costCentre } } });
  job.getCostCenterAssets(71).push({ id: 'valve', tarVEXId: 0 } as ProjectAsset);
  await jobs.store(job);
  await assets.store(asset('valve'));
  const creation = made('assets', 'post', results([{ id: 'valve', testResult: 1 }]));
  await messages.storeMessages([creation]);
  const counted = firstValueFrom(TestBed.inject(EventService).events.EVENT_ASSET_UPDATED);
  await sender.discard(creation);
  await counted;
  expect((await jobs.getBytarVEXId(7))!.getProjectAssets()).toEqual([]);
});

it('a photo finds its asset after a logout that has emptied the tables', async () => {
  Object.assign(TestBed.inject(UserService), { clearData: async () => undefined, vacuumDB: async () => undefined });
  TestBed.inject(AttachmentMessagesService);
  await places.store(place('here', { tarVEXId: 9901, draft: 0 }));
  await messages.storeMessages([made('attachments', 'post', new Attachment({ id: 'here', type: 'assetTestResult' }))]);
  await TestBed.inject(LoginService).clearData(true);
  expect(await places.get()).toEqual([]);
  expect(await messages.get()).toMatchObject([{ body: { ID: 9901 } }]);
});
