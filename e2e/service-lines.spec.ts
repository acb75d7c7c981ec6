import type { Page } from '@playwright/test';
import { DOUBLE_TAP } from '../src/app/base/basics/double-tap.ts';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';
import { openProjectPage } from './support/project-pages.ts';

const QUOTE = 2001;
const COST_CENTRE = 20011;

/** Opens the tab "Material/Labour" of a cost centre, with what the page of the cost centre hands over. */
const openMaterials = (page: Page, labour: object[] = []) =>
  openProjectPage(page, '/cost-centre-tabs/materials', QUOTE, {
    selectedSection: { tarVEXId: 20010 },
    selectedCostCentre: { tarVEXId: COST_CENTRE, sectionId: 20010, itemTaxRateID: 1, labourTaxRateID: 1, labour },
    isAutoCalcLabour: false,
    isNewCostCentre: false,
    itemTaxCode: 1,
    laborTaxCode: 1,
  });
/** Waits until the page takes taps again. It takes none while it reports a failure. */
const untilTold = async (page: Page) => {
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await page.waitForTimeout(DOUBLE_TAP);
};

const stay = async (page: Page) => {
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
};

test('a line that was typed in is kept until the server has it, and added once', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service');
  await openMaterials(page);
  await phone.set({ online: false });
  await page.getByText('Labour', { exact: true }).click();
  const offline = page.getByText('To complete this action you must be online');
  await expect(offline.first()).toBeVisible();
  await page.getByText('One Off Items').click();
  const form = page.locator('page-one-off-item');
  await form.getByLabel('Description').fill('Skip hire');
  await form.getByLabel('Price (AUD Inc tax)').fill('110');
  await form.getByLabel('Qty').fill('2');
  await button(page, 'Add').click();
  await expect(offline.last()).toBeVisible();
  await untilTold(page);
  await phone.happens('App', 'backButton');
  await stay(page);

  await phone.set({ online: true });
  await tenant.answer({ method: 'POST', path: 'oneOffs', status: 500 });
  await button(page, 'Add').click();
  await expect(page.getByText('Unable to save the item')).toBeVisible();
  await expect(form.getByLabel('Description')).toHaveValue('Skip hire');
  await untilTold(page);
  await tenant.answer({ method: 'POST', path: 'oneOffs', drop: 'after' });
  await button(page, 'Add').click();
  await expect(page.getByText('Unable to save the item').last()).toBeVisible();
  await untilTold(page);
  await form.getByLabel('Price (AUD Inc tax)').fill('120');
  await button(page, 'Add').dblclick();
  await expect(form).toHaveCount(0);
  await expect(page.locator('page-materials')).toBeVisible();

  const sent = await tenant.requests({ path: 'oneOffs' });
  expect(sent.map(({ method }) => method)).toEqual(['POST', 'POST', 'POST', 'PATCH']);
  expect(sent[2]).toMatchObject({
    path: expect.stringContaining(`quotes/${QUOTE}/sections/20010/costCenters/${COST_CENTRE}/oneOffs`),
    query: { module: 'QS' },
    body: { Description: 'Skip hire', SalesTaxCode: 1, Type: 'Material', SellPriceInc: 120, Total: { Qty: 2 } },
  });
  const { salesLines } = await tenant.state();
  const made = salesLines.filter(({ Description }: { Description: string }) => Description === 'Skip hire');
  expect(made).toMatchObject([{ SellPriceInc: 120 }]);
});

test('in Sales, a line can be typed in for an option without a signal', async ({ page, phone, openAtWork }) => {
  await openAtWork('Service');
  await phone.set({ online: false });
  await showPage(page, '/gallery');
  await page.getByText('Option 21 of quote 501').click();
  await page.getByRole('tab', { name: 'Price book' }).click();
  await page.getByText('One Off Items').click();
  const form = page.locator('page-one-off-item');
  await form.getByRole('radio', { name: 'Labour' }).click();
  await form.getByLabel('Description').fill('Waiting for the crane');
  await form.getByLabel('Price').fill('110');
  await form.getByLabel('Qty').fill('2');
  await button(page, 'Add').dblclick();
  await page.getByRole('tab', { name: 'Option' }).click();
  const line = page.locator('page-new-estimate ion-item').filter({ hasText: 'Waiting for the crane' });
  await expect(line).toHaveCount(1);
  await expect(line).toContainText('$220.00');
});

test('when one change to the labour of a cost centre is refused, only what is missing is sent again', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  const line = (Id: number, LaborType: number, Qty: number) => ({
    Id,
    CostCentre: COST_CENTRE,
    List: 'labors',
    LaborType,
    Total: { Qty },
  });
  // The cost centre has two lines for the plumber.
  await openAtWork('Service', { salesLines: [line(8001, 71, 2), line(8002, 72, 1), line(8003, 71, 5)] });
  await openMaterials(page, [
    { dbID: 8001, id: 71, time: '2' },
    { dbID: 8002, id: 72, time: '1' },
    { dbID: 8003, id: 71, time: '5' },
  ]);
  await page.getByText('Labour', { exact: true }).click();
  const labour = page.locator('page-online-labour');
  const hoursOf = (name: string) => labour.getByLabel(`Time (hrs) ${name}`, { exact: true });
  await expect(hoursOf('Plumber')).toHaveValue('2');
  await labour.getByText('View details').first().click();
  const details = page.locator('page-online-labour-details');
  await details.getByRole('button', { name: 'More' }).click();
  await phone.happens('App', 'backButton');
  await expect(hoursOf('Plumber')).toHaveValue('3');
  await hoursOf('Apprentice').fill('0');
  await hoursOf('Plumber after hours').fill('1.5');
  await phone.happens('App', 'backButton');
  await stay(page);

  await tenant.answer({ method: 'POST', path: 'labors', status: 422, body: { errors: [{ message: 'Locked.' }] } });
  await button(page, 'Done').click();
  await expect(page.getByText('Locked.')).toBeVisible();
  await untilTold(page);
  await expect(hoursOf('Plumber after hours')).toHaveValue('1.5');
  await button(page, 'Done').click();
  await expect(labour).toHaveCount(0);
  expect((await tenant.requests({ path: 'labors' })).map(({ method }) => method)).toEqual([
    'PATCH',
    'POST',
    'POST',
    'DELETE',
  ]);
  const { salesLines } = await tenant.state();
  expect(salesLines.map(({ LaborType, Total }: any) => [LaborType, Total.Qty])).toEqual([
    [71, 3],
    [71, 5],
    [73, 1.5],
  ]);
});

test('a tax that the server refuses does not show', async ({ page, tenant, openAtWork }) => {
  await openAtWork('Service');
  await openMaterials(page);
  await openProjectPage(page, '/materials-tax-edit', QUOTE, {
    selectedCostCentre: { tarVEXId: COST_CENTRE, sectionId: 20010 },
    isNewCostCentre: false,
    itemTaxCode: 1,
    laborTaxCode: 1,
  });
  const taxes = page.locator('page-materials-tax-edit');
  await taxes.getByText('GST 10%').click();
  const choice = page.locator('page-materials-tax-selection');
  await tenant.answer({
    method: 'PATCH',
    path: 'costCenters',
    status: 422,
    body: { errors: [{ message: 'Locked.' }] },
  });
  await choice.getByText('GST free').click();
  await expect(page.getByText('Locked.')).toBeVisible();
  await untilTold(page);
  await expect(choice.getByRole('radio', { name: 'GST 10%' })).toBeChecked();
  await choice.getByText('Use default tax codes').click();
  await untilTold(page);
  await choice.getByRole('button', { name: 'Back' }).click();
  await expect(taxes).toContainText('Use default tax codes');
  expect((await tenant.requests({ method: 'PATCH', path: 'costCenters' })).at(-1)).toMatchObject({
    body: { ItemTaxCodeId: -1, LabourTaxCodeId: -1 },
  });
});

test('the catalogue for a job card comes page by page', async ({ page, tenant, openAtWork }) => {
  await openAtWork('Service', {
    ...harbourCafe(),
    catalogueGroups: [],
    catalogue: Array.from({ length: 61 }, (_, at) => ({
      Id: at + 1,
      CompanyId: 0,
      PartNo: `P-${at + 1}`,
      ParentGroupId: 0,
      PricingTiers: [],
      Name: at % 40 === 7 ? `Cable gland ${at}` : `Valve ${at}`,
    })),
  });
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START TRAVEL').click();
  await button(page, 'Start work').click();
  await button(page, '+ Catalogue').click();
  const catalogue = page.locator('page-catalog-list');
  const rows = catalogue.locator('.items ion-item[button]');
  await expect(rows).toHaveCount(60);
  await tenant.answer({ path: 'searchCatalogs', drop: 'before' });
  await button(page, 'Show more').click();
  await expect(catalogue.getByText('Catalogue group did not complete loading.')).toBeVisible();
  await expect(rows).toHaveCount(60);
  await button(page, 'Try again').click();
  await expect(rows).toHaveCount(61);
  const pages = (await tenant.requests({ path: 'searchCatalogs' })).map(({ query }) => query['loadPage']);
  expect(pages).toEqual(['1', '2', '2']);

  await catalogue.getByPlaceholder('Search catalogue').fill('gland');
  await button(page, 'Search').click();
  await expect(catalogue.getByText('2 Items found.')).toBeVisible();
  await rows.first().click();
  await page.locator('page-materials-item-details').getByLabel('Quantity').fill('4');
  await button(page, 'Add').click();
  await expect(catalogue).toBeVisible();
  await catalogue.locator('ion-header').getByRole('button', { name: 'Back' }).click();
  const material = page
    .locator('page-service-job-cards')
    .locator('ion-item, tr, li')
    .filter({ hasText: 'Cable gland 7' });
  await expect(material.getByRole('spinbutton').first()).toHaveValue('4');
});
