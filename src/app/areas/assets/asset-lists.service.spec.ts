import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ServerRecord } from '../../base/store/server-record';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetCostCenterFilters, AssetSiteFilters } from './asset-list-filters';
import { AssetListsService, AssetQuery } from './asset-lists.service';
import { unsavedTestsOf } from './asset-test';
import { AssetType } from './asset-type';
import { AssetTypeDBService } from './asset-type-db.service';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';

const PLACE = { projectID: 7, isQuote: 0, costcenterID: 71 };
const ofJob = () => new AssetCostCenterFilters(Object.entries(PLACE).map(([name, value]) => ({ name, value })));
const ofSite = () => new AssetSiteFilters([{ name: 'locationID', value: 5 }]);
const room = (value: string) => [{ fieldID: 1, name: 'Room', value }];

let lists: AssetListsService;
let places: CostCenterAssetsDBService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  lists = TestBed.inject(AssetListsService);
  places = TestBed.inject(CostCenterAssetsDBService);
});

const place = (tarVEXId: number, more: Partial<CostCenterAsset>) =>
  Object.assign(new CostCenterAsset(), {
    id: `p${tarVEXId}`,
    tarVEXId,
    assetID: tarVEXId,
    walkOrder: tarVEXId,
    assetTypeID: 1,
    ...PLACE,
    ...more,
  });
const idsOf = ({ assets }: { assets: ServerRecord[] }) => assets.map(({ id }) => id).join(' ');

it('shows fifty assets a page, and the last page if the wanted one is gone', async () => {
  await places.store(Array.from({ length: 120 }, (_, at) => place(at + 1, {})));
  const show = (page: number) => lists.getAssets(PLACE, { list: ofJob(), search: '', page });
  expect(await show(2)).toMatchObject({ count: 120, page: 2, pages: 3, assets: { length: 50, 0: { id: 'p51' } } });
  expect(await show(9)).toMatchObject({ page: 3, assets: { length: 20 } });
});

it('searches the whole cost centre, whatever is chosen besides', async () => {
  await places.store([
    place(1, { testResult: 1, fields: room('Lobby') }),
    place(2, { fields: room('Lobby') }),
    place(3, { fields: room('Roof') }),
  ]);
  const list = ofJob();
  list.filterKey.push({ name: 'testResult', value: 1 });
  expect(idsOf(await lists.getAssets(PLACE, { list, search: '', page: 1 }))).toBe('p1');
  expect(idsOf(await lists.getAssets(PLACE, { list, search: 'lobby', page: 1 }))).toBe('p1 p2');
});

it('lists an asset as untested whose next test was cut short, unless a colleague has tested it', async () => {
  const byColleague = place(3, { testResult: 0, testedEmployeeID: 99 });
  await places.store([place(1, { testResult: 1 }), place(2, { testResult: 1 }), byColleague]);
  for (const id of ['p2', 'p3']) await TestBed.inject(UnsavedInputService).keep(unsavedTestsOf({ id })[0], {});
  const { assets } = await lists.getAssets(PLACE, { list: ofJob(), search: '', page: 1 });
  // The saved result stays, so that the technician can take it back.
  expect(assets.map(({ testResult, isInterrupted }) => [testResult, !!isInterrupted])).toEqual([
    [1, false],
    [1, true],
    [0, false],
  ]);

  const asset = { id: 'a', tarVEXId: 2, locationID: 5, assetTypeID: 1, fields: [] };
  await TestBed.inject(AssetDBService).store([Object.assign(new Asset(), asset)]);
  const ofTheSite = await lists.getSiteAssets(PLACE, { list: ofSite(), search: '', page: 1 });
  expect(ofTheSite.assets).toMatchObject([{ testResult: 1, isInterrupted: true }]);
});

it.each<[string, Partial<AssetQuery>, string]>([
  ['all', {}, 'p1 b new here'],
  ['what is not on the cost centre', { isHidingAssigned: true }, 'b new'],
  ['a code, whatever type is chosen', { search: 'FX-2', isBarcode: true }, 'b'],
])('lists of a site %s', async (_, query, expected) => {
  const asset = (id: string, tarVEXId: number | null, more: Partial<Asset>) =>
    Object.assign(new Asset(), { id, tarVEXId, locationID: 5, assetTypeID: 1, fields: [], ...more });
  await TestBed.inject(AssetDBService).store([
    asset('a', 1, { walkOrder: 1 }),
    asset('b', 2, { walkOrder: 2, fields: room('FX-2') }),
    // The server doesn't know `new` and `local` yet.
    asset('gone', 3, { walkOrder: 2, removed: 1, fields: room('FX-2') }),
    asset('new', null, { walkOrder: 3 }),
    asset('local', null, { walkOrder: 4 }),
  ]);
  await places.store([place(1, {}), place(0, { id: 'here', assetID: null, assetLocalID: 'local' })]);
  const list = ofSite();
  if (query.isBarcode) list.setFilters([{ name: 'assetTypeID', value: 9 }]);
  const found = await lists.getSiteAssets(PLACE, { list, search: '', page: 1, ...query });
  expect(idsOf(found)).toBe(expected);
  expect(found.count).toBe(found.assets.length);
});

it.each([
  ['a label in a field of any kind', 'l1-04', 'p1', true],
  ['the id of the asset', '4', 'p4', true],
  ['two assets', 'Roof', 'p2 p3', true],
  ['part of longer labels', '1-04', 'p1 p2', false],
])('a scan finds %s', async (_, code, expected, isExact) => {
  const labelled = (label: string, name: string) => ({
    fields: [...room(name), { fieldID: 2, name: 'Label', value: label }],
  });
  await places.store([
    place(1, labelled('L1-04', 'Lobby')),
    place(2, labelled('L1-040', 'Roof')),
    place(3, labelled('L2', 'Roof')),
    place(4, labelled('L3', 'Cellar 14')),
    place(5, { ...labelled('L1-04', 'Lobby'), costcenterID: 72 }),
  ]);
  const scanned = await lists.scan(PLACE, code);
  expect([idsOf(scanned), scanned.isExact]).toEqual([expected, isExact]);
});

describe('passing all that is untested', () => {
  const reading = (value: string | null) => [{ id: 901, name: 'Pressure', value: value as string }];

  beforeEach(async () => {
    await TestBed.inject(AssetTypeDBService).store(
      Object.assign(new AssetType(), { tarVEXId: 1, testReadings: [{ fieldID: 901, mandatory: true }] }),
    );
    await places.store([
      place(1, { testReadings: reading('12'), testedEmployeeID: 99 }),
      place(2, { testReadings: reading('0') }),
      place(3, { testReadings: reading('') }),
      place(4, { testReadings: reading(null) }),
      place(5, { testReadings: [] }),
      place(6, { testReadings: reading('12'), assetTypeID: 99 }),
      place(7, { testReadings: reading('12'), testResult: 0 }),
      place(8, { testReadings: reading('12'), costcenterID: 72 }),
    ]);
  });

  const results = async () => (await places.get({ sortBy: ['tarVEXId'] })).map(({ testResult }) => testResult);

  it('leaves out what lacks a reading or is of an unknown type', async () => {
    const required = await lists.passUntested(await lists.getUntested(PLACE), 0);
    expect(required!.map(({ id, mandatoryTestFieldCount }) => `${id}:${mandatoryTestFieldCount}`)).toEqual([
      'p3:1',
      'p4:1',
      'p5:1',
      'p6:1',
    ]);
    expect(await results()).toEqual([1, 1, -1, -1, -1, -1, 0, -1]);
    expect(await places.getById('p1')).toMatchObject({ testedEmployeeID: -1 });
    const [message, ...others] = await TestBed.inject(ApiMessageDbService).get();
    expect(others).toEqual([]);
    expect(message.entity!.entityObj['assets'].map(({ id }: ServerRecord) => id)).toEqual(['p1', 'p2']);
  });

  it('leaves alone what is of another type than the chosen one', async () => {
    const list = ofJob();
    list.setFilters([{ name: 'assetTypeID', value: 99 }]);
    list.filterKey.push({ name: 'testResult', value: 0 });
    expect(
      (await lists.passUntested(await lists.getUntested(list.convertToAssetFilter()), 0))!.map(({ id }) => id),
    ).toEqual(['p6']);
    expect(await results()).toEqual([-1, -1, -1, -1, -1, -1, 0, -1]);
  });

  it.each([
    ['before the server knew the asset', { id: 'p2' }],
    ['before a login gave it another local id', { tarVEXId: 2, id: 'old' }],
  ])('passes nothing whose test was cut short %s', async (_, begun) => {
    await TestBed.inject(UnsavedInputService).keep(unsavedTestsOf(begun)[0], { testResult: 0 });
    expect((await lists.passUntested(await lists.getUntested(PLACE), 0))!.map(({ id }) => id)).toContain('p2');
    expect(await results()).toEqual([1, -1, -1, -1, -1, -1, 0, -1]);
  });

  it('passes nothing that cannot be queued', async () => {
    vi.spyOn(TestBed.inject(ApiMessageDbService), 'storeMessages').mockRejectedValueOnce(new Error('full'));
    expect(await lists.passUntested(await lists.getUntested(PLACE), 0)).toBeUndefined();
    expect(await results()).toEqual([-1, -1, -1, -1, -1, -1, 0, -1]);
  });
});
