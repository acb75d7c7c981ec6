import { readFileSync } from 'node:fs';
import { SAMPLE_LOGIN } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { button, field, logIn, logOut, startWork } from './support/login.ts';

const { username, password } = SAMPLE_LOGIN;

test('a technician logs in for the first time and chooses a module @browser', async ({
  page,
  tenant,
  phone,
  openApp,
}) => {
  await openApp();
  await field(page, 'Tarvex Premium URL').fill(tenant.name.toUpperCase());
  await field(page, 'Username').fill(username);
  await field(page, 'Password').fill('plumbing');
  await button(page, 'Login').click();
  await expect(page.getByText("Sorry, we don't recognise that username/password.")).toBeVisible();
  await expect(field(page, 'Username')).toHaveValue(username);
  await expect(field(page, 'Password')).toHaveValue('plumbing');

  await field(page, 'Password').fill(password);
  await button(page, 'Login').click();
  await expect(page.getByText('Choose a module to open now and each time you launch the app.')).toBeVisible();
  const [, token] = await tenant.requests({ path: '/oauth2/token' });
  expect(token.body).toMatchObject({ username, password, grant_type: 'password' });
  expect(token.headers).not.toHaveProperty('authorization');

  await tenant.answer({ path: 'config', status: 500 });
  await page.getByRole('heading', { name: 'Service' }).click();
  const failure = page.getByText('Server error when trying to process your request.');
  await expect(failure).toBeVisible();
  await page.waitForTimeout(2500);
  await expect(failure).toBeVisible();
  // The app ends before any module is on the device.
  await openApp();
  await expect(page).toHaveURL(/default-module-selection/);

  const titlePlaces = page.evaluate(
    () =>
      new Promise<number[]>(resolve => {
        const places = new Set<number>();
        const look = () => {
          const { left, width } = document.querySelector('page-service-agenda h1')?.getBoundingClientRect() ?? {};
          if (width) places.add(left!);
          if (document.querySelector('page-service-agenda agenda-card')) resolve([...places]);
          else requestAnimationFrame(look);
        };
        look();
      }),
  );
  await page.getByRole('heading', { name: 'Service' }).click();
  await expect(page).toHaveURL(/\/service-tabs\/service-agenda/);
  expect(await titlePlaces).toHaveLength(1);
  if (phone.name) {
    const [user] = await phone.table('User');
    expect(user['record'].loginDetails.login).toMatchObject({ username, password: '', buildIdentifier: tenant.name });
  }

  await openApp();
  await expect(page).toHaveURL(/\/service-tabs\/service-agenda/);
});

test('the app speaks the language that the office has set, if it knows it @browser', async ({
  page,
  tenant,
  openApp,
}) => {
  const text = 'Choose a module to open now and each time you launch the app.';
  const german = JSON.parse(readFileSync('src/assets/locale/de_DE.json', 'utf8'))[text];

  await tenant.reset({ users: { [username]: { profile: { PreferredLanguage: 'de_DE' } } } });
  await openApp();
  await logIn(page, tenant);
  await expect(page.getByText(german)).toBeVisible();

  await tenant.reset({ users: { [username]: { profile: { PreferredLanguage: 'tlh' } } } });
  await page.goBack();
  await field(page, 'Passwort').fill(password);
  await button(page, 'Anmelden').click();
  await expect(page.getByText(german)).toBeVisible();
});

test('a logout from the side menu leaves only what the next login reuses', async ({ page, tenant, phone, openApp }) => {
  await openApp();
  await startWork(page, tenant);
  await logOut(page);
  await expect(field(page, 'Tarvex Premium URL')).toHaveValue(tenant.name);
  await expect(field(page, 'Username')).toHaveValue(username);
  await expect(field(page, 'Password')).toHaveValue('');
  expect(Object.entries(await phone.tables()).filter(([, rows]) => rows)).toEqual([['User', 1]]);

  await openApp('/tabs/agenda');
  await expect(page).toHaveURL(/\/login$/);
});

test("the hosting domain is changed, or a domain of one's own entered", async ({ page, openApp }) => {
  await openApp();
  await button(page, '.localhost').click();
  await page.getByText('Use .cloud.localhost').click();
  await button(page, 'Change').click();
  await button(page, '.cloud.localhost').click();

  await field(page, 'Enter new domain').fill('Jobs.Riverbend.example');
  await button(page, 'Change').click();
  await expect(button(page, '.jobs.riverbend.example')).toBeVisible();
});

test("the phone's back button closes the menu and leaves a page, but not one that is busy", async ({
  page,
  tenant,
  phone,
  openApp,
}) => {
  const goBack = () => phone.happens('App', 'backButton');
  await openApp();
  await button(page, '.localhost').click();
  await expect(page.locator('change-domain ion-back-button')).toBeVisible();
  // The start may still be under way, and its loader holds the back button.
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await goBack();
  await expect(page.locator('change-domain')).toHaveCount(0);

  await logIn(page, tenant);
  await tenant.answer({ path: 'config', delay: 3000 });
  await page.getByRole('heading', { name: 'Service' }).click();
  await expect(page.getByText('Getting tarVEX Mobile ready')).toBeVisible();
  await goBack();
  await page.waitForTimeout(700);
  await expect(page).toHaveURL(/default-module-selection$/);
  await expect(page).toHaveURL(/service-agenda/);

  await openApp();
  await page.locator('ion-menu-button:visible').click();
  await page.getByText('Settings').click();
  await expect(page).toHaveURL(/Settings$/);
  await page.locator('page-settings ion-menu-button').click();
  await expect(button(page, 'Logout')).toBeVisible();
  await goBack();
  await expect(button(page, 'Logout')).toBeHidden();
  await expect(page).toHaveURL(/Settings$/);
});

test('a forgotten password is set anew by e-mail, for which the phone must be online', async ({
  page,
  tenant,
  phone,
  openApp,
}) => {
  await openApp();
  await phone.set({ online: false });
  await button(page, 'Forgotten password?').click();
  await expect(page.getByText('To complete this action you must be online')).toBeVisible();
  await expect(page).toHaveURL(/\/login/);

  await phone.set({ online: true });
  await button(page, 'Forgotten password?').click();
  await expect(field(page, 'Username')).toHaveCount(0);
  const form = page.locator('reset-password');
  await form.getByLabel('Tarvex Premium URL').fill(tenant.name);
  await form.getByLabel('Email').fill('Sam@riverbend.example');
  await form.getByRole('button', { name: 'Reset password' }).click();
  await expect(page.getByText('Your password reset request has been submitted successfully.')).toBeVisible();
  const [{ body }] = await tenant.requests({ path: 'resetPassword' });
  expect(body).toEqual({ Email: 'sam@riverbend.example' });

  // A phone short of memory drops the app while its user reads the e-mail.
  await page.reload();
  await form.getByRole('button', { name: 'Close' }).click();
  await expect(form).toHaveCount(0);
  await expect(field(page, 'Tarvex Premium URL')).toHaveValue(tenant.name);
});

test('an expired session leads to the login and says why', async ({ page, tenant, openApp }) => {
  await openApp();
  await logIn(page, tenant);
  await expect(page).toHaveURL(/default-module-selection$/);
  await tenant.reset({ settings: { revoked: ['access', 'refresh'] } });
  await page.getByRole('heading', { name: 'Service' }).click();
  await expect(page).toHaveURL(/login$/);
  await expect(page.getByText('Sorry, your session has expired.')).toBeVisible();
  await expect(page.locator('ion-toast')).toHaveCount(0);
});
