/*
 * Checks that a walk order edited without a signal stays on the phone while the server refuses it,
 * and loses its draft mark once the server accepts it. The phone's two tables show what is kept,
 * and the tenant's PATCH requests show what was sent. The order of steps counts: the edit is saved
 * offline, the refusals are prepared, and then the signal returns.
 */
import { expect, test } from './support/app.ts';
import { openAssetDetails } from './support/asset-pages.ts';
import { button, field } from './support/login.ts';
import { wakeQueue } from './support/queue.ts';
import { refresh } from './support/refresh.ts';

const VALVE = 901;

test('a valve keeps its new place on the walk until the server has taken it', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', { settings: { mobileAPIVersion: '19.0' } });
  const changes = () => tenant.requests({ method: 'PATCH', path: `assets/${VALVE}` });
  // A row without an assetID is matched by its tarVEXId, so one filter serves both tables.
  const stored = async () =>
    Promise.all(
      [phone.table('Assets'), phone.table('CostCenterAssets')].map(async table =>
        (await table)
          .filter(({ tarVEXId, assetID = tarVEXId }) => assetID === VALVE)
          .map(({ walkOrder, draft }) => [walkOrder, draft]),
      ),
    );

  await phone.set({ online: false });
  await openAssetDetails(page, phone, VALVE);
  await button(page, 'Edit').click();
  await field(page, 'Walk order').fill('9');
  await page.locator('ion-footer').getByText('Save').click();
  await expect(page.getByText('Asset updated.')).toBeVisible();
  await expect(button(page, 'Edit')).toBeVisible();
  await button(page, 'Back').click();
  expect(await stored()).toEqual([[[9, 1]], [[9, 1]]]);

  // The server refuses three times, because on a busy machine the queue tries again before the refresh ends.
  const refusal = { status: 422, body: { errors: [{ code: 1 }] }, times: 3 };
  // Prepared while the phone is still offline, or the first attempt could be accepted.
  await tenant.answer({ method: 'PATCH', path: `assets/${VALVE}`, ...refusal });
  await phone.set({ online: true });
  await expect.poll(async () => (await changes())[0]?.status).toBe(422);
  await refresh(page);
  expect(await stored()).toEqual([[[9, 1]], [[9, 1]]]);
  await openAssetDetails(page, phone, VALVE);
  await expect(field(page, 'Walk order')).toHaveValue('9');

  const wake = async () => {
    await wakeQueue(page);
    return (await changes()).map(({ body, status }) => [body, status]);
  };
  // Walk order 9 goes out four times: three times for 422, then once for 200.
  await expect.poll(wake).toEqual([...Array(3).fill([{ WalkOrder: 9 }, 422]), [{ WalkOrder: 9 }, 200]]);
  await expect.poll(stored).toEqual([[[9, 0]], [[9, 0]]]);
});
