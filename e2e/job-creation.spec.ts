import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button, field } from './support/login.ts';

const company = {
  config: { Settings: { Country: 'United States' } },
  customers: [{ Id: 301, CompanyId: 0, IsCompany: true, CompanyName: 'Acme Pty Ltd', Archived: false, Address: {} }],
};

const openNewJob = async (page: Page) => {
  await page.locator('ion-fab-button:visible').last().click();
  await page.getByText('+ NEW JOB').click();
};

/** The button "Create" of the given page. Pages beneath it have one, too. */
const create = (page: Page, name: string) => page.locator(name).getByRole('button', { name: 'Create' });
const row = (page: Page, text: string) => page.locator('app-job-creation ion-item').filter({ hasText: text });

test('a new customer and site reach the server before their job, and the next job finds them', async ({
  page,
  tenant,
  openAtWork,
}) => {
  const getSent = async () => {
    const requests = await tenant.requests({ method: 'POST' });
    return requests.filter(({ path }) => /(customers\/companies|sites|jobs)\/$/.test(path));
  };
  await openAtWork('Service', company);
  await openNewJob(page);
  await row(page, 'Customer').click();
  await button(page, 'New customer').click();
  await page.getByText('Company', { exact: true }).click();
  await field(page, 'Company name').fill('  acme   pty ltd ');
  await create(page, 'page-new-customer').click();
  await expect(page.getByText('The customer already exists, please select from the customer list.')).toBeVisible();

  await field(page, 'Company name').fill('Beta Inc');
  await field(page, 'Street address').fill('1 Oak Avenue');
  await field(page, 'Other state').fill('Guam');
  await field(page, 'ZIP code').fill('123-4');
  await field(page, 'Country').click();
  await expect(page.getByText('ZIP code needs to be numbers only.')).toBeVisible();
  await expect(create(page, 'page-new-customer')).toBeDisabled();
  await field(page, 'ZIP code').fill('1234');
  await create(page, 'page-new-customer').dblclick();
  await expect(row(page, 'Customer')).toContainText('Beta Inc');

  await button(page, 'Choose').click();
  await field(page, 'Site name').fill('Beta HQ');
  await page.getByText('Site Address is same as Beta Inc Address').click();
  await create(page, 'page-new-site').dblclick();
  await expect(row(page, 'Site')).toContainText('Beta HQ');
  await tenant.answer({ method: 'POST', path: '/sites/', status: 422, body: { errors: [{ code: 999 }] } });
  await create(page, 'app-job-creation').click();
  await expect(page.getByText(/^Beta HQ: /)).toBeVisible();
  await row(page, 'Site').click();
  await button(page, 'Edit').click();
  await field(page, 'Site name').fill('Beta HQ, Oak Avenue');
  await button(page, 'Save').click();
  await expect(row(page, 'Site')).toContainText('Oak Avenue');
  await create(page, 'app-job-creation').dblclick();
  await expect(page).toHaveURL(/service-job-cards\/\d+$/);

  const [customer, , site, job, ...others] = await getSent();
  const { Id: CustomerId } = (await tenant.state())['customers'].at(-1);
  const { Id: SiteId } = (await tenant.state())['sites'].at(-1);
  expect(customer.body).toMatchObject({ CompanyName: 'Beta Inc', Address: { State: 'Guam', PostalCode: '1234' } });
  expect(site.body).toMatchObject({
    Name: 'Beta HQ, Oak Avenue',
    Address: { Address: '1 Oak Avenue', State: 'Guam', PostalCode: '1234' },
  });
  expect(job.body).toMatchObject({ CustomerId, SiteId });
  expect(others).toEqual([]);

  await page.locator('page-service-job-cards').getByRole('button', { name: 'Back' }).click();
  await openNewJob(page);
  await row(page, 'Customer').click();
  await page.locator('page-customers').getByText('Beta Inc').click();
  await button(page, 'Add').click();
  await row(page, 'Site').getByRole('button', { name: 'Choose' }).click();
  await page.locator('page-sites').getByText('Beta HQ').click();
  await button(page, 'Add').click();
  await create(page, 'app-job-creation').click();
  await expect
    .poll(async () => (await getSent()).slice(4).map(({ body }) => body))
    .toMatchObject([{ CustomerId, SiteId }]);
});

test('a job that gets no answer holds nobody up, outlives the end of the app and is made once, as it was corrected', async ({
  page,
  phone,
  tenant,
  openApp,
  openAtWork,
}) => {
  await openAtWork('Service', { config: { Settings: { Country: 'United States' } } });
  await openNewJob(page);
  await row(page, 'Customer').click();
  await page.locator('page-customers').getByText('Anna Lindqvist').click();
  await button(page, 'Add').click();
  await row(page, 'Site').getByRole('button', { name: 'Choose' }).click();
  await page.locator('page-sites ion-item').first().click();
  await button(page, 'Add').click();
  const { length: before } = (await tenant.state())['jobs'];
  await tenant.answer({ method: 'POST', path: 'jobs/', delay: 60_000 });
  await create(page, 'app-job-creation').click();
  await expect(page.locator('ion-loading').getByRole('button', { name: 'Back' })).toBeVisible();
  await phone.happens('App', 'backButton');
  await expect(page.getByText('press Create to try again')).toBeVisible();
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await page.getByLabel('Order number').fill('PO-9');
  await expect.poll(async () => JSON.stringify(await phone.table('Unsaved-Input'))).toContain('PO-9');

  await openApp();
  await openNewJob(page);
  await expect(row(page, 'Customer')).toContainText('Anna Lindqvist');
  await create(page, 'app-job-creation').click();
  await expect(page).toHaveURL(/service-job-cards\/\d+$/);
  const jobs = (await tenant.state())['jobs'];
  expect(jobs).toHaveLength(before + 1);
  expect(jobs.at(-1)).toMatchObject({ OrderNo: 'PO-9' });
  expect(await phone.table('Unsaved-Input')).toEqual([]);
});
