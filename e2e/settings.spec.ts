import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { logIn } from './support/login.ts';

async function openSettings(page: Page): Promise<void> {
  await page.locator('ion-menu-button:visible').click();
  await expect(page.locator('ion-menu')).toBeFocused();
  await page.locator('ion-menu ion-item[button]').filter({ hasText: 'Settings' }).click();
  await expect(page).toHaveURL(/Settings$/);
}

/** Opens a page of the running app that nothing leads to yet. */
const showPage = (page: Page, address: string) =>
  page.evaluate(path => {
    history.pushState(null, '', path);
    dispatchEvent(new PopStateEvent('popstate'));
  }, address);

/** What every refresh does first. */
const refreshUser = (page: Page) =>
  page.evaluate(async () => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const { userAPIService } = app.logoutService.loginService;
    await userAPIService.sendLanguage();
    await userAPIService.updateCurrentUser();
  });

test('a language chosen without a signal shows at once, stays, and reaches the office once', async ({
  page,
  tenant,
  phone,
  openApp,
}) => {
  const costCentre = page.locator('page-cost-centre-tabs ion-tab-button').first();
  await openApp();
  await logIn(page, tenant);
  await page.getByRole('heading', { name: 'Service' }).click();
  await expect(page).toHaveURL(/service-agenda/);

  await phone.set({ online: false });
  await openSettings(page);
  await expect(page.getByText('Choose your default map application')).toHaveCount(0);
  await page.locator('ion-select').click();
  await page.getByRole('radio', { name: 'English (United States)' }).click();
  await expect(page.locator('ion-toggle').last()).toHaveText('Inventory');
  await showPage(page, '/cost-centre-tabs');
  await expect(costCentre).toHaveText('Cost Center');

  await openApp();
  await expect(page).toHaveURL(/service-agenda/);
  await showPage(page, '/cost-centre-tabs');
  await expect(costCentre).toHaveText('Cost Center');

  const sent = async () => (await tenant.requests({ method: 'PATCH' })).map(({ body }) => body);
  expect(await sent()).toEqual([]);
  await phone.set({ online: true });
  await refreshUser(page);
  expect(await sent()).toEqual([{ UserProfile: { PreferredLanguage: 'en_US' } }]);
  await refreshUser(page);
  expect(await sent()).toHaveLength(1);
  await expect(costCentre).toHaveText('Cost Center');
});

test('what an iPhone is set to outlasts a restart', async ({ page, tenant, phone, openApp }) => {
  const setting = (name: string) => page.locator('ion-toggle, ion-checkbox').filter({ hasText: name });
  await phone.set({ platform: 'ios' });
  await openApp();
  await logIn(page, tenant);
  await page.getByRole('heading', { name: 'Service' }).click();
  await expect(page).toHaveURL(/service-agenda/);

  await openSettings(page);
  await setting('Download images and supporting materials').click();
  await setting('Stock').click();
  await setting('Waze').click();
  await setting('24hr time').click();

  await openApp();
  await expect(page).toHaveURL(/stock-po-list/);
  await openSettings(page);
  await expect(setting('Download images and supporting materials')).not.toBeChecked();
  for (const [chosen, former] of [
    ['Stock', 'Service'],
    ['Waze', 'Apple Maps'],
  ]) {
    await expect(setting(chosen)).toBeChecked();
    await expect(setting(chosen)).toBeDisabled();
    await expect(setting(former)).not.toBeChecked();
  }
  await expect(setting('24hr time')).toBeChecked();
});

test('an iPhone asks which app shows an address, until one is to do so always', async ({ page, phone, openApp }) => {
  const address = page.getByText('12 Wharf Street');
  const selection = page.locator('app-selection-map');
  const choose = async (app: string, howOften: string) => {
    await selection.locator('ion-segment-button').filter({ hasText: app }).click();
    await selection.getByText(howOften).click();
    await expect(selection).toHaveCount(0);
  };
  const opened = async () => (await phone.calls('AppLauncher', 'openUrl')).map(({ options }: any) => options.url);
  const query = '12%20Wharf%20Street%2C%20Brisbane%20City';

  await phone.set({ platform: 'ios' });
  await openApp('/gallery');
  await address.click();
  await expect(selection.locator('.segment-button-checked')).toHaveText('Apple Maps');
  await choose('Waze', 'JUST ONCE');
  await address.click();
  await choose('Google Maps', 'ALWAYS');
  await address.click();
  const [waze, google] = [`waze://?q=${query}`, `comgooglemaps://?q=${query}`];
  await expect.poll(opened).toEqual([waze, google, google]);

  await showPage(page, '/Settings');
  await page.locator('ion-toggle').filter({ hasText: 'Waze' }).click();
  await showPage(page, '/gallery');
  await address.click();
  await expect(selection.locator('.segment-button-checked')).toHaveText('Waze');
  await phone.happens('App', 'backButton');
  await expect(selection).toHaveCount(0);
  expect(await opened()).toHaveLength(3);
});
