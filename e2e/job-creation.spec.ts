import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button, field } from './support/login.ts';
import { showPage } from './support/menu.ts';

const ADDRESS = { Address: '12 Main Street', City: 'Springfield', State: 'QLD', PostalCode: '1234', Country: 'United States' };

const company = {
  config: { Settings: { Country: 'United States' } },
  customers: [{ Id: 301, CompanyId: 0, IsCompany: true, CompanyName: 'Acme Pty Ltd', Archived: false, Address: ADDRESS }],
};

const row = (page: Page, text: string) => page.locator('app-job-creation ion-item').filter({ hasText: text });
const shot = async (page: Page, name: string) => {
  await page.waitForTimeout(700);
  if (process.env['SHOTS']) await page.screenshot({ path: `${process.env['SHOTS']}/${name}.png` });
};

test('a job for a new customer and site: the server gets them in this order, and the customer once', async ({
  page,
  tenant,
  openAtWork,
}) => {
  const newJob = () => showPage(page, '/job-creation', { isQuote: false });
  const sent = async () => {
    const requests = await tenant.requests({ method: 'POST' });
    return requests.filter(({ path }) => /customers|sites|jobs\/$/.test(path));
  };
  await openAtWork('Service', company);
  await newJob();
  await shot(page, '1-new-job');
  await row(page, 'Customer').click();
  await shot(page, '2-customers');
  await button(page, 'New customer').click();
  await shot(page, '3-new-customer');

  await page.getByText('Company', { exact: true }).click();
  await field(page, 'Company name').fill('  acme   pty ltd ');
  await shot(page, '4-company');
  await button(page, 'Create').last().click();
  await expect(page.getByText('The customer already exists, please select from the customer list.')).toBeVisible();
  await shot(page, '5-exists');

  await field(page, 'Company name').fill('Beta Inc');
  await field(page, 'Street address').fill('1 Oak Avenue');
  await field(page, 'Zip code').fill('123-4');
  await field(page, 'Country').click();
  await expect(page.getByText('Zip code needs to be numbers only.')).toBeVisible();
  await expect(button(page, 'Create').last()).toBeDisabled();
  await shot(page, '6-zip');
  await field(page, 'Zip code').fill('1234');
  await button(page, 'Create').last().click();

  await expect(row(page, 'Customer')).toContainText('Beta Inc');
  await shot(page, '7-job-with-customer');
  await button(page, 'Choose').click();
  await field(page, 'Site name').fill('Beta HQ');
  await page.getByText('Site Address is same as Beta Inc Address').click();
  await shot(page, '8-new-site');
  await button(page, 'Create').last().click();
  await expect(row(page, 'Site')).toContainText('Beta HQ');
  await shot(page, '9-job-complete');
  await button(page, 'Create').click();
  await expect(page).toHaveURL(/service-job-cards\/\d+$/);

  const [customer, site, job] = await sent();
  const { customers, sites } = await tenant.state();
  const beta = customers.find(({ CompanyName }) => CompanyName === 'Beta Inc');
  const headquarters = sites.find(({ Name }) => Name === 'Beta HQ');
  expect([customer.path, site.path, job.path].map(path => path.replace(/.*companies\/0\//, ''))).toEqual([
    'customers/companies/',
    'sites/',
    'jobs/',
  ]);
  expect(site.body.Address).toMatchObject({ Address: '1 Oak Avenue', PostalCode: '1234' });
  expect(job.body).toMatchObject({ CustomerId: beta.Id, SiteId: headquarters.Id });

  await newJob();
});
