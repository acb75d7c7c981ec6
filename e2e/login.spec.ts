import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import type { Tenant } from './support/tenant.ts';

async function logIn(page: Page, tenant: Tenant, password = 'plumber'): Promise<void> {
  await page.getByLabel('Tarvex Premium URL').fill(tenant.name);
  await page.getByLabel('Username').fill('sam');
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByRole('button', { name: 'Login' }).click();
}

const chooseService = (page: Page) =>
  page.locator('default-module-selection').getByText('Service', { exact: true }).click();

test('the first login ends in the module of choice, and so does every later start @browser', async ({
  page,
  tenant,
  phone,
  openApp,
}) => {
  await openApp();
  await logIn(page, tenant, 'wrong');
  await expect(page.getByText("Sorry, we don't recognise that username/password.")).toBeVisible();
  await expect(page.getByLabel('Username')).toHaveValue('sam');

  await logIn(page, tenant);
  await expect(page.getByText('Choose a module to open now and each time you launch the app.')).toBeVisible();
  const [, token] = await tenant.requests({ path: '/oauth2/token' });
  expect(token.headers).not.toHaveProperty('authorization');
  if (phone.name) {
    const [{ record }] = await phone.table('User');
    expect(record).toMatchObject({ employeeId: 21, loginDetails: { login: { username: 'sam', password: '' } } });
  }

  await tenant.answer({ path: 'config', status: 500 });
  await chooseService(page);
  await expect(page.getByText('Server error when trying to process your request.')).toBeVisible();
  await expect(page).toHaveURL(/default-module-selection$/);
  await expect(page.locator('ion-loading')).toHaveCount(0);

  await chooseService(page);
  await expect(page).toHaveURL(/service-tabs/);
  await openApp();
  await expect(page).toHaveURL(/service-tabs/);
  expect(await tenant.requests({ path: '/oauth2/token' })).toHaveLength(2);
});

test('a logout deletes everything but what the next login reuses', async ({ page, tenant, phone, openApp }) => {
  await openApp();
  await logIn(page, tenant);
  await chooseService(page);
  await expect(page).toHaveURL(/service-tabs/);
  await page.locator('ion-menu-button:visible').first().click();
  await page.getByRole('button', { name: 'Logout' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();

  await expect(page).toHaveURL(/login$/);
  await expect(page.getByLabel('Tarvex Premium URL')).toHaveValue(tenant.name);
  await expect(page.getByLabel('Username')).toHaveValue('sam');
  await expect(page.getByLabel('Password', { exact: true })).toHaveValue('');
  const { User, ...others } = await phone.tables();
  expect(User).toBe(1);
  expect(Object.values(others).filter(Boolean)).toEqual([]);

  await openApp('/billing');
  await expect(page).toHaveURL(/login$/);
});

test('an expired session leads to the login and says why', async ({ page, tenant, openApp }) => {
  await openApp();
  await logIn(page, tenant);
  await expect(page).toHaveURL(/default-module-selection$/);
  await tenant.answer({ path: 'config', status: 401 });
  await tenant.answer({
    path: '/oauth2/token',
    status: 400,
    body: { error: 'invalid_grant', error_description: 'Invalid refresh token' },
  });
  await chooseService(page);
  await expect(page).toHaveURL(/login$/);
  await expect(page.getByText('Sorry, your session has expired.')).toBeVisible();
});
