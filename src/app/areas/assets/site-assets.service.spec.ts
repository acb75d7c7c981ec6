import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetDetailsUpdate } from './asset-details-update';
import { AssetMessagesService } from './asset-messages.service';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { SiteAssetsService } from './site-assets.service';

const JOB = fromServer(Job, { Id: 7, CompanyId: 0 });

let assets: AssetDBService;
let messages: ApiMessageDbService;
let places: CostCenterAssetsDBService;
let service: SiteAssetsService;
const isMobileAPIVersionGTE = vi.fn();

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  Object.assign(TestBed.inject(ToastService), { presentToast: async () => undefined });
  Object.assign(TestBed.inject(CommonService), { isMobileAPIVersionGTE });
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  TestBed.inject(AssetMessagesService);
  assets = TestBed.inject(AssetDBService);
  messages = TestBed.inject(ApiMessageDbService);
  places = TestBed.inject(CostCenterAssetsDBService);
  service = TestBed.inject(SiteAssetsService);
});

const valve = () => Object.assign(new Asset(), { id: 'valve', tarVEXId: 0, walkOrder: 4, serviceLevelsID: 2 });
const here = () => Object.assign(new CostCenterAsset(), { id: 'here', assetLocalID: 'valve', costcenterID: 71 });
const breakQueue = () =>
  vi.spyOn(messages, 'storeMessages').mockRejectedValueOnce(new Error('database or disk is full'));

it.each([
  [false, undefined],
  [true, 1],
])(
  'a new asset is at the site and on the cost centre once, however often it is tried (server knows levels: %s)',
  async (knows, levels) => {
    isMobileAPIVersionGTE.mockResolvedValue(knows);
    breakQueue();
    expect(await service.create(JOB, valve(), here(), true)).toBe(false);
    expect([await assets.getCount(), await places.getCount()]).toEqual([0, 0]);
    // The message is queued although the place can't be stored. The next try must not make a second asset.
    vi.spyOn(places, 'store').mockRejectedValueOnce(new Error('database or disk is full'));
    expect(await service.create(JOB, valve(), here(), true)).toBe(false);
    expect(await service.create(JOB, valve(), here(), true)).toBe(true);
    expect([await assets.getIds(), await places.getIds()]).toEqual([['valve'], ['here']]);
    const [{ body }, ...others] = await messages.get();
    // Another message is allowed only with the same id, by which the server recognises the asset.
    expect(others.map(({ id }) => id).filter(id => id !== 'valve')).toEqual([]);
    expect(body).toEqual({
      LocationID: null,
      AssetTypeID: null,
      WalkOrder: 4,
      ContractID: null,
      ServiceLevelID: 2,
      Fields: [],
      ...(levels && { AutoAddServiceLevels: levels }),
    });
  },
);

it('changed details stay on the cost centre, too, while one of their messages waits', async () => {
  await assets.store(Object.assign(valve(), { tarVEXId: 901 }));
  await places.store(Object.assign(here(), { tarVEXId: 9901, assetID: 901, walkOrder: 4 }));
  const move = (walkOrder: number) => {
    const update = { id: 'valve', assetID: 901, placeID: 'here', companyID: 0, projectId: 7, costcenterID: 71 };
    const details = { walkOrder, fields: [], contractId: 0, contractName: '' };
    return service.change(new AssetDetailsUpdate({ ...update, walkOrder }), details);
  };
  const nextMessage = () => {
    void TestBed.inject(TimeSheetAPIMessageService).setIsMessageAvailable(true);
    return nextRequest('/assets/901?module=AT&projectId=7&isQuote=0&departmentId=71');
  };
  const stored = async () =>
    [await assets.getById('valve'), await places.getById('here')].map(one => [one!.walkOrder, one!.draft]);

  breakQueue();
  expect(await move(5)).toBe(false);
  expect(await stored()).toEqual([
    [4, 0],
    [4, 0],
  ]);
  await move(6);
  const first = await nextMessage();
  await move(7);
  first.flush({});
  const second = await nextMessage();
  expect([first, second].map(({ request }) => request.body)).toEqual([{ WalkOrder: 6 }, { WalkOrder: 7 }]);
  expect(await stored()).toEqual([
    [7, 1],
    [7, 1],
  ]);
  second.flush({});
  await vi.waitFor(async () =>
    expect(await stored()).toEqual([
      [7, 0],
      [7, 0],
    ]),
  );
});

it('a new asset that the server has refused goes out again with what was corrected since', async () => {
  isMobileAPIVersionGTE.mockResolvedValue(false);
  const field = (fieldID: number, value: string) => ({ fieldID, value });
  const fields = [field(1, 'Hall'), field(2, '20xx')];
  await service.create(JOB, Object.assign(valve(), { fields }), here(), false);
  const creation = () => nextRequest('/assets/?module=AT&projectId=7&isQuote=0&departmentId=71');
  refuse(await creation(), 422, { errors: [{ message: 'No such date' }] });
  await vi.waitFor(async () => expect((await messages.get())[0]).toMatchObject({ errMsg: 'No such date' }));

  const update = { id: 'valve', assetID: 0, placeID: 'here', companyID: 0, projectId: 7, costcenterID: 71 };
  const details = { walkOrder: 5, fields: [fields[0], field(2, '2026')], contractId: null, contractName: null };
  await service.change(new AssetDetailsUpdate({ ...update, walkOrder: 5, customFileds: [field(2, '2026')] }), details);
  const again = await creation();
  expect(again.request.body).toMatchObject({ WalkOrder: 5, Fields: details.fields });
  again.flush({ Id: 901 });
  await vi.waitFor(async () => expect(await messages.getCount()).toBe(0));
});
