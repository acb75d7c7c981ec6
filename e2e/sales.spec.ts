import { inDays } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { billJob } from './support/cards.ts';
import { button } from './support/login.ts';
import { DAY, acme } from './support/sales.ts';

test('what is written on a job in a cellar waits among the drafts, and its bill in Service asks about it', async ({
  page,
  openApp,
  openAtWork,
  phone,
}) => {
  await openAtWork('Quote and Sales');
  await phone.set({ online: false });
  await page.getByText('Hot water system leaking').first().click();
  await expect(page.getByRole('heading', { name: 'Job #1004' })).toBeVisible();
  await expect(page.getByText('$259.60')).toHaveCount(2);
  const description = page.getByRole('textbox', { name: 'Description' });
  await description.click();
  await page.getByText('Hot water', { exact: true }).click();
  await expect(page.locator('page-new-estimate')).toBeVisible();
  await phone.happens('App', 'backButton');
  await expect(page.locator('page-new-estimate')).toHaveCount(0);
  await description.click();
  await page.keyboard.type('New taps, too. ');
  await button(page, 'Back').click();
  await expect(page.getByText('Draft', { exact: true }).first()).toBeVisible();

  await openApp();
  await page.locator('ion-tab-button').filter({ hasText: 'Drafts' }).click();
  await expect(page.locator('page-drafts').getByText('Job #1004')).toBeVisible();
  // The job is on today's agenda, so it can't be deleted from the drafts.
  await expect(button(page, 'Delete, Ellen Walsh')).toBeHidden();
  await page.locator('page-drafts').getByText('Ellen Walsh').click();
  await expect(page.getByText('New taps, too.')).toBeVisible();
  // The description is still one line, although the technician came back to it from the option.
  const line = /^<div style="font-size: 10pt;">[^<]*New taps, too\.[^<]*<\/div>$/;
  expect((await phone.table('APIMessages')).map(({ record: { url, body } }) => [url, body])).toEqual([
    [expect.stringContaining('jobs/1004'), expect.objectContaining({ Description: expect.stringMatching(line) })],
  ]);

  await phone.set({ online: true });
  await button(page, 'Back').click();
  await page.locator('ion-menu-button:visible').click();
  await page.locator('ion-menu').getByText('Service', { exact: true }).click();
  await billJob(page, 1004);
  await expect(page.getByText('Your changes to #1004 in Quote and Sales have not been sent')).toBeVisible();
  await button(page, 'Drafts').click();
  await expect(page.locator('page-drafts').getByText('Job #1004')).toBeVisible();
});

test('the phone lies overnight, and in the morning shows the quotes of the new day', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await page.clock.setFixedTime(`${DAY}T17:00`);
  await openAtWork('Quote and Sales', acme());
  const agenda = page.locator('page-agenda');
  await expect(agenda).toContainText('New taps');
  const [quote] = acme().quotes;
  const next = { ...quote, Id: 9003, RequestNo: 'New basin', DueDate: inDays(1) };
  await tenant.reset({ ...acme(), quotes: [quote, next] });
  await page.clock.setFixedTime(`${inDays(1)}T06:50`);
  await phone.happens('App', 'resume');
  await expect(agenda).toContainText('New basin');
  await expect(agenda).not.toContainText('New taps');
});
