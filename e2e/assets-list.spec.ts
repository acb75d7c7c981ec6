/*
 * Follows a technician through the asset list of a job: paging and searching it, adding an
 * extinguisher of the site, testing offline and passing all at once. The tests build a site of a
 * given size, change it where needed before the app reads it, and enter through openList. What
 * they do on the page is then compared with the list's counts and, where something is sent, with
 * the server's requests.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { FIRST, fireSite } from './support/fire-site.ts';
import { HARBOUR_CAFE } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';

/**
 * Hidden rows are left out, so a list on a covered page can't be taken for the one in view.
 */
const row = (page: Page, text: string) => page.locator('asset-rows article').filter({ hasText: text, visible: true });
const counts = (page: Page) => page.locator('asset-results strong').filter({ visible: true });

async function openList(page: Page): Promise<void> {
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START WORK').click();
  await expect(button(page, 'Review and finish')).toBeEnabled();
  await button(page, 'Assets').click();
  await expect(row(page, 'Level 0, door 1 ').first()).toBeVisible();
}

test('a fire technician finds an extinguisher among two thousand', async ({ page, phone, tenant, openAtWork }) => {
  // The site has 2000 extinguishers, of which 60 belong to the job. With 50 to a page, the site
  // fills 40 pages, and FX-10059, the sixtieth of the job, is on the second page of its list.
  await openAtWork('Service', fireSite(2000, 60));
  await openList(page);
  await expect(counts(page)).toHaveText(['60', '60', '0', '0']);
  await button(page, 'Next page').click();
  await expect(row(page, 'FX-10059')).toBeVisible();

  await page.locator('ion-segment-button').filter({ hasText: 'Site' }).click();
  await expect(page.getByText('Page 1 of 40')).toBeVisible();
  await page.getByRole('searchbox').fill('level 49, door 4');
  await expect(page.getByText('2 Assets found.')).toBeVisible();
  // The search leaves two rows, so this one is picked by its label and not by its position.
  await row(page, 'FX-11963').getByRole('button', { name: 'Add' }).click();
  await expect(row(page, 'FX-11963').getByRole('button', { name: 'Test' })).toBeVisible();
  await expect.poll(() => tenant.requests({ method: 'POST', path: 'costCenters/501/assets' })).toHaveLength(1);

  await phone.set({ barcode: 'FX-11963' });
  await button(page, 'Scan barcode').click();
  await expect(page.getByRole('heading', { name: 'Asset test results' })).toBeVisible();
});

test('a new inspection can be tested in a basement', async ({ page, phone, tenant, openAtWork }) => {
  const site = fireSite(5, 3);
  // A record without a ProjectId is compared by its own Id, so the same filter serves jobs and
  // schedules.
  const isOther = ({ Id, ProjectId = Id }: any) => ProjectId !== HARBOUR_CAFE;
  await openAtWork('Service', {
    ...site,
    jobs: site.jobs.filter(isOther),
    schedules: site.schedules.filter(isOther),
    departmentAssets: [],
  });
  // The inspection reaches the server after the app has started without it. The reload fetches it,
  // and the three rows must be on the phone before the signal goes, or there would be nothing to
  // test.
  await tenant.reset(site);
  await page.reload();
  await expect.poll(() => phone.table('CostCenterAssets')).toHaveLength(3);
  await phone.set({ online: false });
  await openList(page);
  await row(page, 'FX-10002').getByRole('button', { name: 'Test' }).click();
  await expect(page.getByLabel('Pressure')).toBeEditable();
});

// The two API versions send differently shaped bodies to different paths. Each function reduces
// its body to pairs of asset and result, so that one expectation fits both.
for (const [version, path, sent] of [
  [
    '20.2',
    'costCenters/501/assets/multiple',
    (body: any) => body.map((test: any) => [test.DepartmentAssetId - 10_000, test.TestResult]),
  ],
  ['18.0', 'updateAssets', (body: any) => body.Assets.map((asset: any) => [asset.AssetID, asset.TestResults.Result])],
] as const)
  test(`all extinguishers pass at once, but for the one without its pressure, with API ${version}`, async ({
    page,
    tenant,
    openAtWork,
  }) => {
    const company = fireSite(5, 3);
    // The first two extinguishers have their pressure already, and the third is left without, so
    // it alone has to be held back.
    for (const { TestReadings } of company.departmentAssets.slice(0, 2)) TestReadings[0].value = '12.5';
    await openAtWork('Service', { ...company, settings: { mobileAPIVersion: version } });
    await openList(page);
    await button(page, 'PASS ALL UNTESTED').click();
    await page.locator('ion-alert').getByRole('button', { name: 'PASS ALL UNTESTED' }).click();
    await expect(page.getByRole('heading', { name: 'Required test readings' })).toBeVisible();
    const tests = async () => (await tenant.requests({ path })).map(({ body }) => sent(body));
    await expect.poll(tests).toEqual([
      [
        [FIRST, 1],
        [FIRST + 1, 1],
      ],
    ]);
    const required = page.locator('asset-pass-all-required article');
    await expect(required.locator('ion-badge')).toHaveText('1');

    await required.click();
    await page.getByLabel('Pressure').fill('11');
    await button(page, 'DONE').click();
    await expect(counts(page)).toHaveText(['3', '0', '3', '0']);
    // The first message was checked above, so the empty object just keeps its place. The second
    // has to carry the third extinguisher alone.
    await expect.poll(tests).toMatchObject([{}, [[FIRST + 2, 1]]]);
  });
