import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';

const KIT = {
  Id: 10,
  CompanyId: 0,
  PartNo: 'PB-10',
  Name: 'Downlight kit',
  ParentGroupId: 5,
  Time: 1.5,
  Materials: 100,
  MaterialsInc: 110,
  RegularSellPrice: 40,
  RegularSellPriceInc: 44,
  Price: 160,
  PriceInc: 176,
  IsAddOnEnabled: true,
  AddOnPrice: 190,
  AddOnPriceInc: 209,
  AddOnSellPrice: 190,
  AddOnSellPriceInc: 209,
  MaterialSellPriceDefaultsTicked: true,
  LabourDefaultsTicked: false,
};

/** Collects the new lines that the price book announces to the page of the option. */
const listen = (page: Page) =>
  page.evaluate(() => {
    const { eventService } = (window as any).ng.getComponent(document.querySelector('app-root')).appEventsService;
    const lines: object[] = ((window as any).newLines = []);
    eventService.events.EVENT_PRICEBOOK_ITEM_CREATED.subscribe((line: object) => lines.push(line));
  });
const newLines = (page: Page) => page.evaluate(() => JSON.parse(JSON.stringify((window as any).newLines)));

test('without a signal, a pre-build is added to a quote once, and not at the add-on price that was only looked at', async ({
  page,
  phone,
  openAtWork,
}) => {
  await openAtWork('Service', {
    prebuildGroups: [{ Id: 5, CompanyId: 0, Name: 'Lighting', ParentId: 0, DisplayOrder: 1, Archived: false }],
    prebuilds: [KIT],
  });
  await phone.set({ online: false });
  await showPage(page, '/gallery');
  await listen(page);
  await page.getByText('Option 21 of quote 501').click();
  await page.getByRole('tab', { name: 'Price book' }).click();
  await page.getByText('Pre-builds').click();
  const prebuilds = page.locator('page-parts');
  await prebuilds.getByText('Lighting').click();

  const details = page.locator('page-item-details');
  await prebuilds.getByText('View details').click();
  await details.getByText('Add-on').click();
  await expect(details).toContainText('$209.00');
  await phone.happens('App', 'backButton');
  await expect(details).toBeHidden();
  expect(await newLines(page)).toEqual([]);

  await prebuilds.getByRole('checkbox').click();
  await prebuilds.getByLabel('Qty PB-10 | Downlight kit').fill('3');
  await button(page, 'Add').dblclick();
  await expect(page.getByText('Item has been added')).toBeVisible();
  const row = prebuilds.locator('price-book-row');
  for (const text of ['PB-10 | Downlight kit', '$176.00 Inc tax | Pre-build', 'Qty 3', 'Added'])
    await expect(row).toContainText(text);
  expect(await newLines(page)).toMatchObject([
    { qty: 3, sellPrice: 160, sellPriceInc: 176, isAddonApplied: false, totals: { taxExc: 480, taxInc: 528 } },
  ]);

  // The back button leads back step by step: to the price book, then to the option.
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/price-book$/);
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/estimate$/);

  // Labour has a page with details only if its hours aren't calculated automatically.
  const option = page.locator('page-new-estimate');
  await option.locator('ion-toggle').click();
  await page.getByRole('tab', { name: 'Price book' }).click();
  await page.locator('page-price-book').getByText('Labour', { exact: true }).dblclick();
  await page.locator('page-labour').getByText('View details').first().click();
  await page.locator('page-labour-details').getByRole('button', { name: 'Add' }).dblclick();
  await expect(page).toHaveURL(/estimate$/);
  expect(await newLines(page)).toMatchObject([{ qty: 3 }, { qty: 1, laborTypeId: expect.any(Number) }]);
  for (const text of ['3 x PB-10 | Downlight kit', '1 hr / ']) await expect(option).toContainText(text);
});
