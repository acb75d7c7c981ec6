import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { openProjectPage } from './support/project-pages.ts';
import { sentMessages } from './support/queue.ts';

/** The café with a second cost centre, for its drain. */
function twoCostCentres() {
  const company = harbourCafe();
  const [section] = Object.values(company.jobs[0].Sections);
  const drain = { DepartmentID: 102, DepartmentName: 'Drain', MobileStatusLogs: [], PurchaseOrders: [] };
  Object.assign(section.Departments, { 502: drain });
  return company;
}

const overview = (page: Page) => page.locator('page-service-job-overview').filter({ visible: true });
const card = (page: Page) => page.locator('page-service-job-cards').filter({ visible: true });
const row = (page: Page, text: string) => overview(page).locator('ion-item[button]').filter({ hasText: text });

async function write(page: Page, text: string): Promise<void> {
  await page.locator('page-worknotes [contenteditable=true]').fill(text);
  await page.locator('page-worknotes').getByRole('button', { name: 'Save', exact: true }).click();
}

test('the plumber mends the notes of a job without a signal, and sees his work in it', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', twoCostCentres());
  await openProjectPage(page, '/service-job-overview', HARBOUR_CAFE, { currentDate: DAY });
  await expect(overview(page)).toContainText('Job #1001');
  await expect(overview(page)).toContainText('No assets in the job');

  await phone.set({ online: false });
  await row(page, 'No notes added.').first().click();
  await write(page, 'Key at the bar');
  await expect(row(page, 'Key at the bar')).toBeVisible();
  await row(page, 'Site notes').click();
  await write(page, 'Mind the dog');
  await expect(row(page, 'Mind the dog')).toBeVisible();
  await phone.set({ online: true });
  const sent = async () => (await sentMessages(tenant)).map(({ method, path, body }) => [method, path, body]);
  await expect.poll(sent).toEqual([
    ['PATCH', expect.stringContaining('jobs/1001'), { Notes: expect.stringContaining('Key at the bar') }],
    ['PATCH', expect.stringContaining('sites/507'), { SiteNotes: expect.stringContaining('Mind the dog') }],
  ]);

  await row(page, 'Plumbing').click();
  await button(page, 'START WORK').click();
  await expect(card(page)).toContainText('Onsite');
  await phone.happens('App', 'backButton');
  await expect(row(page, 'Plumbing')).toContainText('Onsite');
  await expect(row(page, 'Drain')).toContainText('Not Started');
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/service-tabs/);
});

test('what was typed on one card is sent before the next opens', async ({ page, phone, tenant, openAtWork }) => {
  await openAtWork('Service', twoCostCentres());
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START WORK').click();
  await card(page).getByText('Technician notes').click();
  await write(page, 'Valve is behind the machine');
  await card(page).getByText('Job overview').click();

  await row(page, 'Plumbing').click();
  await expect(card(page)).toContainText('Valve is behind the machine');
  await card(page).getByText('Job overview').click();
  await row(page, 'Drain').click();
  await expect(card(page)).toContainText('Drain');
  const notes = async () => (await sentMessages(tenant)).flatMap(({ body }) => body.TechnicianNotes ?? []);
  await expect.poll(notes).toContainEqual(expect.stringContaining('Valve is behind the machine'));
  expect(await phone.table('Running-Project')).toEqual([]);

  // A second card of the same work would overwrite what the first one saves.
  await card(page).getByText('Job overview').click();
  await row(page, 'Plumbing').click();
  await expect(card(page)).toContainText('Valve is behind the machine');
  await expect(page.locator('page-service-job-cards')).toHaveCount(1);
});
