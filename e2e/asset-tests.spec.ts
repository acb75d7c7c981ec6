import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { harbourCafeWithExtinguishers, PRESSURE } from './support/extinguishers.ts';
import { HARBOUR_CAFE } from './support/harbour-cafe.ts';
import { openProjectPage } from './support/project-pages.ts';

const title = (page: Page) => page.locator('asset-test h2').first();
const pressure = (page: Page) => page.getByLabel('Pressure');
const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const toast = (page: Page, text: string) => expect(page.locator('ion-toast', { hasText: text })).toBeVisible();

test('forty extinguishers: ten tests in a row, offline, each with its own reading', async ({
  openAtWork,
  page,
  phone,
  tenant,
}) => {
  await openAtWork('Service', harbourCafeWithExtinguishers(40));
  const places = (await phone.table('CostCenterAssets')).map(({ id, record }) => ({ ...record, id }));
  const asset = places.find(({ walkOrder }) => walkOrder === 1);
  await phone.set({ online: false });
  await openProjectPage(page, '/asset-test-v2', HARBOUR_CAFE, { asset, companyID: 0 });

  for (let at = 1; at <= 10; at++) {
    await expect(title(page)).toHaveText(`${at}. Fire extinguisher`);
    await expect(pressure(page)).toHaveValue('');
    await tap(page, 'PASSED');
    await pressure(page).fill(`${at}0.5`);
    await tap(page, 'NEXT ASSET');
    await expect(title(page)).toHaveText(`${at + 1}. Fire extinguisher`);
  }

  await phone.set({ online: true });
  await expect
    .poll(async () => {
      const { departmentAssets } = await tenant.state();
      const tested = departmentAssets.filter(({ TestResult }: any) => TestResult === 1);
      return tested.map(({ TestReadings }: any) => TestReadings[0].value);
    })
    .toEqual(Array.from({ length: 10 }, (_, at) => `${at + 1}0.5`));
});

test('before API 19.0: two assets are tested, the first without its reading at first', async ({
  openAtWork,
  page,
  tenant,
}) => {
  const company = harbourCafeWithExtinguishers(2);
  await openAtWork('Service', { ...company, settings: { mobileAPIVersion: '18.0' } });
  const [{ Name, CustomFields, TestReadings, ServiceLevels }] = company.assetTypes;
  const assets = company.assets.map(({ Id, WalkOrder, ServiceLevelID }) => ({
    ...{ tarVEXId: Id, costcenterId: 501, walkOrder: WalkOrder, serviceLevelID: ServiceLevelID, testResult: null },
    ...{ assetTypeName: Name, testReading: [], failurePoints: [], notes: '' },
    assetType: { tarVEXId: 61, customFields: CustomFields, testReadings: TestReadings, serviceLevels: ServiceLevels },
  }));
  await openProjectPage(page, '/asset-test', HARBOUR_CAFE, { assets, asset: assets[0], allAssets: assets });

  await tap(page, 'PASSED');
  await tap(page, 'NEXT ASSET');
  await toast(page, 'Please make sure you entered all test readings correctly.');
  await expect(page.locator('test-readings')).toContainText('This is a mandatory field.');

  await pressure(page).fill('12.5');
  await tap(page, 'NEXT ASSET');
  await toast(page, 'Asset test result updated.');
  await expect(title(page)).toHaveText('2. Fire extinguisher');
  await expect(pressure(page)).toHaveValue('');
  await expect.poll(() => tenant.requests({ method: 'POST', path: 'updateAssets' })).toHaveLength(1);
  const [{ body }] = await tenant.requests({ method: 'POST', path: 'updateAssets' });
  expect(body).toMatchObject({
    JobCardDepID: 501,
    Assets: [{ AssetID: 71, TestResults: { Result: 1, TestReadings: [{ ID: PRESSURE, Result: '12.5' }] } }],
  });
});
