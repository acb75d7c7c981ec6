import { TestBed } from '@angular/core/testing';
import { nextRequest, withServer, withoutLoader } from '../../../testing/server';
import { ToastService } from '../../base/basics/toast.service';
import { OrderAdditionsService } from './order-additions.service';

const VALVE = 3001;
const PIPE = 3002;

interface Try {
  chosen: Record<number, number>;
  /** How many valves the order has by then. */
  held: number;
}

it.each<{ what: string; lost: Try[]; last: Try; sent: [method: string, valves: number] }>([
  {
    what: 'was lowered after a lost answer',
    lost: [{ chosen: { [VALVE]: 5 }, held: 1 }],
    last: { chosen: { [VALVE]: 2 }, held: 6 },
    sent: ['PATCH', 3],
  },
  {
    what: 'was chosen after the office had ordered some of it, and lost on its way',
    lost: [
      { chosen: { [PIPE]: 1 }, held: 0 },
      { chosen: { [VALVE]: 1 }, held: 2 },
    ],
    last: { chosen: { [VALVE]: 1 }, held: 2 },
    sent: ['POST', 1],
  },
])('an order gets what $what', async ({ lost, last, sent }) => {
  const providers = [withServer(), withoutLoader, { provide: ToastService, useValue: { presentToast: vi.fn() } }];
  TestBed.configureTestingModule({ providers });
  const page = TestBed.runInInjectionContext(() => new OrderAdditionsService());
  const place = { companyId: 0, orderId: 70, storageId: 3, sectionDepartmentId: 0 };
  const valves = (qty: number) => ({ tarVEXId: VALVE, qty, storageId: 3, sectionDepartmentId: 0 });
  const order = async ({ chosen, held }: Try) => {
    const isAdded = page.add(place, chosen);
    const shown = await nextRequest('stockPurchaseOrders/70?module=SE');
    shown.flush({ orderNo: 70, orderItems: [valves(held)] });
    return { isAdded, change: await nextRequest('items/multiple/?module=QS') };
  };

  for (const one of lost) {
    const { isAdded, change } = await order(one);
    change.error(new ProgressEvent('error'));
    expect(await isAdded).toBe(false);
  }
  const { request } = (await order(last)).change;
  const [method, qty] = sent;
  expect([request.method, request.body]).toEqual([method, [valves(qty)]]);
});
