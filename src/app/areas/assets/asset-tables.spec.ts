import { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage, withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { ServerRecord } from '../../base/store/server-record';
import { QueryOptions } from '../../base/store/table-types';
import { Asset } from './asset';
import { AssetDBService } from './asset-db.service';
import { AssetType } from './asset-type';
import { AssetTypeDBService } from './asset-type-db.service';
import { CostCenterAsset } from './cost-center-asset';
import { CostCenterAssetsDBService } from './costcenter-assets-db.service';
import { ServiceLevel } from './service-level';
import { ServiceLevelsService } from './service-levels.service';

const SITE = 5;
const JOB = { projectID: 7, isQuote: 0, costcenterID: 71 };

/** The order as the pages ask for it. */
const byDate = (column: string, direction: string) => [
  ` IIF(IFNULL(${column}, '') = '', '9999-12-31', ${column})  ${direction}`,
  `walkOrder ${direction}`,
];

const field = (value: unknown) => ({ fieldID: 1, name: 'Room', value });
const asset = (id: string, tarVEXId: number | null, more: Partial<Asset>) =>
  Object.assign(new Asset(), { id, tarVEXId, locationID: SITE, assetTypeID: 1, ...more });
const place = (id: string, tarVEXId: number, more: Partial<CostCenterAsset>) =>
  Object.assign(new CostCenterAsset(), { id, tarVEXId, ...JOB, ...more });

const idsOf = (records: ServerRecord[]) => records.map(({ id }) => id).join('');

describe.each<[string, () => Provider[]]>([
  ['SQLite', withSqlite],
  ['the key-value storage', withKeyValueStorage],
])('assets in %s', (_, store) => {
  let assets: AssetDBService;
  let places: CostCenterAssetsDBService;

  beforeEach(async () => {
    TestBed.configureTestingModule({ providers: store() });
    assets = TestBed.inject(AssetDBService);
    places = TestBed.inject(CostCenterAssetsDBService);
    await TestBed.inject(AssetTypeDBService).store([
      Object.assign(new AssetType(), { tarVEXId: 1, name: 'Mixing valve' }),
      Object.assign(new AssetType(), { tarVEXId: 2, name: 'Boiler' }),
    ]);
    await assets.store([
      asset('a', 11, { walkOrder: 2, lastTestDate: '2030-05-01', fields: [field('Küche 50%'), field('küche')] }),
      asset('b', 12, { walkOrder: 1, lastTestDate: '', assetTypeID: 2, fields: [field('Plant_room [2]')] }),
      // Assets c and d were made on this device.
      asset('c', 0, { walkOrder: 3, lastTestDate: undefined, fields: [field('KÜCHE 501')] }),
      asset('d', null, { walkOrder: 4, lastTestDate: null, fields: [field(12), field(null)] }),
      asset('e', 13, { locationID: 6, walkOrder: 9, fields: [field('Küche')] }),
    ]);
  });

  const list = (options: QueryOptions<Asset>) =>
    assets.getSiteCostcenterAssets(7, false, 71, { filters: { locationID: SITE }, ...options });

  it.each<[string, QueryOptions<Asset>, string]>([
    ['walk order', { sortBy: ['walkOrder '] }, 'bacd'],
    ['type', { sortBy: ['assetTypeID ASC', 'walkOrder '] }, 'acdb'],
    ['date, the untested last', { sortBy: byDate('lastTestDate', 'ASC') }, 'abcd'],
    ['date backwards, the untested first', { sortBy: byDate('lastTestDate', 'DESC') }, 'dcba'],
    ['page', { sortBy: ['walkOrder '], offSet: 1, limit: 2 }, 'ac'],
  ])('are listed by %s', async (_, options, expected) => expect(idsOf(await list(options))).toBe(expected));

  it.each([
    ['kü', 'ac'],
    ['HE 50', 'ac'],
    ['50%', 'a'],
    ['t_r', 'b'],
    ['[a-z]', ''],
    ['M [2]', 'b'],
    ['^', ''],
    [' 12 ', 'bd'],
    ["'", ''],
    ['null', ''],
  ])('with "%s" in a field, or as their number, are %s', async (text, expected) => {
    const options = { filters: { locationID: SITE }, sortBy: ['walkOrder '] };
    expect(idsOf(await assets.searchAsset(text, 71, 7, false, options))).toBe(expected);
    expect(await assets.searchAssetCount(text, options)).toBe(expected.length);

    await places.store([
      place('a', 1, { assetID: 11, walkOrder: 1, fields: [field('Küche 50%'), field('küche')] }),
      place('b', 2, { assetID: 12, walkOrder: 2, fields: [field('Plant_room [2]')] }),
      place('c', 0, { assetID: 0, walkOrder: 3, fields: [field('KÜCHE 501')] }),
      place('d', 0, { assetID: 0, walkOrder: 4, fields: [field(12)] }),
    ]);
    const filters = { costcenterID: 71, isQuote: false };
    expect(idsOf(await places.costcenterAssetSearch(text, filters, ['walkOrder ']))).toBe(expected);
    expect(await places.costcenterAssetSearchCount(text, filters)).toBe(expected.length);
  });

  it('of a site come with their test on the cost centre', async () => {
    await places.store([
      place('x', 101, { assetID: 11, testResult: 1, projectLastDate: '2031-01-01' }),
      place('y', 0, { assetID: 0, assetLocalID: 'c' }),
      place('z', 102, { assetID: 12, costcenterID: 72 }),
    ]);
    expect(await list({ sortBy: ['walkOrder '] })).toMatchObject([
      { id: 'b', RowNum: 1, assetTypeName: 'Boiler' },
      { id: 'x', RowNum: 2, assetTypeName: 'Mixing valve', testResult: 1, lastTestDate: '2031-01-01' },
      { id: 'y', RowNum: 3, lastTestDate: '' },
      { id: 'd', RowNum: 4 },
    ]);
    expect(await assets.getAssetIdsAndAssetLocalIdsFromCostCenterAssets(7, false, 71)).toEqual({
      assetTarvexIds: [11],
      assetIds: ['c'],
    });
  });

  it('have a place in the list of their cost centre', async () => {
    await places.store([
      place('x', 101, { walkOrder: 3, testResult: 1 }),
      place('y', 0, { walkOrder: 1, assetTypeID: 2 }),
      place('z', 102, { walkOrder: 2 }),
      place('q', 103, { isQuote: 1 }),
      place('o', 104, { costcenterID: 72, testResult: 0 }),
    ]);
    const order = { filters: JOB, sortBy: ['walkOrder '] };
    expect(await places.getCostcenterAssets(order)).toMatchObject([
      { id: 'y', RowNum: 1, assetTypeName: 'Boiler' },
      { id: 'z', RowNum: 2, assetTypeName: '' },
      { id: 'x', RowNum: 3 },
    ]);
    expect(idsOf(await places.getCostcenterAssets({ ...order, filters: { ...JOB, RowNum: 2 } }))).toBe('z');

    const shown = { convertToAssetFilter: () => JOB, convertToAssetSortBy: () => ['walkOrder '] };
    const numberOf = (id: string, tarVEXId: number) =>
      places.getCostcenterAssetRowNumber(place(id, tarVEXId, {}), shown);
    expect([await numberOf('other', 101), await numberOf('y', 0), await numberOf('o', 104)]).toEqual([3, 1, null]);
    expect(await places.getCountAssetsTestResult([71, 72], 7, false)).toEqual({
      untestedCount: 2,
      passedCount: 1,
      failedCount: 1,
    });
  });

  it('have failed whichever way the server says so, and are untested if it says nothing', async () => {
    const results = [0, false, '0', 1, true, '1', -1, null, undefined];
    const records = results.map((TestResult, at) => ({ ...download(200 + at)[0], TestResult }));
    await places.updateLocalAssets(records, 7, false, 71);
    expect(await places.getCountAssetsTestResult([71], 7, false)).toEqual({
      untestedCount: 3,
      passedCount: 3,
      failedCount: 3,
    });
    const rows = (await places.get({ sortBy: ['tarVEXId'] })).map(({ testResult }) => testResult);
    expect(rows).toEqual([0, 0, 0, 1, 1, 1, -1, -1, -1]);
  });

  const download = (...ids: number[]) =>
    ids.map(id => ({ Id: id, LocationID: SITE, DepartmentAssetId: id, ProjectId: 7, DepartmentId: 71, WalkOrder: 99 }));

  it.each<[string, (records: ServerRecord[]) => Promise<unknown>, string]>([
    ['of everything', records => assets.updateAPIData(records, false, Asset), 'b:99 c:3 d:4 f:5 new:99'],
    ['of what has changed', records => assets.updateAPIData(records, true, Asset), 'a:2 b:99 c:3 d:4 e:9 f:5 new:99'],
    ['of their site', records => assets.updateLocalAssets(records, SITE), 'b:99 c:3 d:4 e:9 f:5 new:99'],
    ['of their empty site', () => assets.updateLocalAssets([], SITE), 'c:3 d:4 e:9 f:5'],
  ])('are replaced by a download %s, but for those with changes', async (_, take, expected) => {
    await assets.store(asset('f', 14, { walkOrder: 5, draft: 1 }), true);
    await take(download(12, 14, 15));
    const found = (await assets.get()).map(({ id, walkOrder }) => `${id.length > 1 ? 'new' : id}:${walkOrder}`);
    expect(found.sort().join(' ')).toBe(expected);
  });

  it.each<[string, (records: ServerRecord[], askedAt: number) => Promise<unknown>, string, string]>([
    [
      'of everything',
      (records, askedAt) => places.updateAPIData(records, false, CostCenterAsset, askedAt),
      'a:1 b:1 c:0 n:-1',
      'a:-1 c:0',
    ],
    [
      'of what has changed',
      (records, askedAt) => places.updateAPIData(records, true, CostCenterAsset, askedAt),
      'a:1 b:1 c:0 d:-1 e:-1 n:-1',
      'a:-1 b:1 c:0 d:-1 e:-1 n:-1',
    ],
    [
      'of their cost centre',
      (records, askedAt) => places.updateLocalAssets(records, 7, false, 71, askedAt),
      'a:1 b:1 c:0 e:-1 n:-1',
      'a:-1 c:0 e:-1',
    ],
    [
      'of their job',
      (records, askedAt) => places.updateLocalAssets(records, 7, false, 0, askedAt),
      'a:1 b:1 c:0 n:-1',
      'a:-1 c:0',
    ],
  ])('keep what was sent while a download %s was on its way', async (_, take, expected, next) => {
    await places.store([
      place('a', 1, { testResult: 1, draft: 1 }),
      place('b', 2, { testResult: 1, draft: 1 }),
      place('c', 3, {}),
      place('d', 4, {}),
      place('e', 5, { costcenterID: 72 }),
      place('n', 0, { draft: 1, assetLocalID: 'a' }),
    ]);
    const results = async () =>
      (await places.get({ orderBy: 'id' })).map(({ id, testResult }) => `${id}:${testResult}`).join(' ');

    const askedAt = performance.now();
    await places.setServerId('n', 6);
    await places.changeDraftStatusFalse({ assets: [{ tarVEXId: 1 }, { tarVEXId: 2 }, { tarVEXId: 6 }] });
    await places.updateAssetTestResults([place('c', 3, { testResult: 0, notes: 'Scalds' })]);
    await take(download(1, 3), askedAt);
    expect(await results()).toBe(expected);
    await take(download(1, 3), performance.now());
    expect(await results()).toBe(next);
  });

  it('keep their link to an asset that was made here', async () => {
    await places.store(place('n', 1, { assetLocalID: 'a' }));
    await places.updateAPIData(download(1), false, CostCenterAsset);
    expect((await places.getById('n'))?.assetLocalID).toBe('a');
  });

  it('are of types that companies share with their customers', async () => {
    const types = TestBed.inject(AssetTypeDBService);
    await types.store(Object.assign(new AssetType(), { tarVEXId: 3, name: 'Pump', companyId: 2 }), true);
    await assets.store(asset('p', 14, { assetTypeID: 3, locationID: 6 }), true);
    for (const sharedCustomers of [true, false]) {
      const company = { isMultiCompany: true, sharedCustomers };
      await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
      const namesFor = async (companyId: number) => [
        (await types.getAssetType(3, companyId))?.name,
        (await types.getSiteAssetTypes(6, companyId)).map(({ name }) => name).join(),
      ];
      expect(await namesFor(2)).toEqual(['Pump', sharedCustomers ? 'Mixing valve,Pump' : 'Pump']);
      expect(await namesFor(3)).toEqual(sharedCustomers ? ['Pump', 'Mixing valve,Pump'] : [undefined, '']);
    }
    expect(await types.getSiteAssetTypes(99, 2)).toEqual([]);
  });

  it('may have a service level that is not stored here', async () => {
    const levels = TestBed.inject(ServiceLevelsService);
    const level = (tarVEXId: number) => Object.assign(new ServiceLevel(), { tarVEXId });
    await levels.store(level(1));
    expect(await levels.getBytarVEXId(2)).toBeUndefined();
    expect([await levels.isNewServiceLevel([]), await levels.isNewServiceLevel([1, 2])]).toEqual([true, false]);
    await levels.store(level(2), true);
    expect(await levels.getBytarVEXId(2)).toBeDefined();
    expect(await levels.isNewServiceLevel([1, 2])).toBe(true);
  });

  it('get the next walk order when they are new', async () => {
    expect([await assets.getNextWalkOrder(SITE), await assets.getNextWalkOrder(99)]).toEqual([5, 1]);
  });
});
