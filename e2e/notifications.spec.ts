import { randomUUID } from 'node:crypto';
import { PRIYA, SAM } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { button, logIn, logOut, startWork } from './support/login.ts';
import type { Phone } from './support/phone.ts';
import type { Tenant } from './support/tenant.ts';

const MESSAGE = {
  type: 'EmployeeMessage',
  title: 'Gate at 12 Mill Lane',
  message: 'The code is <b>4711</b> & the dog bites.\nPlease take a new seal for the valve in the cellar along.',
};

/** Taps a notification that the phone's system shows. */
const tap = (phone: Phone, data: object, id: string = randomUUID()) =>
  phone.happens('PushNotifications', 'pushNotificationActionPerformed', {
    actionId: 'tap',
    notification: { id, data },
  });

/** Waits until the phone is registered for the notifications of this employee. */
async function expectRegistered(phone: Phone, tenant: Tenant, employeeId: number): Promise<void> {
  const token = `push-token-${phone.name}`;
  await expect.poll(async () => (await phone.table('User'))[0]['record'].deviceToken).toBe(token);
  await expect.poll(async () => (await tenant.state())['devices']).toEqual([{ EmployeeID: employeeId, Token: token }]);
}

test('the office reaches the phone, and a message that opens the app is shown once', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  const window = page.locator('app-message');
  await openApp();
  await startWork(page, tenant);
  await expectRegistered(phone, tenant, SAM);

  await page.goto('about:blank');
  await tap(phone, MESSAGE);
  await openApp();
  await expect(window.getByText(MESSAGE.title)).toBeVisible();
  expect(await window.locator('ion-card').innerText()).toBe(MESSAGE.message);
  await expect(page).toHaveURL(/\/service-tabs\/service-agenda/);
  await button(page, 'Done').click();
  await expect(window).toHaveCount(0);

  await logOut(page);
  await logIn(page, tenant);
  await expect(page).toHaveURL(/\/service-tabs\/service-agenda/);
  await tap(phone, { ...MESSAGE, title: '' });
  await expect(window.locator('ion-title')).toHaveText(['Message']);
});

test('a message for one employee opens for no other who shares the phone', async ({
  page,
  phone,
  tenant,
  openApp,
  openAtWork,
}) => {
  const window = page.locator('app-message');
  await openAtWork();
  await expectRegistered(phone, tenant, SAM);
  await logOut(page);

  await page.goto('about:blank');
  await tap(phone, MESSAGE, 'for Sam');
  await openApp();
  await phone.happens('PushNotifications', 'pushNotificationReceived', { data: MESSAGE });
  await logIn(page, tenant, { username: 'priya', password: 'apprentice' });
  await expect(page).toHaveURL(/\/service-tabs\/service-agenda/);
  await expectRegistered(phone, tenant, PRIYA);
  expect(await phone.calls('PushNotifications', 'removeAllDeliveredNotifications')).toHaveLength(1);
  await expect(window).toHaveCount(0);
  expect(await phone.calls('LocalNotifications', 'schedule')).toEqual([]);

  // Android repeats the tap that started the app when it restores it.
  await page.goto('about:blank');
  await tap(phone, MESSAGE, 'for Sam');
  await openApp();
  await expect(page).toHaveURL(/\/service-tabs\/service-agenda/);
  await tap(phone, { ...MESSAGE, title: 'For Priya' });
  await expect(window.locator('ion-title')).toHaveText(['For Priya']);
});

test('a push that arrives while the app is open is shown by the system and opens from there', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork();
  await expectRegistered(phone, tenant, SAM);
  await phone.happens('PushNotifications', 'pushNotificationReceived', { title: 'Riverbend Plumbing', data: MESSAGE });
  await expect.poll(() => phone.calls('LocalNotifications', 'schedule')).toHaveLength(1);
  const [{ options }] = await phone.calls('LocalNotifications', 'schedule');
  const [notification] = (options as { notifications: object[] }).notifications;
  expect(notification).toMatchObject({ title: MESSAGE.title, body: MESSAGE.message });

  await phone.happens('LocalNotifications', 'localNotificationActionPerformed', { actionId: 'tap', notification });
  await expect(page.locator('app-message').getByText(MESSAGE.title)).toBeVisible();
});

test('the badge goes whenever the technician comes back to the app', async ({ phone, openApp }) => {
  const cleared = () => phone.calls('Badge', 'set');
  await openApp();
  await expect.poll(cleared).toHaveLength(1);
  await phone.happens('App', 'resume');
  await expect.poll(cleared).toHaveLength(2);
  expect((await cleared())[1].options).toEqual({ count: 0 });
});
