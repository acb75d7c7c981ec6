import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer, withoutLoader } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { OrderAdditionsService } from './order-additions.service';

it('an order gets what was lowered after a lost answer, though the app has ended since', async () => {
  const providers = [withServer(), withoutLoader, { provide: ToastService, useValue: { presentToast: vi.fn() } }];
  TestBed.configureTestingModule({ providers });
  const openPage = () => TestBed.runInInjectionContext(() => new OrderAdditionsService());
  const place = { companyId: 0, orderId: 70, storageId: 3, sectionDepartmentId: 0 };
  const valves = (qty: number) => ({ tarVEXId: 3001, qty, storageId: 3, sectionDepartmentId: 0 });
  const order = (...orderItems: object[]) => ({ orderNo: 70, orderItems });

  const page = openPage();
  const lost = page.add(place, { 3001: 5 });
  (await nextRequest('stockPurchaseOrders/70?module=SE')).flush(order(valves(1)));
  (await nextRequest('items/multiple/?module=QS')).error(new ProgressEvent('error'));
  expect(await lost).toBe(false);
  await page.keep(place, { 3001: 2 });

  const restored = openPage();
  expect(await restored.restore(place, [{ ...valves(6) }])).toEqual({ 3001: 2 });
  void restored.add(place, { 3001: 2 });
  (await nextRequest('stockPurchaseOrders/70?module=SE')).flush(order(valves(6)));
  const { request } = await nextRequest('items/multiple/?module=QS');
  expect([request.method, request.body]).toEqual(['PATCH', [valves(3)]]);
});
