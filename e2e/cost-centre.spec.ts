/*
 * Edits cost centres of quotes and jobs while the server refuses requests or its answers get lost.
 * The tests compare what the page shows with the requests the server received and the state it
 * ended up with. A recurring sequence is to arrange a failure, try to leave the page, wait for the
 * message and for the loading overlay to go, and then try again. That shows both that nothing
 * typed is lost and that nothing is created twice.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { billJob, openCard } from './support/cards.ts';
import { button } from './support/login.ts';

const QUOTE = 2001;
const HOT_WATER = 20011;

/** The cost centre has one line of 200 without tax. */
const company = {
  salesLines: [
    {
      Id: 1,
      CostCentre: HOT_WATER,
      List: 'oneOffs',
      Type: 'Material',
      Description: 'Concrete plinth',
      SellPrice: 200,
      Total: { Qty: 1 },
    },
  ],
};

const costCentre = (page: Page) => page.locator('app-cost-centre');
const nameField = (page: Page) => costCentre(page).getByLabel('Cost centre name');
const row = (page: Page, name: string) => costCentre(page).locator('cost-centre-totals ion-item', { hasText: name });
const materials = (page: Page) => page.locator('ion-tab-button', { hasText: 'Material/Labour' });
/**
 * Needs an open question about leaving, and answers it with Cancel. It then waits until no alert
 * is left, so a second alert raised by a double tap makes it fail.
 */
const stay = async (page: Page) => {
  await button(page, 'Cancel').click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
};

test('a cost centre gets a discount and a name, and a name that didn’t reach the server is sent again', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  // Gives the bodies of all changes sent to this cost centre since the start, oldest first. Later
  // checks rely on that order and skip the discount at the front.
  const changes = async () =>
    (await tenant.requests({ method: 'PATCH', path: `${HOT_WATER}` })).map(({ body }) => body);
  await openAtWork('Service', company);
  await openCard(page, QUOTE);
  await page.locator('cost-centre-list').getByText('Hot water').click();
  await button(page, 'Edit Discount/Fee').click();
  await page.getByLabel('Percentage').fill('');
  // Typed key by key with a decimal comma, which must be read as 12.5. On a line of 200 that makes
  // a discount of 25.00.
  await page.getByLabel('Percentage').pressSequentially('12,5');
  await expect(page.getByLabel('Amount')).toHaveValue('25.00');
  // The double click must send the discount only once, as the list of changes shows below.
  await button(page, 'Update').dblclick();
  await expect(row(page, 'Discount/Fee')).toContainText('$25.00');
  await expect(row(page, 'Sub Total')).toContainText('$175.00');
  // 200 less 25 is 175, and 10% tax adds 17.50.
  await expect(row(page, 'Total (Inc tax)')).toContainText('$192.50');
  expect(await changes()).toEqual([{ DiscountFee: 12.5 }]);

  await nameField(page).fill('Heat pump');
  // The first attempt to save the name fails, so the page must stay open with the name still in
  // its field. Tapping the tab again sends the same name once more.
  await tenant.answer({ method: 'PATCH', path: `${HOT_WATER}`, status: 500 });
  await materials(page).click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await expect(nameField(page)).toHaveValue('Heat pump');
  await materials(page).click();
  await expect(page).toHaveURL(/materials$/);
  expect((await changes()).slice(1)).toMatchObject([{ Name: 'Heat pump' }, { Name: 'Heat pump' }]);

  await phone.happens('App', 'backButton');
  await nameField(page).fill('Boiler');
  // The server carries out this change, but its answer doesn't arrive, so the app can't tell which
  // name the server now has.
  await tenant.answer({ method: 'PATCH', path: `${HOT_WATER}`, drop: 'after' });
  await materials(page).click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  // This is the last name the app knows to be saved, yet the server now holds "Boiler". Comparing
  // with the known name alone would find no change and send nothing.
  await nameField(page).fill('Heat pump');
  await materials(page).click();
  await expect(page).toHaveURL(/materials$/);
  await phone.happens('App', 'backButton');
  await expect(nameField(page)).toHaveValue('Heat pump');
  await phone.happens('App', 'backButton');
  await expect(page.locator('cost-centre-list')).toContainText(/Heat pump.*\$192\.50/s);
  // The discount, "Heat pump" refused and repeated, "Boiler", and "Heat pump" again make five.
  expect(await changes()).toHaveLength(5);
});

test('a new cost centre is made once, and opens its materials', async ({ page, phone, tenant, openAtWork }) => {
  // Reads the quote from the server's state and lists name and tax rate of its cost centres across
  // all sections. The first one was there before the test and is left out.
  const made = async () => {
    const { Sections } = (await tenant.state())['quotes'].find(({ Id }: { Id: number }) => Id === QUOTE);
    const departments = Object.values<any>(Sections).flatMap(({ Departments }) => Object.values<any>(Departments));
    return departments.map(({ DepartmentName, ItemTaxRateID }) => [DepartmentName, ItemTaxRateID]).slice(1);
  };
  await openAtWork('Service', company);
  await openCard(page, QUOTE);
  await page.locator('cost-centre-list').getByText('ADD', { exact: true }).click();
  await nameField(page).fill('Roof access');
  // Going back with an unsaved name raises a question. Staying must keep the entry, which the
  // later steps build on.
  await phone.happens('App', 'backButton');
  await stay(page);

  await button(page, 'Edit Tax').click();
  await page.locator('page-materials-tax-edit ion-item').first().click();
  await page.locator('page-materials-tax-selection ion-item', { hasText: 'GST free' }).locator('ion-radio').click();
  // One press leaves the tax selection and the next the tax page, which leads back to the cost
  // centre.
  await phone.happens('App', 'backButton');
  await phone.happens('App', 'backButton');

  // The server creates "Roof access" but the app doesn't hear of it. The next attempt has a
  // different name and is a double click, and still the quote must end up with one new cost
  // centre, carrying the later name.
  await tenant.answer({ method: 'POST', path: 'costCenters', drop: 'after' });
  await materials(page).click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await expect(nameField(page)).toHaveValue('Roof access');
  await nameField(page).fill('Roof ladder');
  await materials(page).dblclick();
  await expect(page).toHaveURL(/materials$/);
  expect(await made()).toEqual([['Roof ladder', 2]]);
});

test('a job bills the hours worked, and a cost centre that can’t be saved can be left', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  // Locators are looked up anew at each use, so this one and the next can be declared before the
  // page is open.
  const line = (name: string) => costCentre(page).locator('ion-item', { hasText: name });
  const mismatch = costCentre(page).getByText('does not match');
  await openAtWork('Service');
  await billJob(page, 1004);
  await page.locator('job-billing').getByText('Hot water').click();
  // The first attempt to bill the hours fails with a message. The button must still work
  // afterwards, and the second attempt clears the notice about the mismatch.
  await tenant.answer({ method: 'PATCH', path: '10041', status: 500 });
  await button(page, 'BILL HOURS WORKED').click();
  await expect(page.getByText('Resolving time failed try again.')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await button(page, 'BILL HOURS WORKED').click();
  await expect(mismatch).toHaveCount(0);

  await button(page, 'Delete Plumber').click();
  await button(page, 'Yes').click();
  await expect(line('Plumber')).toHaveCount(0);
  await line('Thread seal tape').getByRole('button').first().click();
  const details = page.locator('page-stock-item-details');
  await details.locator('input').fill('3');
  await details.getByRole('button', { name: 'Done' }).click();
  await expect(details).toHaveCount(0);
  await expect(line('3.00 x')).toBeVisible();
  // Saving the quantity must be finished before the connection is cut in the next step.
  await expect(page.locator('ion-loading')).toHaveCount(0);

  await phone.set({ online: false });
  await nameField(page).fill('Relief valve');
  await phone.happens('App', 'backButton');
  await stay(page);
  // Without a connection, the back button and Done both lead to the question about leaving. The
  // double click must raise it only once, and the name must survive both refusals to leave.
  await button(page, 'Done').dblclick();
  await stay(page);
  await expect(nameField(page)).toHaveValue('Relief valve');
  await button(page, 'Done').click();
  await button(page, 'Continue without saving').click();
  await expect(page.locator('job-billing')).not.toContainText('does not match');
});

test('a new cost centre whose answer got lost isn’t created again in another section, and the technician is told', async ({
  page,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service');
  const { quotes } = await tenant.state();
  const quote = quotes.find(({ Id }: { Id: number }) => Id === QUOTE);
  quote.Type = 'Project';
  // A second, empty section gives the retry below somewhere else to go. The quote is altered on
  // the server, so the app needs a refresh to see it.
  quote.Sections[20019] = { SectionName: 'Ground floor', IsSectionVariational: false, Departments: {} };
  await tenant.reset({ quotes });
  await button(page, 'Refresh').click();
  await openCard(page, QUOTE);
  await page.locator('cost-centre-list').getByText('ADD', { exact: true }).first().click();
  await nameField(page).fill('Roof access');
  // The cost centre now exists in the first section, although the app got no answer.
  await tenant.answer({ method: 'POST', path: 'costCenters', drop: 'after' });
  await materials(page).click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await costCentre(page).locator('ion-select').click();
  // The retry asks for another section as well as another name. The app must recognise the one
  // already created, tell the technician its old name, and rename it where it is.
  await page.getByRole('radio', { name: 'Ground floor' }).click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  await nameField(page).fill('Roof ladder');
  await materials(page).click();
  await expect(page.getByText('Already created: Roof access (')).toBeVisible();
  await expect(page).toHaveURL(/materials$/);
  const { Sections } = (await tenant.state())['quotes'].find(({ Id }: { Id: number }) => Id === QUOTE);
  const names = Object.values<any>(Sections).map(({ Departments }) =>
    Object.values<any>(Departments).map(({ DepartmentName }) => DepartmentName),
  );
  // The first section holds its earlier cost centre and the renamed one. The second stays empty,
  // so nothing was created or moved there.
  expect(names).toEqual([[expect.any(String), 'Roof ladder'], []]);
});
