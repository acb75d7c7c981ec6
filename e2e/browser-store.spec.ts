/*
 * Checks that two tabs of one browser context share the stored zones, although each tab runs its
 * own instance of the app. Names are added from alternating tabs, and each answer must include
 * what the other tab wrote before. The helper works on the table object inside the running app,
 * reached through Angular's debug handle, so no screen takes part.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';

/** Reads, clears or extends the table of zones in one browser tab, and gives the names that it then holds. */
const zones = (tab: Page, deed: 'read' | 'clear' | { add: string }): Promise<string[]> =>
  tab.evaluate(async deed => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const { localStore } = await app.logoutService.loginService();
    const table = [...localStore.tables].find(({ DB_KEY }) => DB_KEY === 'Zones');
    if (deed === 'clear') await table.delete();
    else if (deed !== 'read') await table.store(Object.assign(table.createObject({}), { name: deed.add }), true);
    return (await table.get()).map(({ name }: any) => name);
  }, deed);

test('a browser tab reads what another tab has stored since @browser', async ({ page, openApp }) => {
  await openApp();
  const other = await page.context().newPage();
  await other.goto(page.url());
  for (const tab of [page, other]) await tab.getByRole('button', { name: 'Login' }).waitFor();
  expect(await zones(page, { add: 'North' })).toEqual(['North']);
  expect(await zones(other, { add: 'South' })).toEqual(['North', 'South']);
  expect(await zones(page, { add: 'East' })).toEqual(['North', 'South', 'East']);
  // The first tab listed three names a moment ago, so an empty answer shows that it read the store
  // again.
  await zones(other, 'clear');
  expect(await zones(page, 'read')).toEqual([]);
});
