import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';

test('the plumber finds a job to record time on, with a signal and without', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  const search = page.locator('page-project-search');
  const found = search.locator('ion-item');
  const findJob = async (text: string) => {
    await showPage(page, '/schedule-block');
    await page.locator('page-schedule-block').getByText('Job', { exact: true }).click();
    await expect(found.first()).toBeVisible();
    await search.locator('input').pressSequentially(text, { delay: 50 });
  };
  await openAtWork('Timesheet');

  await findJob('cistern');
  await expect(found).toHaveText([/Gumtree Early Learning \(#1007\).*Due on: .*Stage: Pending/]);
  const asked = (await tenant.requests({ path: 'searchJobs' })).map(({ query }) => query['search']);
  expect(asked).toEqual(['', 'cistern']);
  await found.click();
  await expect(page.getByText('(Job #1007)')).toBeVisible();

  await phone.set({ online: false });
  await findJob('Wynnum');
  await expect(found).toHaveText([/Peter Hughes \(#1010\)/]);
  await expect(page.getByText('To complete this action you must be online')).toHaveCount(0);
  await found.click();
  await expect(page.getByText('(Job #1010)')).toBeVisible();
});

test('in Service the filters of the job search stay, and a job opens at its cost centre or its overview', async ({
  page,
  openAtWork,
}) => {
  const search = page.locator('page-project-search');
  const open = () =>
    showPage(page, `/project-search/${Date.now()}`, { projectType: 'job', companyId: 0, currentModule: 'SE' });
  await openAtWork();
  await open();
  await search.getByText('Gutter downpipe blocked').waitFor();

  await button(page, 'Filters').click();
  await search.locator('ion-toggle', { hasText: 'Scheduled to you' }).click();
  await search.locator('ion-select').last().click();
  await page.getByRole('radio', { name: 'Job No (Low - High)' }).click();
  await button(page, 'Apply filters').click();
  await expect(search.getByText('Scheduled to you, order by Job No (Low - High).')).toBeVisible();
  await expect(search.locator('ion-item').first()).toContainText('#1001');
  await expect(search.getByText('Gutter downpipe blocked')).toHaveCount(0);

  await open();
  await search.last().getByText('Scheduled to you, order by Job No (Low - High).').waitFor();
  await search.last().getByText('Hot water system leaking').click();
  await expect(page).toHaveURL(/service-job-cards\/10041$/);
  await open();
  await search.last().getByText('Basement pump and backflow test').click();
  await expect(page).toHaveURL(/service-job-overview$/);
});

test('an iPhone that was short of memory loads the app again, which starts as usual', async ({
  page,
  openApp,
  openAtWork,
}) => {
  await openAtWork('Timesheet');
  await openApp('/project-search');
  await expect(page.locator('page-agenda-ts list-timeline').first()).toBeVisible();
});
