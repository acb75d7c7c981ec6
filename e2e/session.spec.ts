import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button, logIn } from './support/login.ts';

/** Sends three requests at once, as pages with several lists do. */
const askThreeTimes = (page: Page): Promise<unknown[]> =>
  page.evaluate(async () => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const { userAPIService } = await app.logoutService.loginService();
    const ask = () => userAPIService.getCurrentUser().then((user: any) => user.Name);
    return Promise.all([ask(), ask(), ask()]);
  });

test('three requests whose token has expired bring one new token and run again @browser', async ({
  page,
  tenant,
  openApp,
}) => {
  await openApp();
  await logIn(page, tenant);
  await page.waitForURL(url => url.pathname !== '/login');
  const before = (await tenant.requests()).length;

  await tenant.answer({ path: 'currentUser', times: 3, status: 401 });
  const names = await askThreeTimes(page);

  expect(names[0]).toBeTruthy();
  expect(new Set(names).size).toBe(1);
  const requests = (await tenant.requests()).slice(before);
  const users = requests.filter(({ path }) => path.includes('currentUser'));
  const refreshes = requests.filter(({ path }) => path.endsWith('/oauth2/token'));
  expect(users.map(({ status }) => status)).toEqual([401, 401, 401, 200, 200, 200]);
  expect(refreshes.map(({ body, headers }) => [body.grant_type, headers['authorization']])).toEqual([
    ['refresh_token', undefined],
  ]);
  expect(users[5].headers['authorization']).not.toBe(users[0].headers['authorization']);
});

test('a session that expires during the login is reported once, and the next login works', async ({
  page,
  tenant,
  openApp,
}) => {
  await openApp();
  const unknown = { access_token: 'unknown', refresh_token: 'unknown', token_type: 'Bearer', expires_in: 1 };
  await tenant.answer({ path: '/oauth2/token', status: 200, body: unknown });
  await logIn(page, tenant);
  await expect(page.getByText('Sorry, your session has expired.')).toHaveCount(1);
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await expect(page.locator('ion-toast')).toHaveCount(0);

  await button(page, 'Login').click();
  await expect(page).toHaveURL(/default-module-selection/);
});
