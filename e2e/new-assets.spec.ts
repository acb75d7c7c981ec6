import { expect, test } from './support/app.ts';
import { VALVES, showAssetsOf } from './support/asset-pages.ts';
import { button, field } from './support/login.ts';
import { openProjectPage } from './support/project-pages.ts';
import { publish, sentMessages } from './support/queue.ts';

test('an asset made in the cellar is tested there, before the server knows it', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service');
  await phone.set({ online: false });
  const assetTypes = (await phone.table('Asset-Types')).map(({ record }) => record);
  await openProjectPage(page, '/asset-new-v2', VALVES.job, { ...VALVES, assetTypes, walkOrderOfLastAsset: 21 });
  await showAssetsOf(page, VALVES);
  await page.locator('page-asset-new-v2 ion-select').click();
  await page.getByRole('radio', { name: 'Hot water unit' }).click();
  await field(page, 'Room *').fill('Cellar');
  await page.getByRole('radio', { name: 'Yearly' }).click();
  await button(page, 'Test').click();
  await expect(page).toHaveURL(/asset-test-v2/);
  const [place] = (await phone.table('CostCenterAssets')).filter(({ walkOrder }) => walkOrder === 21);
  expect(place).toMatchObject({ tarVEXId: 0, testResult: -1, draft: 1 });
  await publish(page, {
    type: 'assets-test',
    record: {
      companyId: 0,
      projectId: VALVES.job,
      isQuote: false,
      assetCostCenterId: VALVES.costcenterID,
      assets: [{ ...place.record, testResult: 1 }],
    },
  });

  await phone.set({ online: true });
  await expect
    .poll(async () => (await sentMessages(tenant)).map(({ method, path }) => [method, path.split('/').at(-2)]))
    .toEqual([
      ['POST', 'assets'],
      ['PATCH', 'multiple'],
    ]);
  const { assets, departmentAssets } = await tenant.state();
  expect(assets.at(-1)).toMatchObject({ LocationID: VALVES.siteID, WalkOrder: 21, ServiceLevelID: 2 });
  expect(departmentAssets.at(-1)).toMatchObject({ AssetID: assets.at(-1).Id, ServiceLevelID: 2, TestResult: 1 });
  const stored = async () => (await phone.table('CostCenterAssets')).find(({ id }) => id === place.id);
  await expect.poll(stored).toMatchObject({ tarVEXId: departmentAssets.at(-1).DepartmentAssetId, draft: 0 });
});

test('an asset whose answer got lost is tried again in the cellar, and made once', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', { settings: { mobileAPIVersion: '18.0' } });
  const before = (await tenant.state())['assets'].length;
  const assetTypes = (await phone.table('Asset-Types')).map(({ record }) => record);
  await openProjectPage(page, '/asset-new', VALVES.job, {
    assetTypes,
    costCenterID: VALVES.costcenterID,
    costCenterAssets: [],
    assets: [],
    walkOrderOfLastAsset: 11,
  });
  await page.locator('page-asset-new ion-select').click();
  await page.getByRole('radio', { name: 'Hot water unit' }).click();
  await field(page, 'Litres').fill('2,5');
  await button(page, '< DONE').click();
  await expect(page.getByText('This is a mandatory field.')).toBeVisible();
  await field(page, 'Room *').fill('Attic');

  await tenant.answer({ path: 'updateAssets', drop: 'after' });
  await button(page, '+ COPY').click();
  await expect(page.getByText('Would you like to try again?')).toBeVisible();
  await phone.set({ online: false });
  await button(page, 'Try Again ?').click();
  await expect(page.getByText('New asset added')).toBeVisible();
  await expect(field(page, 'Walk order')).toHaveValue('12');
  await phone.set({ online: true });
  await expect.poll(async () => (await tenant.requests({ path: 'updateAssets' })).length).toBe(2);

  await button(page, '< DONE').click();
  await expect(page).not.toHaveURL(/asset-new/);
  const made = (await tenant.state())['assets'].slice(before);
  expect(made.map(({ WalkOrder, Fields }: any) => [WalkOrder, ...Fields.map(({ value }: any) => value)])).toEqual([
    [11, 'Attic', '2.5', ''],
    [12, 'Attic', '2.5', ''],
  ]);
  await expect
    .poll(async () => (await phone.table('Assets')).map(({ tarVEXId }) => tarVEXId).slice(before))
    .toEqual(made.map(({ Id }: any) => Id));
});
