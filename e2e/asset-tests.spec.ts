/*
 * Drives the asset test form on a job with a chosen number of extinguishers, and compares what the
 * screen shows with what reaches the server. Each test prepares its company before the app opens,
 * then goes through openFirstTest to the first extinguisher. From there the tests differ in what
 * disturbs the work: no signal, an older API, a scan, slow answers or a restart. Results travel
 * through a queue, so the server's side is polled rather than read once.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { FIRST, PRESSURE, fireSite } from './support/fire-site.ts';
import { HARBOUR_CAFE } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';

const title = (page: Page) => page.locator('asset-test h2').first();
const pressure = (page: Page) => page.getByLabel('Pressure');
const toast = (page: Page, text: string) => expect(page.locator('ion-toast', { hasText: text })).toBeVisible();

/**
 * Starts the work before it goes to the assets, and waits until the job can be finished, which
 * shows that the start has gone through. It leaves the form of the first row open.
 */
async function openFirstTest(page: Page): Promise<void> {
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START WORK').click();
  await expect(button(page, 'Review and finish')).toBeEnabled();
  await button(page, 'Assets').click();
  await page.locator('asset-rows article').first().getByRole('button', { name: 'Test' }).click();
}

test('ten of forty extinguishers are tested in a row without a signal, and all results arrive', async ({
  openAtWork,
  page,
  phone,
  tenant,
}) => {
  await openAtWork('Service', fireSite(40, 40));
  await openFirstTest(page);
  await expect(title(page)).toHaveText('1. Fire extinguisher');
  await phone.set({ online: false });
  // The readings run from 10.5 in the first round to 100.5 in the tenth, so a lost or swapped
  // result shows in the final comparison. The wait for the next title ends each round, or the next
  // reading could be typed into the old form.
  for (let at = 1; at <= 10; at++) {
    await expect(pressure(page)).toHaveValue('');
    await button(page, 'PASSED').click();
    await pressure(page).fill(`${at}0.5`);
    await button(page, 'NEXT ASSET').click();
    await expect(title(page)).toHaveText(`${at + 1}. Fire extinguisher`);
  }
  await button(page, 'DONE').click();
  // The numbers are total, untested, passed and failed. The eleventh extinguisher was opened but
  // got no result, so 30 of the 40 remain untested.
  await expect(page.locator('asset-results strong')).toHaveText(['40', '30', '10', '0']);

  await phone.set({ online: true });
  const received = async () => {
    const { departmentAssets } = await tenant.state();
    // A TestResult of 1 is a pass. The filter keeps the order of the server's assets, so the
    // comparison doesn't depend on which message arrived first.
    const passed = departmentAssets.filter(({ TestResult }: any) => TestResult === 1);
    return passed.map(({ TestReadings }: any) => TestReadings[0].value);
  };
  // The queue sends only four messages at a time, so this takes longer.
  await expect.poll(received, { timeout: 30_000 }).toEqual(Array.from({ length: 10 }, (_, at) => `${at + 1}0.5`));
});

test('before API 19.0, a test is refused until its mandatory reading is entered, and then the next asset follows', async ({
  openAtWork,
  page,
  tenant,
}) => {
  await openAtWork('Service', { ...fireSite(2, 2), settings: { mobileAPIVersion: '18.0' } });
  await openFirstTest(page);
  await button(page, 'PASSED').click();
  await button(page, 'NEXT ASSET').click();
  await toast(page, 'Please make sure you entered all test readings correctly.');
  await expect(page.locator('test-readings')).toContainText('This is a mandatory field.');

  // The decimal comma is typed on purpose: 12,5 has to reach the server as 12.5.
  await pressure(page).fill('12,5');
  await button(page, 'NEXT ASSET').click();
  await toast(page, 'Asset test result updated.');
  await expect(title(page)).toHaveText('2. Fire extinguisher');
  await expect(pressure(page)).toHaveValue('');
  const received = async () => (await tenant.requests({ path: 'updateAssets' })).map(({ body }) => body);
  const TestResults = { Result: 1, TestReadings: [{ ID: PRESSURE, Result: '12.5' }] };
  // The list has to hold exactly one message, so the refused attempt above must not have sent
  // anything.
  await expect.poll(received).toMatchObject([{ JobCardDepID: 501, Assets: [{ AssetID: FIRST, TestResults }] }]);
});

test('the label of the extinguisher that has just failed shows its failure', async ({
  openAtWork,
  page,
  phone,
  tenant,
}) => {
  const company = fireSite(2, 2);
  // Object.assign writes by index, so these two become the first service levels of the asset type,
  // and a third would stay. It has to happen before the app loads the company.
  Object.assign(company.assetTypes[0].ServiceLevels, [
    { serviceLevelID: 2, serviceLevelName: 'Yearly', failurePoints: [] },
    { serviceLevelID: 3, serviceLevelName: 'Monthly', failurePoints: [] },
  ]);
  await openAtWork('Service', company);
  await openFirstTest(page);
  await button(page, 'FAILED').click();
  await pressure(page).fill('3');
  await page.getByLabel('Result notes').fill('Pin missing');
  // The scan itself saves the result, as the toast comes before NEXT ASSET is pressed. The form
  // must then show the failure and its notes again, not an empty test.
  await phone.set({ barcode: 'FX-10000' });
  await button(page, 'Scan barcode').last().click();
  await toast(page, 'Asset test result updated.');
  await expect(button(page, 'FAILED')).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByLabel('Result notes')).toHaveValue('Pin missing');

  // The next asset opens with its list of service levels closed.
  await button(page, 'CHANGE').click();
  await expect(page.locator('asset-test')).toContainText('Monthly');
  await button(page, 'NEXT ASSET').click();
  await expect(title(page)).toHaveText('2. Fire extinguisher');
  await button(page, 'DONE').click();
  // Of two extinguishers, one is untested, none passed and one failed.
  await expect(page.locator('asset-results strong')).toHaveText(['2', '1', '0', '1']);
  const first = async () => (await tenant.state()).departmentAssets[0];
  await expect.poll(first).toMatchObject({ TestResult: 0, Notes: 'Pin missing' });
});

test('past results and details open while the server doesn’t answer, and can be left', async ({
  openAtWork,
  page,
  tenant,
}) => {
  const company = fireSite(2, 2);
  // Inside this test the name hides the imported test function. The null notes lead to the text
  // "No notes added." below.
  const test = { AssetID: FIRST, Notes: null, TestResult: 'Pass', TestReadings: null, FailurePoints: null };
  await openAtWork('Service', { ...company, assetTests: [test] });
  await openFirstTest(page);
  await button(page, 'PAST RESULTS').click();
  await expect(page.locator('asset-history')).toContainText('No notes added.');
  await page.locator('asset-history').getByRole('button', { name: 'Back' }).click();

  // Both answers are held back for a minute, so the history can show just its placeholders, and
  // the details have to appear without the server. Back must work in both while the requests are
  // still open.
  await tenant.answer({ path: 'assetHistory', delay: 60_000 });
  await tenant.answer({ path: `assets/${FIRST}`, delay: 60_000 });
  await button(page, 'PAST RESULTS').click();
  await expect(page.locator('asset-history placeholder-rows')).toBeVisible();
  await page.locator('asset-history').getByRole('button', { name: 'Back' }).click();
  await title(page).click();
  await expect(page.locator('page-asset-details-v2')).toContainText('Fire extinguisher');
  await page.locator('page-asset-details-v2').getByRole('button', { name: 'Back' }).click();
  await expect(title(page)).toHaveText('1. Fire extinguisher');
  // A count of zero means that the details page is gone, not merely covered by the form.
  await expect(page.locator('page-asset-details-v2')).toHaveCount(0);
});

test('an unfinished asset test is still there after the app has ended', async ({
  openApp,
  openAtWork,
  page,
  tenant,
}) => {
  await openAtWork('Service', fireSite(3, 3));
  await openFirstTest(page);
  await button(page, 'FAILED').click();
  await pressure(page).fill('3');
  await page.getByLabel('Result notes').fill('Pin missing');

  // Opens the app anew without pressing DONE, so what the form shows afterwards was kept outside
  // the running page. The work has been started already, so START WORK is not pressed again.
  const testAgain = async () => {
    await openApp();
    await openCard(page, HARBOUR_CAFE);
    await button(page, 'Assets').click();
    await page.locator('asset-rows article').first().getByRole('button', { name: 'Test' }).click();
  };
  await testAgain();
  await expect(button(page, 'FAILED')).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByLabel('Result notes')).toHaveValue('Pin missing');
  await button(page, 'DONE').click();
  const first = async () => (await tenant.state()).departmentAssets[0];
  await expect.poll(first).toMatchObject({ TestResult: 0, Notes: 'Pin missing' });

  // The technician has tested the wrong extinguisher, and takes the result back.
  await page.locator('asset-rows article').first().getByRole('button', { name: 'Failed' }).click();
  await button(page, 'PASSED').click();
  await testAgain();
  await button(page, 'UNTESTED').click();
  await button(page, 'DONE').click();
  await page.locator('ion-alert').getByRole('button', { name: 'Discard' }).click();
  // The server's values are 1 for passed, 0 for failed and -1 for untested, so the earlier failure
  // has to be taken back there too.
  await expect.poll(first).toMatchObject({ TestResult: -1 });
});
