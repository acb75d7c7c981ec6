/*
 * Checks that a quick second tap does nothing when a new button has appeared under the finger.
 * Touches are sent through the browser's debugging protocol, because that allows each one its own
 * timestamp. Two places are tried: adding a site while creating a job, and starting a recording.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';

test.use({ hasTouch: true });

/**
 * Taps twice, half a second apart as the browser sees it. The second tap comes once the button has gone, however long a
 * busy machine takes for that.
 */
async function tapTwice(page: Page, target: Locator): Promise<void> {
  await target.scrollIntoViewIfNeeded();
  // The point is measured once, before the first tap. The second tap lands on the same spot,
  // whatever is there by then.
  const { x, y, width, height } = (await target.boundingBox())!;
  const browser = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
  const start = Date.now() / 1000;
  for (const timestamp of [start, start + 0.5]) {
    await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
    // The finger lifts 0.05 seconds later, and a touch end has to list no points.
    await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: timestamp + 0.05 });
    await expect(target).toHaveCount(0);
  }
}

test('the second tap on a button doesn’t hit the one that takes its place', async ({ page, tenant, openAtWork }) => {
  await openAtWork();
  await page.locator('ion-fab-button:visible').last().click();
  await page.getByText('+ NEW JOB').click();
  const job = page.locator('app-job-creation');
  await job.locator('ion-item').filter({ hasText: 'Customer' }).click();
  await page.locator('page-customers').getByText('Anna Lindqvist').click();
  await button(page, 'Add').click();
  await job.locator('ion-item').filter({ hasText: 'Site' }).getByRole('button', { name: 'Choose' }).click();
  await page.locator('page-sites ion-item').first().click();
  await tapTwice(page, page.locator('page-site').getByRole('button', { name: 'Add', exact: true }));

  await expect(job).toBeVisible();

  await showPage(page, '/gallery');
  const entry = page.locator('timeselection');
  await tapTwice(page, entry.getByRole('button', { name: 'START RECORDING' }));
  // The stop button takes the place of the start button. Had the second tap counted, the recording
  // would have ended at once.
  await expect(entry.getByRole('button', { name: 'Stop' })).toBeVisible();
  // The second tap on "Add" must not have created the job either.
  expect(await tenant.requests({ method: 'POST', path: 'jobs/' })).toEqual([]);
});
