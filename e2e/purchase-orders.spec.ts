import type { Locator, Page } from '@playwright/test';
import { DOUBLE_TAP } from '../src/app/base/basics/double-tap.ts';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, harbourCafe, VAN } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';

const ACME = 7;

/** Acme is the only supplier, and nothing is on order. */
const company = () => ({
  ...harbourCafe(),
  suppliers: [{ ID: ACME, Name: 'Acme', CompanyID: 0 }],
  purchaseOrders: [],
});

const order = (CompanyID: number) => ({
  Id: 70,
  CompanyID,
  SupplierID: ACME,
  Date: DAY,
  StorageDeviceID: VAN,
  PrivateNotes: '',
  Items: [],
});

const openStock = async (page: Page) => {
  await page.locator('ion-menu-button:visible').click();
  await page.locator('ion-menu ion-item').filter({ hasText: 'Stock' }).click();
};

const pageOf = (page: Page, name: string) => page.locator(`page-${name}`);
/** Taps once the page takes taps again. It takes none while it reports a failure. */
const tapAgain = async (page: Page, target: Locator) => {
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await page.waitForTimeout(DOUBLE_TAP);
  await target.click();
};
const back = (page: Page, name: string) => pageOf(page, name).getByRole('button', { name: 'Back' }).click();

test('an order for stock is made once though its answer got lost and the app has ended, and its goods are received', async ({
  page,
  phone,
  tenant,
  openApp,
  openAtWork,
}) => {
  await openAtWork('Service', company());
  await openStock(page);
  await expect(page.getByText('No stock purchase orders found.')).toBeVisible();
  await button(page, 'New purchase order').click();
  await tenant.answer({ method: 'POST', path: 'stockPurchaseOrders', drop: 'after' });
  await page.getByText('Acme').click();
  await expect(page.getByText('Unable to create stock purchase order.')).toBeVisible();
  await openApp();
  await openStock(page);
  await button(page, 'New purchase order').click();
  await page.locator('page-online-suppliers-list').getByText('Acme').click();
  await expect(page.getByText('Stock purchase order created.')).toBeVisible();
  await expect(page.getByText('This order has no materials')).toBeVisible();
  const [made, ...others] = (await tenant.state())['purchaseOrders'];
  expect(made).toMatchObject({ SupplierID: ACME, StorageDeviceID: VAN });
  expect(others).toEqual([]);

  await button(page, '+ Add').click();
  const valve = page.locator('page-stock-item-list item-row').filter({ hasText: 'BV-20 | Ball valve 20 mm' });
  await valve.getByRole('spinbutton').fill('2');
  await tenant.answer({ method: 'POST', path: 'items/multiple', drop: 'after' });
  await button(page, 'Done').click();
  await expect(page.getByText('You need to be online')).toBeVisible();
  const elbow = page.locator('page-stock-item-list item-row').filter({ hasText: 'Press elbow' });
  await elbow.getByRole('spinbutton').fill('1');
  await tapAgain(page, button(page, 'Done'));
  await expect(pageOf(page, 'stock-po').getByText(/1.00 x .*Press elbow/)).toBeVisible();
  const items = pageOf(page, 'stock-po').locator('ion-item').filter({ hasText: 'Ball valve' });
  await expect(items).toHaveText(/2.00 x BV-20 \| Ball valve 20 mm/);
  await items.getByText('Ball valve').click();
  await page.locator('page-stock-item-details').getByRole('button', { name: 'More' }).click();
  await button(page, 'Done').click();
  await expect(items).toHaveText(/3.00 x/);
  await button(page, 'RECEIVE GOODS').click();
  await expect(button(page, 'DONE')).toBeDisabled();
  await pageOf(page, 'receipt-purchase-order').locator('ion-select').click();
  await page.locator('ion-action-sheet').getByText('Stock on vans').click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  await button(page, 'DONE').click();
  await expect(page.getByText('Data Updated')).toBeVisible();
  await expect(pageOf(page, 'stock-po').getByText('Goods received').first()).toBeVisible();
  await expect(button(page, 'RECEIVE GOODS')).toBeDisabled();

  // The goods are now in the stock of the van, so the next job card can use them.
  const stock = async () => (await phone.table('StockItems-Sevice')).map(({ record }) => record);
  await expect
    .poll(async () => (await stock()).find(({ name }) => /Press elbow/.test(name)))
    .toMatchObject({ storageDeviceId: VAN, inStock: 1 });

  const receipts = await tenant.requests({ path: 'receiptPurchaseOrder' });
  expect(receipts.map(({ query, body }) => ({ ...query, ...body }))).toEqual([
    { module: 'ST', OrderNo: made.Id, PackingSlipNo: '', PrivateNotes: '', CategoryID: '12' },
  ]);
  await back(page, 'stock-po');
  await expect(pageOf(page, 'stock-po-list').getByRole('img', { name: 'Goods received' })).toBeVisible();
});

test('items that were added to an order although the answer got lost are on it after a restart, and more can be added', async ({
  page,
  tenant,
  openApp,
  openAtWork,
}) => {
  await openAtWork('Service', { ...company(), purchaseOrders: [order(0)] });
  const valves = page.locator('page-stock-item-list').getByLabel('Qty BV-20').first();
  const choose = async () => {
    await openStock(page);
    await pageOf(page, 'stock-po-list').getByText('Acme').click();
    await button(page, '+ Add').click();
  };
  await choose();
  await valves.fill('2');
  await tenant.answer({ method: 'POST', path: 'items/multiple', drop: 'after' });
  await button(page, 'Done').click();
  await expect(page.getByText('You need to be online')).toBeVisible();
  await openApp();
  await choose();
  await expect(valves).toHaveValue('');
  await valves.fill('3');
  await button(page, 'Done').click();
  await expect(pageOf(page, 'stock-po').getByText(/5.00 x BV-20/)).toBeVisible();
});

test('an order of the second company is found, and its goods are received', async ({ page, tenant, openAtWork }) => {
  const item = { tarVEXId: 3010, qty: 2, storageId: 3, sectionDepartmentId: 0 };
  await openAtWork('Service', {
    settings: { severalCompanies: true },
    suppliers: [{ ID: ACME, Name: 'Acme', CompanyID: 2 }],
    purchaseOrders: [{ ...order(2), Items: [item] }],
  });
  await openStock(page);
  await expect(pageOf(page, 'stock-po-list').getByText('Riverbend Gas & Heating')).toBeVisible();
  await pageOf(page, 'stock-po-list').getByText('Acme').click();
  await button(page, 'RECEIVE GOODS').click();
  await pageOf(page, 'receipt-purchase-order').locator('ion-select').click();
  await page.locator('ion-action-sheet').getByText('Stock on vans').click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  await button(page, 'DONE').dblclick();
  await expect(pageOf(page, 'stock-po').getByText('Goods received').first()).toBeVisible();
  const receipts = await tenant.requests({ path: 'receiptPurchaseOrder' });
  expect(receipts.map(({ path }) => path)).toEqual([expect.stringContaining('companies/2/')]);
});

test('an order for a job is listed on its card', async ({ page, tenant, phone, openAtWork }) => {
  await openAtWork('Service', company());
  await openCard(page, HARBOUR_CAFE);
  const entry = page.locator('stock-material ion-item').filter({ hasText: 'Purchase orders' });
  await entry.click();
  await expect(page.getByText('No purchase orders found.')).toBeVisible();
  await button(page, 'New purchase order').click();
  await tenant.answer({ method: 'POST', path: 'stockPurchaseOrders', drop: 'after' });
  await page.getByText('Acme').click();
  await expect(page.getByText('Unable to create stock purchase order.')).toBeVisible();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await back(page, 'online-suppliers-list');
  await pageOf(page, 'stock-po-list').getByText('Acme').click();
  await expect(pageOf(page, 'stock-po').getByText(`JOB #${HARBOUR_CAFE}`)).toBeVisible();
  await button(page, 'NOTES').click();
  await page.locator('page-worknotes .jodit-wysiwyg').fill('Ring twice');
  await button(page, 'Save').click();
  await button(page, 'SAVE').click();
  await expect(page.getByText('Job purchase order updated.')).toBeVisible();
  await expect(pageOf(page, 'stock-po-list').getByText('Acme')).toBeVisible();
  await back(page, 'stock-po-list');
  await expect(entry).toContainText('1');

  const [order] = (await tenant.state())['purchaseOrders'];
  expect(order).toMatchObject({ CostCentre: 501, PrivateNotes: expect.stringContaining('Ring twice') });
  const jobs = await phone.table('Jobs-TimeSheet');
  const { record } = jobs.find(({ tarVEXId }) => tarVEXId === HARBOUR_CAFE)!;
  expect(record.sections[0].costCenters[0].purchaseOrders).toMatchObject([{ orderNo: order.Id }]);
});

test('with a server before 12.0, a purchase order is requested with notes', async ({ page, tenant, openAtWork }) => {
  await openAtWork('Service', { ...company(), settings: { mobileAPIVersion: '11.0' } });
  await openCard(page, HARBOUR_CAFE);
  const entry = page.locator('stock-material ion-item').filter({ hasText: 'Purchase orders' });
  await entry.click();
  await expect(page.getByText('No purchase orders found.')).toBeVisible();
  await button(page, 'Request PO').click();
  await page.getByText('Acme').click();
  const notes = page.locator('page-po-notes .jodit-wysiwyg');
  await notes.fill('Two valves');
  await tenant.answer({ method: 'POST', path: 'purchaseOrder', drop: 'after' });
  await button(page, 'Submit').click();
  await expect(page.getByText(/Purchase order creation failed\./)).toBeVisible();
  await notes.fill('Two valves and an elbow');
  await tapAgain(page, button(page, 'Submit'));
  await expect(pageOf(page, 'purchase-orders').getByText('Acme')).toBeVisible();
  const orders = async () => (await tenant.state())['purchaseOrders'];
  expect(await orders()).toMatchObject([{ PrivateNotes: expect.stringContaining('Two valves and an elbow') }]);
  await button(page, 'Notes').click();
  await expect(notes).toHaveText('Two valves and an elbow');
  await notes.fill('Three valves');
  await button(page, 'Submit').click();
  await expect(page).toHaveURL(/purchase-orders$/);
  expect(await orders()).toMatchObject([{ CostCentre: 501, PrivateNotes: expect.stringContaining('Three valves') }]);
  await back(page, 'purchase-orders');
  await expect(entry).toContainText('1');
});
