/*
 * Follows a plumber from a job's card to its contacts, first calling one of them and then loading
 * the full list from the office. The first test compares what the phone was asked to open with
 * what the server noted about the call. The second goes through a filled list, an empty one, a
 * server error and a lost connection, all from the same open panel.
 */
import type { Locator, Page } from '@playwright/test';
import { DOUBLE_TAP } from '../src/app/base/basics/double-tap.ts';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';

const panelOf = (page: Page) => page.locator('app-contact-info');
const tap = (place: Locator, name: string) => place.getByRole('button', { name, exact: true }).click();

/** The card of a job, on the page that shows all widgets. */
async function openCard(page: Page): Promise<Locator> {
  await showPage(page, '/gallery');
  return page.locator('customer-overview').filter({ hasText: 'Moreton Strata Services' });
}

test('the plumber calls a contact of the job, and the call is noted in the job’s log', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork();
  const card = await openCard(page);
  // The card itself offers no mobile call for this job, so the call has to start from the panel.
  await expect(card.getByRole('button', { name: 'Mobile' })).toBeDisabled();
  await tap(card, 'Email');
  await tap(card, 'More contacts');

  const panel = panelOf(page);
  await expect(panel.locator('p')).toHaveText(['Site contact', 'Customer contact', 'Project manager']);
  // The back button must leave the panel open, because the next tap is made inside it.
  await phone.happens('App', 'backButton');
  await tap(panel.locator('ion-item').filter({ hasText: 'Site contact' }), 'Mobile');
  await button(page, 'Call').click();

  // Lists the addresses handed to the phone, in order. It is polled because the app opens them
  // some time after the tap. The number is dialled without spaces, but the log shows it with them.
  const opened = async () => (await phone.calls('AppLauncher', 'openUrl')).map(({ options }) => options);
  await expect.poll(opened).toEqual([{ url: 'mailto:moreton@mail.example' }, { url: 'tel:0491570313' }]);
  await expect
    .poll(async () => (await tenant.state())['projectLogs'])
    .toMatchObject([{ projectID: 1005, isQuote: false, message: 'Sam Taylor called Front desk - 0491 570 313' }]);

  // A click in the corner, outside the panel, closes it.
  await page.mouse.click(5, 5);
  await expect(panel).toHaveCount(0);
});

test("all contacts come from the office, and the plumber reads why if they can't be loaded", async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork();
  await tap(await openCard(page), 'More contacts');
  const panel = panelOf(page);
  const lists = page.locator('app-all-contacts ion-list');

  await tap(panel, 'All contacts');
  await expect(lists).toHaveText([/Customer contacts.*Front desk.*Work.*Email/, /Site contacts.*Front desk/]);
  await button(page, 'Done').click();
  // The old lists must be gone before the next answer is checked, or the check could look at them
  // instead.
  await expect(lists).toHaveCount(0);

  await tenant.answer({ path: 'projectContacts', body: { Contacts: { CustomerContacts: [], SiteContacts: [] } } });
  await tap(panel, 'All contacts');
  await expect(lists).toHaveText([/No customer contacts found\./, /No site contacts found\./]);
  await button(page, 'Done').click();
  await expect(lists).toHaveCount(0);

  await tenant.answer({ path: 'projectContacts', status: 500 });
  await tap(panel, 'All contacts');
  await expect(page.getByText('Server error when trying to process your request.')).toBeVisible();

  await phone.set({ online: false });
  // The app ignores another tap so soon.
  await page.waitForTimeout(DOUBLE_TAP);
  await tap(panel, 'All contacts');
  await expect(page.getByText('To complete this action you must be online')).toBeVisible();
  await expect(lists).toHaveCount(0);
  // The full, the empty and the failed answer make three requests. The tap without a connection
  // must not add a fourth.
  expect(await tenant.requests({ path: 'projectContacts' })).toHaveLength(3);
});
