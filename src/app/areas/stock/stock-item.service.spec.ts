import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { LoadingService } from '../../base/basics/loading.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { fromServer } from '../../base/store/from-server';
import { CatalogueItem } from '../prices/catalogue-item';
import { ITEM_TYPE_CATALOGUE, ITEM_TYPE_PREBUILD, ITEM_TYPE_SERVICE_FEE, ITEM_TYPE_STOCK } from '../projects/item-type';
import { LaborApiService } from './labor-api.service';
import { OnlineItem } from './online-item';
import { StockItem } from './stock-item';
import { StockItemService } from './stock-item.service';

const api = { get: vi.fn(), post: vi.fn(), patch: vi.fn(), delete: vi.fn() };
const ensureOnline = vi.fn();
const loading = { present: vi.fn(), dismiss: vi.fn() };
const presentToast = vi.fn();
let service: StockItemService;

beforeEach(() => {
  vi.resetAllMocks();
  ensureOnline.mockResolvedValue(true);
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: APIService, useValue: api },
      { provide: NetworkService, useValue: { ensureOnline } },
      { provide: LoadingService, useValue: loading },
      { provide: ToastService, useValue: { presentToast } },
    ],
  });
  service = TestBed.inject(StockItemService);
});

const item = (Id: number): OnlineItem => fromServer(CatalogueItem, { Id, Name: `Item ${Id}` });
const inVan = (ID: number, StorageDeviceID: number): OnlineItem => fromServer(StockItem, { ID, StorageDeviceID });
const place = { companyId: 1, projectId: 501, sectionId: 5, costCenterId: 7, isQuote: false };
const at = 'companies/1/jobs/501/sections/5/costCenters/7';

describe('the server’s lists', () => {
  const list = { companyId: 1, projectId: 501, isQuote: true };
  const read = async (type: number) => {
    api.get.mockResolvedValue([]);
    await service.downloadGroups({ ...list, type }, 1, 604);
    await service.downloadItems({ ...list, type }, 604, 2, 'nuts & bolts');
    return api.get.mock.calls.map(([route]) => route);
  };

  it.each([
    [
      'catalogue',
      ITEM_TYPE_CATALOGUE,
      'searchCatalogGroups/?groupLevel=1&module=QS&groupId=604',
      'catalogs/?groupId=604&quotes=true&loadPage=2&search=nuts%20%26%20bolts&onlineCatalog=true&module=QS&projectID=501',
    ],
    [
      'pre-builds',
      ITEM_TYPE_PREBUILD,
      'prebuildsGroups/?onlinePrebuildsGroups=true&groupLevel=1&groupId=604&module=QS',
      'prebuilds/?groupId=604&loadPage=2&onlinePrebuilds=true&projectId=501&quotes=true&search=nuts%20%26%20bolts&module=QS',
    ],
    [
      'stock',
      ITEM_TYPE_STOCK,
      'storageDevices/?module=QS',
      'stock/?storageDeviceID=604&projectID=501&loadPage=2&search=nuts%20%26%20bolts&module=QS',
    ],
    ['service fees', ITEM_TYPE_SERVICE_FEE, 'storageDevices/?module=QS', 'serviceFees/?module=QS'],
  ])('give the groups and items of %s', async (_, type, groups, items) => {
    expect(await read(type)).toEqual([`companies/1/${groups}`, `companies/1/${items}`]);
  });

  it.each([
    ['ST', undefined],
    ['SE', true],
  ])('hold the items of a purchase order’s supplier for module %s', async (module, isComingFromJob) => {
    TestBed.inject(NavParamsService).navParams = { isFromPO: true, isComingFromJob };
    Object.assign(service, { isFromPO: true, supplierId: 9 });
    expect((await read(ITEM_TYPE_CATALOGUE))[1]).toMatch(new RegExp(`&module=${module}&supplierID=9$`));
  });

  it.each([
    ['nothing', null, []],
    ['a connection that broke off', { status: 0, type: null }, 'unstable'],
    ['a refused connection', { status: 0, type: 3 }, 'failed'],
    ['a failure of the server', { status: 500 }, 'failed'],
  ])('tell %s from the rest', async (_, failure, answer) => {
    if (failure) api.get.mockRejectedValue(failure);
    else api.get.mockResolvedValue(null);
    expect(await service.downloadItems({ ...list, type: ITEM_TYPE_STOCK })).toEqual(answer);
  });
});

it('offline nothing is asked or sent', async () => {
  ensureOnline.mockResolvedValue(false);
  const answers = await Promise.all([
    service.downloadItems({ type: 0, companyId: 1 }),
    service.loadItemDetail(0, 1, { id: 3 }, true),
    service.submitNewItems(0, place, [item(1)]),
    service.submitDeletedItems(0, place, [item(1)]),
    service.deletePOItem({}, {}),
  ]);
  expect(answers).toEqual(answers.map(() => false));
  expect(Object.values(api).flatMap(({ mock }) => mock.calls)).toEqual([]);
});

describe('what is chosen', () => {
  const line = (dbID: number, tarVEXId: number, quantity: number, isAddonsApplied = false) => ({
    dbID,
    tarVEXId,
    quantity,
    isAddonsApplied,
  });
  const changes = () => {
    const { editedItems, newlyAddedItems, deletedItems } = service.separateItems();
    return [editedItems, newlyAddedItems, deletedItems].map(items => items.map(({ tarVEXId }) => tarVEXId));
  };

  it('is compared with what the cost centre holds', () => {
    service.existingItems = [line(81, 41, 2), line(82, 42, 1), line(83, 44, 5), line(84, 45, 1), line(85, 46, 0)];
    const items = service.hold([41, 42, 43, 44, 45, 46, 47].map(item));
    expect(items.map(({ qty }) => qty)).toEqual([2, 1, undefined, 5, 1, undefined, undefined]);
    items[0].qty = 3;
    Object.assign(items[1], { qty: 0, isAddonsApplied: true });
    items[2].qty = 1;
    items[4].isAddonsApplied = true;
    expect(changes()).toEqual([[41, 45], [43], [42]]);
    expect(items[0].dbID).toBe(81);
  });

  it('survives another search, and has one quantity for all storage devices', () => {
    service.existingItems = [line(81, 41, 2)];
    const [inFirst] = service.hold([inVan(41, 1)]);
    inFirst.qty = 6;
    const [inSecond] = service.hold([inVan(41, 2)]);
    expect(inSecond).toMatchObject({ qty: 6, storageDeviceId: 2 });
    inSecond.qty = 7;
    expect([inFirst.qty, service.stockItems.length, changes()]).toEqual([7, 1, [[41], [], []]]);
  });

  it('changes one of two lines that hold the same item', () => {
    service.existingItems = [line(81, 41, 2), line(82, 41, 5)];
    const [first] = service.hold([item(41)]);
    expect(changes()).toEqual([[], [], []]);
    first.qty = 0;
    expect(service.separateItems().deletedItems).toMatchObject([{ dbID: 81 }]);
    // The first line is gone. The other one stays, however often something else is tried again.
    for (let tries = 0; tries < 2; tries++) {
      service.existingItems = [line(82, 41, 5)];
      expect(changes()).toEqual([[], [], []]);
    }
    first.qty = 1;
    expect(changes()).toEqual([[], [41], []]);
    // The new line has arrived, and isn't added again.
    service.existingItems = [line(82, 41, 5), line(83, 41, 1)];
    expect(changes()).toEqual([[], [], []]);
  });

  it('is sent once more only if it did not arrive', () => {
    service.existingItems = [line(81, 41, 2), line(82, 42, 1)];
    const [first, second, third, fourth] = service.hold([41, 42, 43, 44].map(item));
    first.qty = 3;
    third.qty = 1;
    fourth.qty = 2;
    // The first and the third have arrived, and the office has changed the second.
    service.existingItems = [line(81, 41, 3), line(82, 42, 9), line(83, 43, 1)];
    expect([second.qty, changes()]).toEqual([9, [[], [44], []]]);
  });

  it('is sent again if it was changed back after it had arrived', () => {
    service.existingItems = [line(81, 41, 10)];
    const [first, second] = service.hold([41, 42].map(item));
    Object.assign(first, { qty: 7 });
    Object.assign(second, { qty: 1 });
    expect(changes()).toEqual([[41], [42], []]);
    // Both changes have arrived, but the answer got lost. Meanwhile, the technician has changed the items back.
    Object.assign(first, { qty: 10 });
    Object.assign(second, { qty: 0 });
    service.existingItems = [line(81, 41, 7), line(82, 42, 1)];
    expect([first.qty, second.qty, changes()]).toEqual([10, 0, [[41], [], [42]]]);
  });
});

describe('lines', () => {
  const [first, second] = [41, 42].map(id => Object.assign(item(id), { dbID: id + 40, qty: 3, isAddonsApplied: true }));

  it('go to the cost centre at once, and an empty answer is a success', async () => {
    api.post.mockResolvedValue(null);
    api.patch.mockResolvedValue(null);
    service.isInvoicing = true;
    expect(await service.submitNewItems(ITEM_TYPE_SERVICE_FEE, place, [first])).toBe(true);
    expect(await service.submitEditedItems(ITEM_TYPE_STOCK, { ...place, isQuote: true }, [second])).toBe(true);
    const changes = { Total: { Qty: 3 }, IsAddOnApplied: true };
    const [[route, body]] = api.post.mock.calls;
    expect([route, body]).toEqual([`${at}/prebuilds/multiple/?module=IV`, [{ PrebuildItem: 41, ...changes }]]);
    expect(api.patch).toHaveBeenCalledWith(`${at.replace('jobs', 'quotes')}/catalogs/multiple/?module=IV`, [
      { Id: 82, ...changes },
    ]);
  });

  it('that are refused tell the technician why', async () => {
    api.post.mockRejectedValue('This item is locked.');
    expect(await service.submitNewItems(0, place, [first])).toBe(false);
    expect(presentToast).toHaveBeenCalledWith('This item is locked.', expect.anything());
    expect(loading.dismiss).toHaveBeenCalledOnce();
  });

  it('are deleted one by one, whatever becomes of the others', async () => {
    api.delete.mockRejectedValueOnce('Refused').mockResolvedValueOnce({
      message: 'is used on the job but will not be billed',
    });
    expect(await service.submitDeletedItems(0, place, [first, second])).toBe(false);
    expect(api.delete.mock.calls).toEqual([[`${at}/catalogs/81?module=QS`], [`${at}/catalogs/82?module=QS`]]);
    expect(presentToast.mock.calls.map(([text]) => text)).toEqual([
      'Refused',
      'Item 42 is used on the job but will not be billed',
    ]);
  });

  it('of a purchase order go to the place that they name, or else to that of the order', async () => {
    TestBed.inject(NavParamsService).navParams = { isFromPO: true };
    const order = { companyId: 1, orderId: 300, storageId: 2, sectionDepartmentId: 8 };
    await service.submitNewPOItems(order, [
      { tarVEXId: 41, qty: 1 },
      { tarVEXId: 42, qty: 2, storageId: 3 },
    ]);
    expect(api.post).toHaveBeenCalledWith(
      'companies/1/stockPurchaseOrders/300/items/multiple/?module=ST',
      [
        { tarVEXId: 41, qty: 1, storageId: 2, sectionDepartmentId: 8 },
        { tarVEXId: 42, qty: 2, storageId: 3, sectionDepartmentId: 8 },
      ],
      { apiMessageId: expect.any(String) },
    );
    const isGone = await service.deletePOItem({ companyId: 1, orderNo: 300 }, { tarVEXId: 41, storageId: 2 });
    expect([isGone, api.delete.mock.calls]).toEqual([
      true,
      [['companies/1/stockPurchaseOrders/300/items/41?storageId=2&sectionDepartmentId=&module=ST']],
    ]);
  });
});

describe('labour', () => {
  const labour = { companyID: 1, projectId: 501, sectionID: 5, costcenterID: 7, isQuote: false, isInvoicing: false };
  const lines = [
    { tarVEXId: 3, salesTaxCodeId: 2, dbID: 91, time: '1.5' },
    { tarVEXId: 4, salesTaxCodeId: 2, dbID: 92 },
  ];

  it.each([
    ['has its hours', false, [1.5, 0]],
    ['has none while the server works them out', true, [0, 0]],
  ])('%s', async (_, isAutoCalculateLabour, hours) => {
    const service = TestBed.inject(LaborApiService);
    expect(await service.submitLabour(lines, { ...labour, isAutoCalculateLabour })).toBe(true);
    expect(await service.submitUpdatedLabour(lines, { ...labour, isAutoCalculateLabour })).toBe(true);
    const changes = (at: number) => ({
      IsAutoCalculated: isAutoCalculateLabour,
      SalesTaxCode: 2,
      Total: { Qty: hours[at] },
    });
    const route = `${at}/labors/multiple/?module=QS`;
    expect(api.post.mock.calls[0].slice(0, 2)).toEqual([
      route,
      [
        { LaborType: 3, ...changes(0) },
        { LaborType: 4, ...changes(1) },
      ],
    ]);
    expect(api.patch).toHaveBeenCalledWith(route, [
      { Id: 91, ...changes(0) },
      { Id: 92, ...changes(1) },
    ]);
  });

  it('is deleted line by line, and the busy indicator stays', async () => {
    api.delete.mockResolvedValueOnce(null).mockRejectedValueOnce('Refused').mockResolvedValueOnce(null);
    const deleted = TestBed.inject(LaborApiService).submitDeletedItems([...lines, lines[0]], {
      ...labour,
      isAutoCalculateLabour: false,
    });
    expect(await deleted).toBe(false);
    expect([api.delete, presentToast, loading.dismiss].map(({ mock }) => mock.calls.length)).toEqual([3, 1, 0]);
  });
});
