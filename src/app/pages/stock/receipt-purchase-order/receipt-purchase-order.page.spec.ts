import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { nextRequest, refuse, withServer, withoutLoader } from '../../../../testing/server';
import { StockPurchaseOrdersService } from '../../../areas/stock/stock-purchase-orders.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ObservableService } from '../../../base/basics/observable.service';
import { ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { ReceiptPurchaseOrderPage } from './receipt-purchase-order.page';

it('a receipt stays open without a network, and a refused one is told and can be entered again', async () => {
  const ensureOnline = vi.fn().mockResolvedValue(false);
  const presentToast = vi.fn();
  const navigateBack = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      withoutLoader,
      { provide: NavController, useValue: { navigateBack } },
      { provide: NetworkService, useValue: { isOnline$: of(true), ensureOnline } },
      { provide: ToastService, useValue: { presentToast } },
    ],
  });
  const params = { companyId: 0, orderNo: 3318, accountingCategory: [], isComingFromJob: true };
  TestBed.inject(NavParamsService).navParams = params;
  const received = vi.fn();
  TestBed.inject(ObservableService).updatePOReceivedStatus.subscribe(received);
  const open = () => {
    const fixture = TestBed.createComponent(ReceiptPurchaseOrderPage);
    fixture.autoDetectChanges();
    return (fixture.nativeElement as HTMLElement).querySelector<HTMLIonButtonElement>('[slot=end] ion-button')!;
  };

  const done = open();
  done.click();
  await vi.waitFor(() => expect(ensureOnline).toHaveBeenCalled());
  expect(navigateBack).not.toHaveBeenCalled();

  ensureOnline.mockResolvedValue(true);
  await vi.waitFor(() => expect(done.disabled).toBe(false));
  done.click();
  const address = 'companies/0/receiptPurchaseOrder/?module=SE';
  const request = await nextRequest(address);
  expect(request.request.body).toEqual({ OrderNo: 3318, PackingSlipNo: '', PrivateNotes: '' });
  expect(navigateBack).toHaveBeenCalledExactlyOnceWith('/stock-po');
  refuse(request, 500);
  await vi.waitFor(() =>
    expect(presentToast).toHaveBeenCalledWith(
      expect.stringContaining('Server error'),
      expect.objectContaining({ showCloseButton: true }),
    ),
  );
  expect(received).not.toHaveBeenCalled();

  const order = 'companies/0/stockPurchaseOrders/3318?module=SE';
  open().click();
  (await nextRequest(order)).flush({ isReceived: false });
  (await nextRequest(address)).flush(null);
  await vi.waitFor(() => expect(received).toHaveBeenCalledWith(3318));
});

it('what a lost answer has booked is not booked again, whatever was typed since', async () => {
  TestBed.configureTestingModule({ providers: withServer() });
  const service = TestBed.inject(StockPurchaseOrdersService);
  const receive = (PackingSlipNo: string) =>
    service.receiveGoods({ OrderNo: 3318, PackingSlipNo, PrivateNotes: '' }, 0, false);
  const lost = receive('47');
  (await nextRequest('companies/0/receiptPurchaseOrder/?module=ST')).error(new ProgressEvent('error'));
  await expect(lost).rejects.toBeTruthy();
  const again = receive('471');
  (await nextRequest('companies/0/stockPurchaseOrders/3318?module=SE')).flush({ isReceived: true });
  expect(await again).toBe('The goods were already received, with what you entered first.');
});
