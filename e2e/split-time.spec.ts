import { expect, test } from './support/app.ts';
import { button, startWork } from './support/login.ts';
import { showPage } from './support/menu.ts';
import { drag } from './support/split-bar.ts';

test.use({ hasTouch: true });

test('a block is split over three cost centres with a finger', async ({ page, tenant, openApp }) => {
  await openApp();
  await startWork(page, tenant);
  await showPage(page, '/gallery');
  await page.getByText('Split time', { exact: true }).click();
  const split = page.locator('page-split-time-modal');
  await split.getByText('+ Add cost centre').click();
  for (const name of ['Drainage', 'Hot water'])
    await page.locator('page-cc-selection ion-checkbox', { hasText: name }).first().click();
  await button(page, 'SELECT').click();

  const shares = split.locator('time-splitcostcentres .percentage');
  await expect(split.getByRole('heading', { level: 4 })).toContainText(['1. Plumbing', '2. Drainage', '3. Hot water']);
  await expect(shares).toHaveText(['37.5%', '37.5%', '25.0%']);
  await drag(page, '2.', -0.25);
  await expect(shares).toHaveText(['37.5%', '12.5%', '50.0%']);
  // The second has only one step left and pushes the first; when the finger is back at the edge, it grows.
  await drag(page, '2.', -0.5, 0.375);
  await expect(shares).toHaveText(['12.5%', '25.0%', '62.5%']);
  await drag(page, '3.', -0.25);
  await expect(shares).toHaveText(['12.5%', '25.0%', '62.5%']);

  await button(page, 'Split time').last().click();
  await expect(split).toHaveCount(0);
  const told = page.locator('#time-dialogs ion-label').last();
  await expect
    .poll(async () => JSON.parse((await told.textContent())!))
    .toMatchObject([
      { costCenterId: 1010, hours: 0.25 },
      { costCenterId: 1030, hours: 0.5 },
      { costCenterId: 1020, hours: 1.25 },
    ]);
});
