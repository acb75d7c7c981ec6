import { expect, test } from './support/app.ts';
import { VALVES } from './support/asset-pages.ts';
import { button, field } from './support/login.ts';
import { openProjectPage } from './support/project-pages.ts';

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
