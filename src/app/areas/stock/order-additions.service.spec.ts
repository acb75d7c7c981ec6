import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer, withoutLoader } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { OrderAdditionsService } from './order-additions.service';

it('an order gets what was lowered after a lost answer', async () => {
  const providers = [withServer(), withoutLoader, { provide: ToastService, useValue: { presentToast: vi.fn() } }];
  TestBed.configureTestingModule({ providers });
  const page = TestBed.runInInjectionContext(() => new OrderAdditionsService());
  const place = { companyId: 0, orderId: 70, storageId: 3, sectionDepartmentId: 0 };
  const valves = (qty: number) => ({ tarVEXId: 3001, qty, storageId: 3, sectionDepartmentId: 0 });
  const showOrder = async (qty: number) =>
    (await nextRequest('stockPurchaseOrders/70?module=SE')).flush({ orderNo: 70, orderItems: [valves(qty)] });

  const lost = page.add(place, { 3001: 5 });
  await showOrder(1);
  (await nextRequest('items/multiple/?module=QS')).error(new ProgressEvent('error'));
  expect(await lost).toBe(false);

  void page.add(place, { 3001: 2 });
  await showOrder(6);
  const { request } = await nextRequest('items/multiple/?module=QS');
  expect([request.method, request.body]).toEqual(['PATCH', [valves(3)]]);
});
