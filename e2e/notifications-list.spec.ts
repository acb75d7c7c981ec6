import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';

const job = (projectID: number, projectName: string, scheduledDepartmentID: number) => ({
  project: 'Job',
  type: 'service',
  projectID,
  projectName,
  customerName: 'Mei Chen',
  adminName: 'Grace Walker',
  scheduledDepartmentID,
});

test('a notification leads to its job while that is on the schedule', async ({ page, phone, tenant, openAtWork }) => {
  const list = page.locator('notifications-list');
  const card = (text: string) => list.locator('ion-card').filter({ hasText: text });
  await openAtWork('Timesheet');
  await tenant.reset({
    notifications: [
      { type: 'ProjectScheduled', titleText: 'New job', time: '07:00 am', data: job(1006, 'Dripping taps', 10061) },
      { type: 'ProjectScheduled', titleText: 'New job', time: '07:05 am', data: job(1006, 'Cost centre gone', 10069) },
      { type: 'ProjectScheduleDeleted', titleText: 'Job off', time: '07:10 am', data: job(1011, 'Gutter', 10111) },
    ],
  });
  await tenant.answer({ path: 'notifications', status: 500 });
  await page.locator('ion-menu-button:visible').click();
  const entry = page.locator('ion-menu ion-item').filter({ hasText: 'Notifications' });
  await entry.waitFor();
  await entry.dispatchEvent('click');
  await button(page, 'Try again').click();
  await expect(list.locator('ion-card')).toHaveText([/Dripping taps/, /Cost centre gone/, /Gutter/]);

  await tenant.answer({ path: 'serviceAgenda', status: 500 });
  await card('Dripping taps').getByText('Mei Chen').click();
  await expect(page.getByText('Server error when trying to process your request.')).toBeVisible();

  await card('Cost centre gone').getByText('Mei Chen').click();
  await expect(page.getByText('This is no longer available')).toBeVisible();
  await card('Gutter').getByText('Mei Chen').click();
  await expect(card('Gutter').getByRole('button')).toHaveCount(0);
  await expect(page).toHaveURL(/notifications-list-page$/);

  await phone.set({ online: false });
  await card('Dripping taps').getByText('Mei Chen').click();
  await expect(page.getByText('To complete this action you must be online')).toBeVisible();
  await phone.set({ online: true });
  await card('Dripping taps').getByRole('button', { name: 'Open in:' }).click();
  await button(page, 'Timesheet').click();
  await expect(page.getByText('(Job #1006)')).toBeVisible();
});
