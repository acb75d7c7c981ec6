import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { fireSite } from './support/fire-site.ts';
import { HARBOUR_CAFE } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';

const COLLEAGUE = 99;
const counts = (page: Page) => page.locator('asset-results strong').filter({ visible: true });
const row = (page: Page, text: string) => page.locator('asset-rows article').filter({ hasText: text, visible: true });

/** Five extinguishers whose pressure is known. `third` is what a colleague has changed on the third. */
function company(version: string, third: object = {}) {
  const site = fireSite(5, 5);
  for (const { TestReadings } of site.departmentAssets) TestReadings[0].value = '12.5';
  site.departmentAssets[0].Notes = 'Room locked, not seen.';
  Object.assign(site.departmentAssets[2], third);
  return { ...site, settings: { mobileAPIVersion: version } };
}

async function openAssets(page: Page): Promise<void> {
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START WORK').click();
  await expect(button(page, 'Review and finish')).toBeEnabled();
  await button(page, 'Assets').click();
}

const FAILED = { TestResult: 0, Notes: 'Hose cracked', TestedEmployeeID: COLLEAGUE };

for (const version of ['20.2', '18.0']) {
  test(`what a colleague fails meanwhile stays failed when all untested pass, with API ${version}`, async ({
    page,
    phone,
    tenant,
    openAtWork,
  }) => {
    await openAtWork('Service', company(version));
    await openAssets(page);
    await expect(counts(page)).toHaveText(['5', '5', '0', '0']);

    await phone.set({ online: false });
    await button(page, 'PASS ALL UNTESTED').click();
    await expect(page.locator('ion-alert')).toContainText('Untested assets with a note: 1');
    await page.locator('ion-alert').getByRole('button', { name: 'PASS ALL UNTESTED' }).click();
    await expect(counts(page)).toHaveText(['5', '0', '5', '0']);
    // Meanwhile the office has taken the last one off the job.
    const changed = company(version, FAILED);
    changed.departmentAssets.pop();
    await tenant.reset(changed);
    await phone.set({ online: true });

    await expect(counts(page)).toHaveText(['4', '0', '3', '1'], { timeout: 20_000 });
    const results = async () => {
      const { departmentAssets } = await tenant.state();
      return departmentAssets.map(({ TestResult, Notes }: any) => TestResult + Notes);
    };
    await expect.poll(results).toEqual(['1Room locked, not seen.', '1', '0Hose cracked', '1']);
    await row(page, 'FX-10002').getByRole('button', { name: 'Failed' }).click();
    await expect(page.getByLabel('Result notes')).toHaveValue('Hose cracked');
  });

  test(`a pass for an asset that a colleague has failed is sent only if the technician insists, with API ${version}`, async ({
    page,
    phone,
    tenant,
    openAtWork,
  }) => {
    await openAtWork('Service', company(version));
    await openAssets(page);
    await row(page, 'FX-10002').getByRole('button', { name: 'Test' }).click();
    await button(page, 'PASSED').click();
    await phone.set({ online: false });
    await button(page, 'DONE').click();
    await expect(counts(page)).toHaveText(['5', '4', '1', '0']);
    await tenant.reset(company(version, FAILED));
    await phone.set({ online: true });

    await page.locator('assets-list').getByRole('button', { name: 'Back' }).click();
    await button(page, 'Data errors').first().click({ timeout: 20_000 });
    await expect(page.locator('page-sync-error')).toContainText('Hose cracked');
    const result = async () => (await tenant.state()).departmentAssets[2].TestResult;
    expect(await result()).toBe(0);
    await button(page, 'Retry').click();
    await expect.poll(result).toBe(1);
  });
}

test('a note on an asset that a colleague tests meanwhile is kept until the technician discards it', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', company('20.2'));
  await openAssets(page);
  await row(page, 'FX-10002').getByRole('button', { name: 'Test' }).click();
  await page.getByLabel('Result notes').fill('Behind the fridge');
  await phone.set({ online: false });
  await button(page, 'DONE').click();
  await page.locator('ion-alert').getByRole('button', { name: 'Discard' }).click();
  await tenant.reset(company('20.2', FAILED));
  await phone.set({ online: true });
  await expect(counts(page)).toHaveText(['5', '4', '0', '1'], { timeout: 20_000 });

  await page.locator('assets-list').getByRole('button', { name: 'Back' }).click();
  await button(page, 'Data errors').first().click();
  await expect(page.locator('page-sync-error')).toContainText('without your note: Behind the fridge');
  await button(page, 'Discard upload').click();
  await page.locator('ion-alert').getByRole('button', { name: 'Discard' }).click();
  await expect(page.locator('page-sync-error')).toContainText("You don't have any data errors.");
  expect((await tenant.state()).departmentAssets[2]).toMatchObject(FAILED);
});
