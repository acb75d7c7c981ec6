import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';

test('what is written on a job in a cellar waits among the drafts, also after a restart', async ({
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
  await page.getByRole('textbox', { name: 'Notes' }).click();
  await page.keyboard.type('Key at the neighbour');
  await button(page, 'Back').click();
  await expect(page.getByText('Draft', { exact: true }).first()).toBeVisible();

  await openApp();
  await page.locator('ion-tab-button').filter({ hasText: 'Drafts' }).click();
  await expect(page.locator('page-drafts').getByText('Job #1004')).toBeVisible();
  // It stands on today's agenda.
  await expect(button(page, 'Delete, Ellen Walsh')).toBeHidden();
  await page.locator('page-drafts').getByText('Ellen Walsh').click();
  await expect(page.getByText('Key at the neighbour')).toBeVisible();
  expect((await phone.table('APIMessages')).map(({ record }) => record.url)).toEqual([
    expect.stringContaining('jobs/1004'),
  ]);
});
