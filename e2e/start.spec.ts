import { expect, test } from './support/app.ts';

test('an empty address opens the login page @browser', async ({ page, openApp }) => {
  await openApp();
  await expect(page).toHaveURL(/\/login$/);
  await expect(page.getByText('Login').first()).toBeVisible();
});

test('a phone whose database opens slowly still knows who used it last', async ({ page, tenant, openApp }) => {
  await openApp();
  await page.getByLabel('Tarvex Premium URL').fill(tenant.name);
  await page.getByLabel('Username').fill('sam');
  await page.getByLabel('Password', { exact: true }).fill('wrong');
  await page.getByRole('button', { name: 'Login' }).click();
  await expect(page.getByText("Sorry, we don't recognise that username/password.")).toBeVisible();

  await page.routeWebSocket(/bridge$/, app => {
    const phone = app.connectToServer();
    app.onMessage(call => setTimeout(() => phone.send(call), 200));
  });
  await openApp();
  await expect(page.getByLabel('Username')).toHaveValue('sam');
  await expect(page.getByLabel('Tarvex Premium URL')).toHaveValue(tenant.name);
});
