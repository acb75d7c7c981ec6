import type { Page } from '@playwright/test';
import { PRIYA } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, STATUS, TRAVEL_RATE, VALVE, VAN, WORK_RATE, harbourCafe } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { sentMessages } from './support/queue.ts';

const OVERTIME = 42;

const review = (page: Page) => page.locator('page-service-job-cards-review');
const at = (page: Page, time: string) => page.clock.setFixedTime(`${DAY}T${time}`);

async function chooseStatus(page: Page, name: string): Promise<void> {
  await review(page).locator('ion-select').click();
  await page.getByRole('radio', { name }).click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
}

async function sign(page: Page, who: string): Promise<void> {
  await button(page, who).click();
  const pad = page.locator('page-signature canvas');
  await pad.click({ position: { x: 60, y: 40 } });
  await button(page, 'Save').click();
  await expect(pad).toHaveCount(0);
}

test.beforeEach(async ({ page, openAtWork }) => {
  await page.clock.install({ time: `${DAY}T08:07:00` });
  await openAtWork('Service', harbourCafe());
  await openCard(page, HARBOUR_CAFE);
});

test('a plumber works a job from the drive to the finish', async ({ page, phone, tenant }) => {
  // While the card is open, a colleague reports an hour for the plumber.
  const company = harbourCafe();
  const [{ Blocks }] = company.schedules;
  const hour = { ...Blocks[0], StartTime: `${DAY} 06:00`, EndTime: `${DAY} 07:00`, Hours: 1 };
  Blocks.push(hour, { ...hour, IsJobCard: true });
  await tenant.reset(company);

  await at(page, '08:07:00');
  await button(page, 'START TRAVEL').click();
  await expect(page.locator('time-travel .recording')).toContainText('Travel start');
  await at(page, '08:36:00');
  await button(page, 'Start work').click();
  await expect(page.locator('time-travel .recording')).toContainText('Work Start');
  for (let taps = 0; taps < 3; taps++) await button(page, 'More').click();
  await at(page, '10:20:00');
  await button(page, 'Review and finish').click();

  await expect(review(page)).toContainText('3 x Ball valve 20 mm');
  await expect(review(page)).toContainText('08:00 am - 08:30 am');
  await expect(review(page)).toContainText('1 hr 45 mins*');
  await expect(button(page, 'Stop work and Finish')).toBeDisabled();
  await chooseStatus(page, 'Completed');
  await button(page, 'Stop work and Finish').dblclick();
  const item = page.locator('page-service-agenda list-timeline-item').filter({ hasText: '08:00 am' });
  await expect(item).toHaveText(/08:00 am - 10:15 am/);

  await expect.poll(() => sentMessages(tenant)).toHaveLength(5);
  await expect(item).not.toContainText('Draft');
  const sent = await sentMessages(tenant);
  const bodies = (path: string) => sent.filter(message => message.path.includes(path)).map(({ body }) => body);
  expect(bodies('mobileStatusLogs').map(({ MobileStatusID }) => MobileStatusID)).toEqual([
    STATUS.travelling,
    STATUS.onsite,
    STATUS.completed,
  ]);
  expect(bodies('jobCards')).toMatchObject([
    {
      Blocks: [
        { StartTime: `${DAY} 06:00`, EndTime: `${DAY} 07:00`, LabourType: WORK_RATE },
        { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 08:30`, LabourType: TRAVEL_RATE },
        { StartTime: `${DAY} 08:30`, EndTime: `${DAY} 10:15`, LabourType: WORK_RATE },
      ],
    },
  ]);
  expect(bodies('updateJobCard')).toMatchObject([
    { Materials: [{ ItemID: VALVE, Used: 3, StorageID: VAN }], IsStopWorkAndFinish: true, isInvoicing: 0 },
  ]);
  expect(await phone.table('ScheduleBlockTS')).toEqual([]);
  expect(await phone.table('Running-Project')).toEqual([]);
});

test('changes to running work that were made in Timesheet are sent when its card is finished', async ({
  page,
  tenant,
}) => {
  const openModule = async (name: string) => {
    await page.locator('ion-menu-button:visible').click();
    await page.locator('ion-menu ion-item').filter({ hasText: name }).click();
  };
  await at(page, '08:25:00');
  await button(page, 'START WORK').click();
  await expect(page.locator('time-travel .recording')).toContainText('08:30 am');
  await button(page, 'Back').click();

  // The plumber has been there since eight, together with Priya.
  await openModule('Timesheet');
  await button(page, 'Go to running time block').click();
  const block = page.locator('open-block');
  await block.getByRole('button', { name: 'Start 08:30 am' }).click();
  const minutes = page.locator('app-time-picker ion-picker-column').nth(1);
  await expect(minutes.locator('.option-active')).toHaveText('30');
  await minutes.getByRole('button', { name: '00' }).click();
  await expect(minutes.locator('.option-active')).toHaveText('00');
  await page.locator('app-time-picker').getByRole('button', { name: 'Done' }).click();
  await expect(block.getByRole('button', { name: 'Start 08:00 am' })).toBeVisible();
  await block.locator('ion-select').click();
  await page.getByRole('radio', { name: 'Overtime' }).click();
  await block.getByText('+ Add duplicate technician/plant').click();
  await page.locator('ion-modal').getByText('Priya Nair').click();
  await page.locator('ion-modal').getByRole('button', { name: 'Done' }).click();
  await expect(block).toContainText(/Time will be submitted for you and.*Priya Nair/s);
  await button(page, 'Back').click();

  await openModule('Service');
  await at(page, '10:00:00');
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'Review and finish').click();
  await expect(review(page)).toContainText('2 hr*');
  await chooseStatus(page, 'Completed');
  await button(page, 'Stop work and Finish').click();
  const time = { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, LabourType: OVERTIME };
  const reported = async () =>
    (await tenant.requests({ method: 'POST', path: 'jobCards' })).map(({ body }) => [
      body.DuplicateEmployeeID,
      body.Blocks,
    ]);
  await expect.poll(reported).toEqual([
    [undefined, [time]],
    [PRIYA, [time]],
  ]);
});

test('a customer signs, and the invoice follows once the office has taken the card', async ({
  page,
  phone,
  tenant,
}) => {
  await button(page, 'START WORK').click();
  await at(page, '09:00:00');
  await button(page, 'Review and finish').click();
  await sign(page, 'Customer sign-off');
  await phone.happens('App', 'backButton');
  await expect(page.getByText('Signatures will be discarded.')).toBeVisible();
  await button(page, 'Discard').click();
  await button(page, 'Review and finish').click();
  await sign(page, 'Customer sign-off');

  await chooseStatus(page, 'Completed');
  await page.getByRole('switch', { name: 'Email job card' }).click();
  await button(page, 'Add email addresses').click();
  await page.locator('page-email-selection').getByText('office@harbour.example').click();
  await button(page, 'Done').click();
  await page.getByRole('switch', { name: 'Continue to invoicing' }).click();
  await phone.set({ online: false });
  await button(page, 'Stop work and Finish').click();
  await expect(page.getByText('To continue to invoicing you must be online')).toBeVisible();
  expect(await phone.table('ScheduleBlockTS')).toHaveLength(1);

  await phone.set({ online: true });
  await expect(page.getByText('To continue to invoicing you must be online')).toHaveCount(0);
  await tenant.answer({ path: 'updateJobCard', status: 422, body: { errors: [{ code: 156 }] } });
  await button(page, 'Stop work and Finish').click();
  await expect(page.getByText('Stock item is not found')).toBeVisible();
  await button(page, 'Try again').click();
  await expect(button(page, 'Create invoice')).toBeDisabled();
  await page.locator('job-billing ion-select').click();
  await page.getByRole('radio', { name: 'Maintenance' }).click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  await tenant.answer({ method: 'POST', path: 'invoice', drop: 'after' });
  await button(page, 'Create invoice').click();
  await button(page, 'Try again').click();
  await expect(page.getByRole('heading', { name: /^Invoice #/ })).toBeVisible();
  const invoices = (await tenant.state())['invoices'].filter(({ JobID }: { JobID: number }) => JobID === HARBOUR_CAFE);
  expect(invoices).toHaveLength(1);

  const [{ record }] = (await phone.table('Schedules-TimeSheet')).filter(
    ({ date, projectId }) => date === DAY && projectId === HARBOUR_CAFE,
  );
  expect(record.clientSignature).toBeFalsy();
  expect(await tenant.requests({ method: 'POST', path: 'jobCards' })).toHaveLength(1);
  expect((await tenant.state())['jobCardReports']).toMatchObject([
    {
      isInvoicing: 1,
      ToEmails: ['ann@harbour.example', 'office@harbour.example'],
      ClientSignature: { Time: '09:00', LocationContact: 'Ann Lee', Base64: expect.stringMatching(/^iVBOR/) },
      TechnicianSignature: null,
    },
  ]);
});

test('after the app has ended, an unfinished note is still there, and a signature as long as the review lists the same', async ({
  page,
  phone,
  openApp,
}) => {
  await button(page, 'START WORK').click();
  await page.getByText('Work completed').first().click();
  const editor = page.locator('page-worknotes .jodit-wysiwyg');
  await editor.click();
  await page.keyboard.type('Valve replaced');
  await expect.poll(async () => JSON.stringify(await phone.table('Unsaved-Input'))).toContain('Valve replaced');
  await openApp();
  await openCard(page, HARBOUR_CAFE);
  await page.getByText('Work completed').first().click();
  await expect(editor).toHaveText('Valve replaced');
  await button(page, 'Save').click();

  await at(page, '09:00:00');
  await button(page, 'Review and finish').click();
  await sign(page, 'Customer sign-off');
  const signature = review(page).getByRole('button', { name: 'Customer sign-off' }).locator('img');
  await expect(signature).toBeVisible();
  const restart = async () => {
    await openApp();
    await expect(page.locator('page-service-job-cards')).toContainText('Valve replaced');
  };
  await restart();
  await at(page, '09:04:00');
  await button(page, 'Review and finish').click();
  await expect(signature).toBeVisible();

  await restart();
  await button(page, 'More').click();
  await button(page, 'Review and finish').click();
  await expect(button(page, 'Customer sign-off')).toBeVisible();
  await expect(signature).toHaveCount(0);
});
