import { TestBed } from '@angular/core/testing';
import { nextRequest, refuse, withServer } from '../../../../testing/server';
import { textsOf } from '../../../../testing/texts-of';
import { ObservableService } from '../../../base/basics/observable.service';
import { ToastService } from '../../../base/basics/toast.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroup } from '../../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserAPIService } from '../../../base/server/user-api.service';
import { UserService } from '../../../base/server/user.service';
import { StockPoListPage } from './stock-po-list.page';

const orders = (count: number, newest: number) =>
  Array.from({ length: count }, (_, at) => ({
    orderNo: newest - at,
    supplierName: 'Acme',
    dateOrdered: newest - at > 100 ? '30 Dec' : '29 Dec',
    companyId: 0,
  }));

it('asks again for a page of orders that did not come, and marks received orders', async () => {
  const presentToast = vi.fn();
  const user = { getCurrentModuleName: async () => 'ST', getDefaultCompanyID: async () => 0, get: async () => ({}) };
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      { provide: ToastService, useValue: { presentToast } },
      { provide: UserService, useValue: { ...user, getBuildURL: () => 'demo.example.com' } },
      { provide: UserAPIService, useValue: { updateCurrentUser: () => Promise.reject(new Error('no answer')) } },
      { provide: ConfigService, useValue: { getIsMultipleComapniesAssigned: async () => false } },
      {
        provide: MobileSecurityGroupService,
        useValue: { getUserSecurityGroup: async () => new MobileSecurityGroup({ stock: { createStockPO: 0 } }) },
      },
    ],
  });
  const fixture = TestBed.createComponent(StockPoListPage);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const next = (number: number) => nextRequest(`stockPurchaseOrders/?loadPage=${number}&module=ST`);
  const tap = async (text: string) => {
    const find = () => [...page.querySelectorAll('ion-button')].find(one => one.textContent!.trim() === text)!;
    await vi.waitFor(() => expect(find()).toBeTruthy());
    find().click();
  };
  const rows = () => page.querySelectorAll('ion-label strong').length;

  refuse(await next(1), 500);
  await tap('Try again');
  (await next(1)).flush(orders(20, 110));
  await tap('Show more');
  (await next(2)).error(new ProgressEvent('error'));
  await vi.waitFor(() => expect(textsOf(page)).toContain('Stock purchase orders did not complete loading.'));
  expect(rows()).toBe(20);
  await tap('Try again');
  // Somebody has ordered meanwhile.
  (await next(2)).flush(orders(20, 91));
  await vi.waitFor(() => expect(rows()).toBe(39));
  await tap('Show more');
  (await next(3)).flush([]);
  await vi.waitFor(() => expect(presentToast).toHaveBeenLastCalledWith('No stock purchase orders found.'));
  expect(textsOf(page)).not.toContain('Show more');
  expect([...page.querySelectorAll('ion-list-header')].map(textsOf)).toEqual([['30 Dec'], ['29 Dec']]);
  expect(page.querySelector('ion-fab')).toBeNull();

  fixture.ngZone!.run(() => TestBed.inject(ObservableService).updatePOReceivedStatus.next(110));
  await vi.waitFor(() => expect(page.querySelectorAll('[name=cube]')).toHaveLength(1));
});
