import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openSettings, showPage } from './support/menu.ts';

/** Sends the chosen language and reads the user, as every refresh does first. */
const refreshUser = (page: Page) =>
  page.evaluate(async () => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const { userAPIService } = await app.logoutService.loginService();
    await userAPIService.sendLanguage();
    await userAPIService.updateCurrentUser();
  });

test('what is set without a signal shows at once, outlasts a restart, and the office learns the language once', async ({
  page,
  phone,
  tenant,
  openApp,
  openAtWork,
}) => {
  const costCentre = page.locator('page-cost-centre-tabs ion-tab-button').first();
  const setting = (name: string) => page.locator('ion-toggle, ion-checkbox').filter({ hasText: name });
  await phone.set({ platform: 'ios' });
  await openAtWork();

  await phone.set({ online: false });
  await openSettings(page);
  await page.locator('ion-select').click();
  await page.getByRole('radio', { name: 'English (United States)' }).click();
  await setting('Inventory').click();
  await setting('Download images and supporting materials').click();
  await setting('Waze').click();
  await setting('24hr time').click();
  await showPage(page, '/cost-centre-tabs/materials');
  await expect(costCentre).toHaveText('Cost Center');

  await openApp();
  await expect(page).toHaveURL(/stock-po-list/);
  await openSettings(page);
  await expect(setting('Download images and supporting materials')).not.toBeChecked();
  for (const [chosen, former] of [
    ['Inventory', 'Service'],
    ['Waze', 'Apple Maps'],
  ]) {
    await expect(setting(chosen)).toBeChecked();
    await expect(setting(chosen)).toBeDisabled();
    await expect(setting(former)).not.toBeChecked();
  }
  await expect(setting('24hr time')).toBeChecked();

  const sent = async () => (await tenant.requests({ method: 'PATCH', path: '/employees/' })).map(({ body }) => body);
  expect(await sent()).toEqual([]);
  await phone.set({ online: true });
  await refreshUser(page);
  expect(await sent()).toEqual([{ UserProfile: { PreferredLanguage: 'en_US' } }]);
  await refreshUser(page);
  expect(await sent()).toHaveLength(1);
  await expect(setting('Inventory')).toBeVisible();
});

test('an iPhone asks which app shows an address, until the technician taps "ALWAYS"', async ({
  page,
  phone,
  openApp,
}) => {
  const address = page.getByText('12 Wharf Street');
  const selection = page.locator('app-selection-map');
  const selected = selection.locator('.segment-button-checked');
  const opened = async () => (await phone.calls('AppLauncher', 'openUrl')).map(({ options }: any) => options.url);
  const google = 'comgooglemaps://?q=12%20Wharf%20Street%2C%20Brisbane%20City';

  await phone.set({ platform: 'ios' });
  await openApp('/gallery');
  await address.click();
  await expect(selected).toHaveText('Apple Maps');
  await selection.locator('ion-segment-button').filter({ hasText: 'Google' }).click();
  await selection.getByText('ALWAYS').click();
  await address.click();
  await expect.poll(opened).toEqual([google, google]);

  await showPage(page, '/Settings');
  await page.locator('ion-toggle').filter({ hasText: 'Waze' }).click();
  await showPage(page, '/gallery');
  await address.click();
  await expect(selected).toHaveText('Waze');
  await selection.getByText('JUST ONCE').click();
  await expect.poll(opened).toEqual([google, google, google.replace('comgooglemaps', 'waze')]);
});
