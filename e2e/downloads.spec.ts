/*
 * Compares the tables on the phone with the server's lists after a first login, after a refresh
 * and after failed downloads. Most checks change or block something on the server, let the app
 * load, and read the phone's tables directly. The last two tests look at the agenda instead, where
 * a schedule that failed to load must not pass for an empty day. Blocked answers last for a set
 * number of requests, so a later attempt gets through.
 */
import { expect, test } from './support/app.ts';
import { startWork } from './support/login.ts';
import { refresh } from './support/refresh.ts';

/** The tables of the phone, each with the lists of the tenant whose records it must hold. */
const TABLES: Record<string, string[]> = {
  Customers: ['customers'],
  Sites: ['sites'],
  Zones: ['zones'],
  Scripts: ['scripts'],
  ScriptsFields: ['scriptsFields'],
  PricingTiers: ['pricingTiers'],
  Memberships: ['memberships'],
  LabourRates: ['labourRates'],
  TaxCodes: ['taxCodes'],
  EmailForms: ['quoteForms'],
  SetupCostCenters: ['costCentres'],
  CatalogueGroups: ['catalogueGroups'],
  CatalogueItems: ['catalogue'],
  CatalogueItemsWithImages: ['catalogueImages'],
  PrebuildGroups: ['prebuildGroups'],
  PrebuildItems: ['prebuilds', 'serviceFees'],
  PrebuildItemsWithImages: ['prebuildImages'],
  'Task-Category': ['taskCategories'],
  'Activities-TimeSheet': ['activities'],
  'SearchJobs-TimeSheet': ['jobs'],
  'SearchQuotes-TimeSheet': ['quotes'],
  'ScheduleRates-TimeSheet': ['scheduleRates'],
  'TimesheetEmployees-TimeSheet': ['employees'],
  'Plants-TimeSheet': ['plants'],
  'ProjectStatuses-Sevice': ['projectStatuses'],
  'TimeSheet-Config': ['timesheetConfig'],
  'StorageDevices-Sevice': ['storageDevices'],
  'StockItems-Sevice': ['stock'],
  'MobileStatuses-Sevice': ['mobileStatuses'],
  'TravelRates-Service': ['travelRates'],
  Tasks: ['tasks'],
  Attachments: ['attachments'],
  Assets: ['assets'],
  CostCenterAssets: ['departmentAssets'],
  'Asset-Types': ['assetTypes'],
  'Service-Levels': ['serviceLevels'],
};

test('a first login brings all that the modules need, and a refresh what has changed since', async ({
  page,
  tenant,
  phone,
  openApp,
}) => {
  // Small pages force the customers to arrive in several packages. Three packages of at most four
  // mean nine to twelve customers.
  const settings = { pageSize: 4 };
  // Holds back two customer answers, so that the progress messages stay on screen long enough to
  // be seen.
  const slowCustomers = () => tenant.answer({ path: '/0/customers/', times: 2, delay: 700 });
  await tenant.reset({ settings });
  await slowCustomers();
  await openApp();
  // Not awaited yet, because the messages checked next appear only while this is still running.
  const atWork = startWork(page, tenant);
  await expect(page.getByText('Getting Customers ready...')).toBeVisible();
  await expect(page.getByText('Downloading customers: Package 2 of 3')).toBeVisible();
  await atWork;
  await expect(page.locator('ion-loading')).toHaveCount(0);

  const [state, tables] = await Promise.all([tenant.state(), phone.tables()]);
  // A table that the phone lacks gives undefined here, which fails the comparison instead of
  // passing as empty.
  const stored = Object.keys(TABLES).map(table => [table, tables[table]]);
  // Where a table is filled from several lists, their lengths are added up, as with prebuilds and
  // service fees.
  const kept = Object.entries(TABLES).map(([table, lists]) => [table, lists.flatMap(list => state[list]).length]);
  expect(Object.fromEntries(stored)).toEqual(Object.fromEntries(kept));
  // The phone keeps only the schedules of the person logged in, so the server's list is narrowed
  // down first.
  const mine = state['schedules'].filter(({ EmployeeID }: any) => EmployeeID === state['users'].sam.profile.Id);
  expect(tables['Schedules-TimeSheet']).toBe(mine.length);
  expect(tables['Projects']).toBeGreaterThan(0);

  const Email = 'new@mail.example';
  // Changes are keyed by record Id and replace only the named fields. Every customer gets the new
  // address, so a package skipped by the refresh would leave an old one behind.
  const customers = Object.fromEntries(state['customers'].map(({ Id }: any) => [Id, { Email }]));
  await tenant.reset({ settings, customers });
  await slowCustomers();
  const refreshed = refresh(page);
  await expect(page.getByText('Updating customers: package 2 of 3')).toBeVisible();
  await refreshed;
  const emails = (await phone.table('Customers')).map(({ record }) => record.email);
  expect(emails).toEqual(state['customers'].map(() => Email));
  const [catalogue] = await tenant.requests({ path: '/0/catalogs/' });
  // With this header the server can leave out what hasn't changed since the last download.
  expect(catalogue.headers).toHaveProperty('if-modified-since');
});

test('what the server could not send stays as it was, and comes with the next refresh', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  // Sorted, because the order of records in a table doesn't matter here.
  const names = async (table: string) => (await phone.table(table)).map(({ record }) => record.name).toSorted();
  await openAtWork();
  const zones = await names('Zones');
  const plants = await names('Plants-TimeSheet');

  await tenant.reset({ zones: { 1: { Name: 'Old town' } }, plants: { 61: { Name: 'Jetter' } } });
  await tenant.answer({ path: 'setup/zones', status: 500 });
  await tenant.answer({ path: 'plants', status: 500 });
  await refresh(page);
  // A refused list must neither empty its table nor change it, even though the server already has
  // new names.
  expect([await names('Zones'), await names('Plants-TimeSheet')]).toEqual([zones, plants]);

  // The failed refresh must not count as done, or these changes would be passed over now.
  await refresh(page);
  expect(await names('Zones')).toContain('Old town');
  expect(await names('Plants-TimeSheet')).toEqual(['Jetter', 'Mini excavator']);
});

test('a schedule that could not be loaded isn’t shown as a free day, and a tap loads it', async ({
  page,
  tenant,
  openApp,
}) => {
  const agenda = page.locator('page-agenda-ts');
  await openApp();
  // Both requests that can bring the schedule fail once, so the agenda has nothing to show.
  for (const path of ['/schedules', 'serviceAgenda']) await tenant.answer({ path, status: 500 });
  await startWork(page, tenant, 'Timesheet');
  const missing = agenda.getByText("The schedule couldn't be loaded.");
  await expect(missing).toBeVisible();
  await expect(agenda.getByText('Nothing on today?')).toHaveCount(0);

  // The failures are used up by now, so this tap gets a proper answer.
  await missing.click();
  await expect(agenda.getByText('Job #1004')).toBeVisible();
  await expect(missing).toHaveCount(0);
});

test('a schedule that is missing from the first download is loaded without a tap', async ({
  page,
  tenant,
  openApp,
}) => {
  await openApp();
  // Only this path fails, but twice. Nothing is tapped after the login, so the app has to recover
  // by itself.
  await tenant.answer({ path: '/schedules', status: 500, times: 2 });
  await startWork(page, tenant, 'Timesheet');
  await expect(page.locator('page-agenda-ts').getByText('Job #1004')).toBeVisible();
});
