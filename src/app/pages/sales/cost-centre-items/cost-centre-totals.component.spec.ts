import { TestBed } from '@angular/core/testing';
import { textsOf } from '../../../../testing/texts-of';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { UserService } from '../../../base/server/user.service';
import { CostCentreTotalsComponent } from './cost-centre-totals.component';

const rights = {
  changeTax: true,
  viewPricing: true,
  updateTotals: true,
  editDiscountOrFee: true,
  editDescription: true,
};

async function open(inputs: object) {
  const formatCurrency = (amount: number) => `$${amount}`;
  TestBed.configureTestingModule({
    providers: [
      { provide: NumbersService, useValue: { isUSBuild: false, formatCurrency } },
      { provide: UserService, useValue: { getCurrencySymbol: async () => '$' } },
    ],
  });
  const fixture = TestBed.createComponent(CostCentreTotalsComponent);
  const update = vi.fn().mockResolvedValue(false);
  const totals = { originalSubTotal: '500', discountFeeValue: '-25', discountFeePercentage: '-5', adjustedValue: '0' };
  for (const [name, value] of Object.entries({ rights, update, totals, isVersionCompatible: true, ...inputs }))
    fixture.componentRef.setInput(name, value);
  fixture.autoDetectChanges();
  await fixture.whenStable();
  return { fixture, page: fixture.nativeElement as HTMLElement, update };
}

it('a fee comes and goes as a negative discount, and stays open if it is refused', async () => {
  const { fixture, page, update } = await open({});
  expect(textsOf(page)).toContain('$25');
  page.querySelector<HTMLElement>('ion-button')!.click();
  await fixture.whenStable();
  const rate = page.querySelector<HTMLInputElement>('[formcontrolname=rate] input')!;
  expect(rate.value).toBe('5');
  rate.value = '10';
  rate.dispatchEvent(new Event('input', { bubbles: true }));
  page.querySelector('form')!.dispatchEvent(new Event('submit'));
  await fixture.whenStable();
  expect(update).toHaveBeenCalledExactlyOnceWith({ DiscountFee: -10 });
  expect(rate.isConnected).toBe(true);
});

it('an adjusted total is sent, and the page stays', async () => {
  const { fixture, page, update } = await open({});
  [...page.querySelectorAll('ion-button')].at(-1)!.click();
  await fixture.whenStable();
  const total = page.querySelector<HTMLInputElement>('input')!;
  total.value = '500';
  total.dispatchEvent(new Event('input', { bubbles: true }));
  const submit = new Event('submit', { cancelable: true });
  page.querySelector('form')!.dispatchEvent(submit);
  expect(update).toHaveBeenCalledExactlyOnceWith({ TotalsInc: 500 });
  // Otherwise the browser submits the form itself, and the app starts again.
  expect(submit.defaultPrevented).toBe(true);
});

it.each([
  ['an older server adjusts nothing, and shows prices to all', { isVersionCompatible: false }, 3, 1],
  ['a newer server hides prices from technicians who may not see them', {}, 0, 0],
])('%s', async (_, inputs, rows, pencils) => {
  const { page } = await open({ ...inputs, rights: { ...rights, viewPricing: false } });
  expect([page.querySelectorAll('ion-item').length, page.querySelectorAll('ion-button').length]).toEqual([
    rows,
    pencils,
  ]);
});
