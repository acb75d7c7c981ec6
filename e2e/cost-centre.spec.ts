import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCostCentre } from './support/cost-centre.ts';
import { button } from './support/login.ts';

const QUOTE = 2001;
const HOT_WATER = 20011;

/** The cost centre has one line of 200 without tax. */
const company = {
  salesLines: [
    {
      ...{ Id: 1, CostCentre: HOT_WATER, List: 'oneOffs', Type: 'Material', Description: 'Concrete plinth' },
      ...{ SellPrice: 200, Total: { Qty: 1 } },
    },
  ],
};

const costCentre = (page: Page) => page.locator('app-cost-centre');
const nameField = (page: Page) => costCentre(page).getByLabel('Cost centre name');
const row = (page: Page, name: string) => costCentre(page).locator('cost-centre-totals ion-item', { hasText: name });
const materials = (page: Page) => page.locator('ion-tab-button', { hasText: 'Material/Labour' });

test('a cost centre is discounted and named on the server, and a refused name stays', async ({
  page,
  tenant,
  openAtWork,
}) => {
  const changes = async () =>
    (await tenant.requests({ method: 'PATCH', path: `${HOT_WATER}` })).map(({ body }) => body);
  await openAtWork('Service', company);
  await openCostCentre(page, QUOTE, HOT_WATER);
  await button(page, 'Edit Discount/Fee').click();
  await page.getByLabel('Percentage').fill('12.5');
  await expect(page.getByLabel('Amount')).toHaveValue('25.00');
  await button(page, 'Update').dblclick();
  await expect(row(page, 'Discount/Fee')).toContainText('$25.00');
  await expect(row(page, 'Sub Total')).toContainText('$175.00');
  await expect(row(page, 'Total (Inc tax)')).toContainText('$192.50');
  expect(await changes()).toEqual([{ DiscountFee: 12.5 }]);

  await nameField(page).fill('Heat pump');
  await tenant.answer({ method: 'PATCH', path: `${HOT_WATER}`, status: 500 });
  await materials(page).click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await expect(nameField(page)).toHaveValue('Heat pump');
  await materials(page).click();
  await expect(page).toHaveURL(/materials$/);
  expect((await changes()).slice(1)).toMatchObject([{ Name: 'Heat pump' }, { Name: 'Heat pump' }]);

  await page.locator('ion-tab-button', { hasText: 'Cost Centre' }).click();
  await expect(nameField(page)).toHaveValue('Heat pump');
  await button(page, 'Done').click();
  await expect(page).toHaveURL(/service-agenda/);
  expect(await changes()).toHaveLength(3);
});
