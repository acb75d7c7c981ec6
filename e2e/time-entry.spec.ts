import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';

test.use({ hasTouch: true });

const picker = (page: Page) => page.locator('app-time-picker');

/** Turns a wheel with a finger, which leaves it while it still moves. */
async function turn(page: Page, index: number, by: number): Promise<void> {
  const wheel = picker(page).locator('ion-picker-column').nth(index);
  await expect(wheel).toBeVisible();
  const { x, y, width, height } = (await wheel.boundingBox())!;
  const browser = await page.context().newCDPSession(page);
  for (let step = 0; step <= 5; step++) {
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 - (by * step) / 5 }];
    await browser.send('Input.dispatchTouchEvent', { type: step ? 'touchMove' : 'touchStart', touchPoints });
  }
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

test('takes a time from a thumb that is already on "Done", and asks for the end at once', async ({
  page,
  openAtWork,
}) => {
  await page.clock.setFixedTime(new Date('2030-03-05T10:03:20'));
  await openAtWork();
  await showPage(page, '/gallery');
  const entry = page.locator('timeselection');
  const times = entry.locator('time');
  await entry.getByRole('button', { name: 'ENTER TIMES' }).tap();
  await entry.getByRole('button', { name: 'Start -' }).tap();
  await expect(picker(page).locator('ion-title')).toHaveText('Start');
  await turn(page, 0, 100);
  await button(page, 'Done').tap();
  await expect(times.first()).toHaveText(/^(11|12|01):00/);

  await expect(picker(page).locator('ion-title')).toHaveText('End');
  // A click, because a finger at the same place counts again only after a moment.
  await button(page, 'Done').click();
  await expect(times.last()).toHaveText(/^(11|12|01):15/);
  await expect(entry).toContainText('Total time: 0:15:00');
});
