import { DOUBLE_TAP } from '../src/app/base/basics/double-tap.ts';
import { expect, test } from './support/app.ts';
import { billJob, openCard } from './support/cards.ts';
import { HARBOUR_CAFE, harbourCafe, VALVE, VAN } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { openProjectPage } from './support/project-pages.ts';

const COST_CENTRE = 501;
const item = (Id: number, Name: string) => [
  Id,
  { CompanyId: 0, Name, PartNo: `P-${Id}`, ParentGroupId: 0, TradePrice: 10, PricingTiers: [] },
];
const line = (Id: number, StockItem: number, Qty: number) => ({
  Id,
  CostCentre: COST_CENTRE,
  List: 'catalogs',
  StockItem,
  Total: { Qty },
});

test('the items of a cost centre are changed together, and if one change is refused, only what is missing is sent again', async ({
  page,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', {
    ...harbourCafe(),
    catalogue: Object.fromEntries([item(41, 'Ball valve'), item(42, 'Pipe clip'), item(43, 'Hose')]),
    salesLines: [line(8001, 41, 2), line(8002, 42, 1)],
  });
  await openProjectPage(page, '/stock-item-list', HARBOUR_CAFE, {
    selectedCostCentre: null,
    newSelectedCCId: COST_CENTRE,
    type: 0,
    isFromCC: false,
  });
  const quantityOf = (name: string) =>
    page.locator('page-stock-item-list item-row').filter({ hasText: name }).getByRole('spinbutton');
  await expect(quantityOf('Ball valve')).toHaveValue('2');
  await quantityOf('Ball valve').fill('3');
  await quantityOf('Pipe clip').fill('0');
  await quantityOf('Hose').fill('1');
  await tenant.answer({
    method: 'POST',
    path: 'catalogs/multiple',
    status: 422,
    body: { errors: [{ message: 'Hose is locked.' }] },
  });
  await button(page, 'Done').click();
  await expect(page.getByText('Hose is locked.')).toBeVisible();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await expect(quantityOf('Hose')).toHaveValue('1');
  await page.waitForTimeout(DOUBLE_TAP);
  await button(page, 'Done').click();
  await expect(page.locator('page-stock-item-list')).toHaveCount(0);

  const requests = await tenant.requests({ path: `costCenters/${COST_CENTRE}/catalogs` });
  expect(requests.map(({ method, body }) => ({ method, ...body?.[0] }))).toMatchObject([
    { method: 'PATCH', Id: 8001, Total: { Qty: 3 } },
    { method: 'POST', StockItem: 43 },
    { method: 'POST', StockItem: 43, Total: { Qty: 1 } },
    { method: 'DELETE' },
  ]);
  const lines = (await tenant.state())['salesLines'];
  expect(lines.map(({ StockItem, Total }: any) => [StockItem, Total.Qty])).toEqual([
    [41, 3],
    [43, 1],
  ]);
});

test('stock is found without a signal', async ({ page, phone, openAtWork }) => {
  await openAtWork('Service', harbourCafe());
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START TRAVEL').click();
  await button(page, 'Start work').click();
  await phone.set({ online: false });
  await button(page, '+ Stock').click();
  const stock = page.locator('page-stock');
  await stock.getByText('Van 2').click();
  await expect(stock.getByText('BV-20 | Stock 12')).toBeVisible();
  await stock.getByPlaceholder('Search').fill('bell valve');
  await stock.getByText('Ball valve 20 mm').click();
  await page.locator('page-materials-item-details').getByRole('button', { name: 'Add' }).click();
  await expect(page.getByText('Item has been added')).toBeVisible();
});

test('stock from the van gets its own line beside those of the office and the catalogue, and only one, even if it is changed later', async ({
  page,
  tenant,
  openAtWork,
}) => {
  const CLIP = 42;
  await openAtWork('Service', {
    ...harbourCafe(),
    salesLines: [line(8001, VALVE, 2)],
    catalogue: Object.fromEntries([item(VALVE, 'Ball valve'), item(CLIP, 'Pipe clip')]),
    stock: [VALVE, CLIP].map(ID => ({ ID, Name: ID === CLIP ? 'Pipe clip' : 'Ball valve', StorageDeviceID: VAN })),
  });
  await billJob(page, HARBOUR_CAFE);
  const list = page.locator('page-stock-item-list');
  const quantityOf = (name: string) => list.locator('item-row').filter({ hasText: name }).getByRole('spinbutton');
  const openCostCentre = async () => {
    await page.locator('job-billing').getByText('Plumbing').click();
    await page.locator('ion-tab-button', { hasText: 'Material/Labour' }).click();
  };
  const open = (name: string) => page.getByText(name, { exact: true }).filter({ visible: true }).first().click();
  const done = async () => {
    await page.waitForTimeout(DOUBLE_TAP);
    await list.getByRole('button', { name: 'Done' }).click();
  };
  await openCostCentre();
  await open('Stock');
  await list.getByText('Van 2').click();
  await quantityOf('Pipe clip').fill('1');
  await tenant.answer({
    method: 'POST',
    path: 'catalogs/multiple',
    status: 422,
    body: { errors: [{ message: 'The van has none.' }] },
  });
  await done();
  await expect(page.getByText('The van has none.')).toBeVisible();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await quantityOf('Pipe clip').fill('0');
  await done();
  await expect(list).toHaveCount(0);

  await open('Catalogue');
  await quantityOf('Pipe clip').fill('4');
  await done();
  await expect(list).toHaveCount(0);

  await open('Stock');
  await list.getByText('Van 2').click();
  await expect(quantityOf('Pipe clip')).toHaveValue('');
  await expect(quantityOf('Ball valve')).toHaveValue('');
  await quantityOf('Ball valve').fill('1');
  await tenant.answer({ method: 'POST', path: 'catalogs/multiple', drop: 'after' });
  await done();
  await expect(page.getByText('You need to be online')).toBeVisible();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await done();
  await expect(list).toHaveCount(0);
  await page.locator('page-cost-centre-tabs ion-tab-button').first().click();
  await page.locator('app-cost-centre').getByRole('button', { name: 'Done' }).click();

  await openCostCentre();
  await open('Stock');
  await list.getByText('Van 2').click();
  await expect(quantityOf('Ball valve')).toHaveValue('1');
  await quantityOf('Ball valve').fill('3');
  await done();
  await expect(list).toHaveCount(0);
  const lines = (await tenant.state())['salesLines'];
  expect(lines.map(({ StockItem, Total }: any) => [StockItem, Total.Qty])).toEqual([
    [VALVE, 2],
    [CLIP, 4],
    [VALVE, 3],
  ]);
});

test('an item isn’t billed twice if the bill could not be read after the first time', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  const costCentre = page.locator('app-cost-centre');
  const valves = page.locator('item-row', { hasText: 'Ball valve' }).getByRole('spinbutton');
  const openCatalogue = async () => {
    await page.locator('page-cost-centre-tabs ion-tab-button', { hasText: 'Material/Labour' }).click();
    await page.locator('page-materials').getByText('Catalogue').click();
  };
  const catalogue = Object.fromEntries([item(41, 'Ball valve')]);
  await openAtWork('Service', { ...harbourCafe(), catalogue, salesLines: [] });
  await billJob(page, HARBOUR_CAFE);
  await page.locator('job-billing').getByText('Plumbing').click();
  await expect(costCentre).toContainText('No items added');
  await openCatalogue();
  await valves.fill('2');
  await tenant.answer({ method: 'GET', path: `projects/${HARBOUR_CAFE}`, drop: 'before' });
  await button(page, 'Done').click();
  await expect(page.getByText('To complete this action you must be online')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);

  // The bill beneath has the same old copy of the job.
  await phone.happens('App', 'backButton');
  await expect(costCentre).toContainText('did not complete loading');
  await phone.happens('App', 'backButton');
  await page.locator('job-billing').getByText('Plumbing').click();
  await expect(costCentre).toContainText('did not complete loading');
  await expect(costCentre).not.toContainText('No items added');
  await openCatalogue();
  await expect(valves).toHaveValue('2');
});
