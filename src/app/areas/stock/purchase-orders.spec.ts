import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { PurchaseOrderService } from './purchase-order.service';
import { StockPurchaseOrdersService } from './stock-purchase-orders.service';
import { SupplierSearch } from './supplier-search.service';
import { SupplierService } from './supplier.service';

const presentToast = vi.fn();

beforeEach(() => {
  presentToast.mockClear();
  TestBed.configureTestingModule({
    providers: [withServer(), SupplierSearch, { provide: ToastService, useValue: { presentToast } }],
  });
});

describe('a new order', () => {
  const order = () =>
    TestBed.inject(StockPurchaseOrdersService).createStockPO({ storageDeviceId: 2, companyId: 0, supplierID: 7 });
  /** Answers the request for a new order, or loses the answer if there is no number. Gives the key of the request. */
  const answer = async (orderNo?: number) => {
    const request = await nextRequest('companies/0/stockPurchaseOrders/?module=SE');
    if (orderNo) request.flush({ success: true, stockPo: { orderNo } });
    else request.error(new ProgressEvent('error'));
    return JSON.parse(request.request.headers.get('X-Additional-Info')!).idempotencyKey as string;
  };
  const read = async (orderNo: number, more: object) =>
    (await nextRequest(`stockPurchaseOrders/${orderNo}?module=SE`)).flush({ orderNo, ...more });

  it('is the one that a try without an answer has made, unless somebody uses that one', async () => {
    const lost = order();
    const key = await answer();
    expect(await lost).toBeUndefined();
    const repeated = order();
    expect(await answer(3318)).toBe(key);
    await read(3318, { orderItems: [] });
    expect(await repeated).toMatchObject({ orderNo: 3318 });

    const lostAgain = order();
    const another = await answer();
    expect(another).not.toBe(key);
    await lostAgain;
    const used = order();
    expect(await answer(3319)).toBe(another);
    await read(3319, { orderItems: [{ name: 'Tap' }] });
    expect(await answer(3320)).not.toBe(another);
    expect(await used).toEqual({ orderNo: 3320 });
  });

  it('has storage devices to go to as soon as they can be read', async () => {
    const service = TestBed.inject(StockPurchaseOrdersService);
    const address = 'companies/0/storageDevices/?module=SE';
    const unread = service.getStorageDevices(0);
    refuse(await nextRequest(address), 500);
    expect(await unread, 'not the same as none').toBeUndefined();
    const read = service.getStorageDevices(0);
    (await nextRequest(address)).flush([{ ID: 2, CompanyID: 0 }]);
    expect(await read).toEqual([{ ID: 2, CompanyID: 0 }]);
  });

  it('is missing if the server makes none, and the technician is told', async () => {
    const refused = order();
    (await nextRequest('companies/0/stockPurchaseOrders/?module=SE')).flush({
      success: false,
      stockPo: { orderNo: 0 },
    });
    expect(await refused).toBeUndefined();
    expect(presentToast).toHaveBeenCalledExactlyOnceWith('Unable to create stock purchase order.', expect.anything());
  });
});

describe('the orders of a cost centre', () => {
  const makeJob = (PurchaseOrders: object) =>
    fromServer(Job, { Id: 1001, CompanyId: 0, Sections: { 1: { Departments: { 501: { PurchaseOrders } } } } });
  const first = { SupplierOrderNo: 8, SupplierName: 'Acme', PrivateNotes: '' };
  const second = { SupplierOrderNo: 9, SupplierName: 'Acme', PrivateNotes: '' };

  it.each([
    ['the first one by its date', [], '30 Dec 2026', { '30 Dec 2026': [second] }],
    ['another one of that date', { '30 Dec 2026': [first] }, '30 Dec 2026', { '30 Dec 2026': [first, second] }],
    ['one of a newer server in a list', [first], undefined, [first, second]],
  ])('keep %s, also in the store', async (_, before, date, after) => {
    const jobs = TestBed.inject(JobsService);
    const service = TestBed.inject(PurchaseOrderService);
    const job = makeJob(before);
    await jobs.checkAndSave(job);
    expect(await service.addToCostCenter(job, 501, second, date)).toEqual(after);
    expect((await jobs.getBytarVEXId(1001))?.getCostCenterPurchaseOrders(501)).toEqual(after);
    expect(service.getPurchaseOrdersCount(after)).toBe(Object.values(after).flat().length);
  });
});

describe('suppliers', () => {
  const page = (number: number, search = '') =>
    nextRequest(`companies/0/suppliers/?&loadPage=${number}&search=${search}&module=SE`);
  const rows = (count: number, from = 1) =>
    Array.from({ length: count }, (_, at) => ({ ID: from + at, Name: `Supplier ${from + at}`, TotalCount: 21 }));

  it('that failed to load can be asked for again, and earlier pages stay', async () => {
    const search = TestBed.inject(SupplierSearch);
    void search.search('pipe & co');
    refuse(await page(1, 'pipe%20%26%20co'), 500);
    await vi.waitFor(() => expect(search).toMatchObject({ hasFailed: true, isLoading: false }));
    void search.showMore();
    (await page(1, 'pipe%20%26%20co')).flush(rows(20));
    await vi.waitFor(() => expect(search).toMatchObject({ hasFailed: false, hasMore: true, foundCount: 21 }));
    void search.showMore();
    (await page(2, 'pipe%20%26%20co')).error(new ProgressEvent('error'));
    await vi.waitFor(() => expect(search.hasFailed).toBe(true));
    expect(search.results).toHaveLength(20);
    void search.showMore();
    (await page(2, 'pipe%20%26%20co')).flush(rows(1, 21));
    await vi.waitFor(() => expect(search).toMatchObject({ hasFailed: false, hasMore: false }));
    expect(search.results).toHaveLength(21);
  });

  it('tell a connection that broke off from other failures', async () => {
    const service = TestBed.inject(SupplierService);
    const lost = service.getOnlineSuppliers(0, 1, '');
    (await page(1)).error(new ProgressEvent('error'));
    expect(await lost).toEqual({ success: false, message: 'unstable' });
    const refused = service.getOnlineSuppliers(0, 1, '');
    refuse(await page(1), 500);
    expect(await refused).toEqual({ success: false });
    const none = service.getOnlineSuppliers(0, 1, '');
    (await page(1)).flush([]);
    expect(await none).toEqual({ success: true, data: [] });
  });
});
