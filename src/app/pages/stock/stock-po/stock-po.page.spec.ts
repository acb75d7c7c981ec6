import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer, withoutLoader } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { AlertService } from '../../../base/basics/alert.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { ToastService } from '../../../base/basics/toast.service';
import { CommonService } from '../../../base/server/common.service';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { StockPoPage } from './stock-po.page';

const VALVE = { tarVEXId: 9001, name: 'Valve', partNo: '', qty: 2, price: 5, storageId: 3, sectionDepartmentId: 0 };
const ORDER = {
  orderNo: 3318,
  companyId: 0,
  supplierName: 'Acme',
  storageId: 3,
  privateNotes: 'Call first',
  orderItems: [VALVE],
  totalPrice: 10,
  isAllowedToReceiveGoods: true,
};

describe('a purchase order', () => {
  const presentToast = vi.fn();
  const open = async (params: object, isNew = true) => {
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        { provide: AlertService, useValue: { confirm: async () => true } },
        withoutLoader,
        { provide: ToastService, useValue: { presentToast } },
        { provide: WorkNotesService, useValue: { open: async () => ({ notes: 'Ring twice', notesHasChanged: true }) } },
      ],
    });
    const isMobileAPIVersionGTE = () => new Promise<boolean>(resolve => setTimeout(() => resolve(isNew)));
    vi.spyOn(TestBed.inject(CommonService), 'isMobileAPIVersionGTE').mockImplementation(isMobileAPIVersionGTE);
    const storageDevices = [{ ID: 3, Name: 'Van 3' }];
    TestBed.inject(NavParamsService).navParams = { stockPurchaseOrder: ORDER, storageDevices, ...params };
    const fixture = TestBed.createComponent(StockPoPage);
    fixture.autoDetectChanges();
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    const button = (text: string) =>
      [...page.querySelectorAll('ion-button, ion-item[button]')].find(
        one => one.textContent!.trim() === text,
      ) as HTMLIonButtonElement;
    const remove = () => page.querySelector('[name=close]')!.parentElement as HTMLIonButtonElement;
    const changeBeneath = () => fixture.ngZone!.run(() => TestBed.inject(ObservableService).updatePOSubscriber.next());
    return { page, button, remove, changeBeneath };
  };
  const address = 'companies/0/stockPurchaseOrders/3318?module=SE';

  it('keeps what was typed while it is read again, and sends it without a storage device for a job', async () => {
    const { page, button, changeBeneath } = await open({
      isComingFromJob: true,
      costCenterId: 501,
      projectInfo: { tarVEXId: 1001 },
    });
    expect(textsOf(page)).toContain('JOB #1001');
    expect(button('SAVE').disabled).toBe(true);
    button('NOTES').click();
    await vi.waitFor(() => expect(button('SAVE').disabled).toBe(false));
    changeBeneath();
    (await nextRequest(address)).flush({ ...ORDER, privateNotes: 'Other', orderItems: null });
    await vi.waitFor(() => expect(textsOf(page)).toContain('This order has no materials'));

    button('SAVE').click();
    (await nextRequest(address)).flush(ORDER);
    const update = await nextRequest(address);
    expect(JSON.parse(JSON.stringify(update.request.body))).toEqual({ privateNotes: 'Ring twice', orderNo: 3318 });
    refuse(update, 500);
    await vi.waitFor(() =>
      expect(presentToast).toHaveBeenCalledWith(expect.stringContaining('Server error'), expect.anything()),
    );
    expect(button('SAVE').disabled).toBe(false);
  });

  it('leaves the notes alone that the office has changed meanwhile', async () => {
    const { page, button } = await open({});
    page.querySelector('ion-select')!.dispatchEvent(new CustomEvent('ionChange', { detail: { value: 4 } }));
    await vi.waitFor(() => expect(button('SAVE').disabled).toBe(false));
    button('SAVE').click();
    (await nextRequest(address)).flush({ ...ORDER, privateNotes: 'Supplier is closed on Friday' });
    const { body } = (await nextRequest(address)).request;
    expect(body).toEqual({ storageDeviceID: 4, privateNotes: 'Supplier is closed on Friday', orderNo: 3318 });
  });

  it('that the office has removed says so, and can no longer be changed', async () => {
    const { page, button, changeBeneath } = await open({});
    changeBeneath();
    refuse(await nextRequest(address), 404);
    await vi.waitFor(() => expect(textsOf(page)).toContain('This purchase order no longer exists.'));
    expect(button('RECEIVE GOODS')).toBeUndefined();
  });

  it('says so when an item could not be removed, and shows what the server has', async () => {
    const { page, button, remove } = await open({});
    remove().click();
    refuse(await nextRequest('stockPurchaseOrders/3318/items/9001?storageId=3&sectionDepartmentId=0&module=ST'), 500);
    (await nextRequest(address)).flush({ ...ORDER, isReceived: true });
    await vi.waitFor(() => expect(textsOf(page)).toContain('Goods received'));
    expect(presentToast).toHaveBeenCalledWith(expect.stringContaining('Server error'), expect.anything());
    expect(textsOf(page)).toContain('2.00 x Valve');
    for (const one of [button('+ Add'), remove(), button('RECEIVE GOODS')]) expect(one.disabled).toBe(true);
  });

  it('is not shown as empty if its new items could not be read', async () => {
    const { page, button, changeBeneath } = await open({ stockPurchaseOrder: { ...ORDER, orderItems: [] } });
    expect(textsOf(page)).toContain('This order has no materials');
    changeBeneath();
    refuse(await nextRequest(address), 500);
    await vi.waitFor(() => expect(textsOf(page)).toContain('Items did not complete loading.'));
    expect(textsOf(page)).not.toContain('This order has no materials');
    button('Try again').click();
    (await nextRequest(address)).flush(ORDER);
    await vi.waitFor(() => expect(textsOf(page)).toContain('2.00 x Valve'));
    expect(textsOf(page)).not.toContain('Items did not complete loading.');
  });

  it('has no items on a server before 12.0', async () => {
    const { page, button } = await open({}, false);
    expect(textsOf(page)).toContain('Acme');
    expect(textsOf(page)).not.toContain('In this order');
    expect([button('+ Add'), button('RECEIVE GOODS')]).toEqual([undefined, undefined]);
  });
});
