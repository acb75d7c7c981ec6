import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { ACME, SITE, addTaps, shop, shown, startQuote } from './support/sales.ts';

test('a quote is made at the kitchen table, without a signal', async ({ page, phone, openAtWork }) => {
  await openAtWork('Quote and Sales', shop);
  await phone.set({ online: false });
  await startQuote(page);
  await button(page, 'Next').dblclick();
  const option = shown(page, 'new-estimate');
  await expect(option).toContainText('Plumbing');
  await addTaps(page, 2);
  await phone.happens('App', 'backButton');
  await expect(shown(page, 'price-book')).toBeVisible();
  await phone.happens('App', 'backButton');
  await expect(option.locator('ion-footer')).toContainText('$308.00');
  await button(page, 'Done').dblclick();
  await expect(page).toHaveURL(/\/job-quote$/);

  const drafts = (await phone.table('Projects')).filter(({ draft }) => draft);
  expect(drafts).toMatchObject([
    {
      tarVEXId: 0,
      record: { sections: [{ costCenters: [{ name: 'Plumbing', totals: { taxExc: 280, taxInc: 308 } }] }] },
    },
  ]);
  const Labors = [{ LaborType: 31, Total: { Qty: 1 } }];
  const CostCenters = [{ CostCenter: 11, Catalogs: [{ StockItem: 901, Total: { Qty: 2 } }], Labors }];
  expect(await phone.table('APIMessages')).toMatchObject([
    {
      entityType: 'project',
      apiType: 'post',
      record: { body: { CustomerId: ACME, SiteId: SITE, MembershipId: -1, Sections: [{ CostCenters }] } },
    },
  ]);
});
