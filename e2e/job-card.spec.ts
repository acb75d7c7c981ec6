import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import {
  DAY,
  HARBOUR_CAFE,
  HOT_WATER,
  STATUS,
  TRAVEL_RATE,
  VALVE,
  VAN,
  WORK_RATE,
  harbourCafe,
} from './support/harbour-cafe.ts';
import { button, startWork } from './support/login.ts';
import type { Phone } from './support/phone.ts';
import { sentMessages } from './support/queue.ts';

// While one card replaces another, both are visible. The last one is the new one.
const card = (page: Page) => page.locator('page-service-job-cards').filter({ visible: true }).last();
const at = (page: Page, time: string) => page.clock.setFixedTime(`${DAY}T${time}`);
const record = async (phone: Phone, table: string) => (await phone.table(table))[0]?.record;

test.beforeEach(async ({ page, tenant, openApp }) => {
  await page.clock.install({ time: `${DAY}T08:07:00` });
  await tenant.reset(harbourCafe());
  await openApp();
  await startWork(page, tenant);
});

test('a plumber travels, works and counts what he uses', async ({ page, phone, tenant }) => {
  await openCard(page, HARBOUR_CAFE);
  await expect(button(page, 'Review and finish')).toBeDisabled();
  await button(page, 'START TRAVEL').click();
  await expect(card(page).locator('.recording')).toContainText(/Travel start\s+08:00 am/);
  await expect(card(page).locator('.status')).toContainText('Travelling');

  await at(page, '08:36:00');
  await button(page, 'Start work').click();
  await expect(card(page).locator('.recording')).toContainText(/Work Start\s+08:30 am/);
  await expect(card(page).locator('.status')).toContainText('Onsite');
  await expect(card(page).locator('recorded-times')).toContainText('08:00 am - 08:30 am');

  // A tap on the left of the field would place the cursor before the number, and 2 would count as 20 or 25.
  const valves = page.getByLabel('Ball valve 20 mm');
  for (const typed of ['5', '2']) {
    await valves.click({ position: { x: 5, y: 22 } });
    await page.keyboard.type(typed);
    await page.keyboard.press('Enter');
  }
  await button(page, 'More').click();
  await expect(valves).toHaveValue('3');
  await expect
    .poll(() => record(phone, 'Running-Project'))
    .toMatchObject({
      schedule: { materialUsed: [{ tarVEXId: VALVE, storageDeviceId: VAN, usedQty: 3, enterpriseQty: 0 }] },
    });

  await at(page, '10:20:00');
  await button(page, 'Pause Work').click();
  await page.getByRole('button', { name: 'Lunch' }).click();
  await expect(page.locator('page-service-job-cards')).toHaveCount(0);
  await expect.poll(() => sentMessages(tenant)).toHaveLength(5);
  const sent = await sentMessages(tenant);
  const bodies = (path: string) => sent.filter(message => message.path.includes(path)).map(({ body }) => body);
  expect(bodies('mobileStatusLogs').map(({ MobileStatusID }) => MobileStatusID)).toEqual([
    STATUS.travelling,
    STATUS.onsite,
    STATUS.lunch,
  ]);
  expect(bodies('jobCards')).toMatchObject([
    {
      Blocks: [
        { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 08:30`, LabourType: TRAVEL_RATE },
        { StartTime: `${DAY} 08:30`, EndTime: `${DAY} 10:15`, LabourType: WORK_RATE },
      ],
    },
  ]);
  expect(bodies('updateJobCard')).toMatchObject([{ Materials: [{ Used: 3, StorageID: VAN }] }]);
  expect(await phone.table('ScheduleBlockTS')).toEqual([]);
  expect(await phone.table('Running-Project')).toEqual([]);
});

test('an unsent note and typed time on a job card outlive the end of the app, until they are discarded', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START WORK').click();
  await page.getByText('Work completed').click();
  await page.locator('page-worknotes [contenteditable=true]').fill('New washer');
  await page.locator('page-worknotes').getByRole('button', { name: 'Save', exact: true }).click();
  await expect(card(page)).toContainText('New washer');
  await expect
    .poll(() => record(phone, 'Running-Project'))
    .toMatchObject({ schedule: { workOrderNotes: expect.stringContaining('New washer') } });

  await card(page).locator('recorded-times ion-item').click();
  await page.getByRole('button', { name: 'Add another time block' }).click();
  await page.locator('open-block').getByRole('button', { name: 'End' }).click();
  await page.locator('app-time-picker').getByRole('button', { name: 'Done' }).click();
  await expect
    .poll(() => record(phone, 'Running-Project'))
    .toMatchObject({ scheduleBlockID: expect.any(String), schedule: { jobcardBlocks: [{ endTimeHHmm: '08:15' }] } });

  await openApp();
  await expect(card(page)).toContainText('New washer');
  await expect(card(page)).toContainText('08:00 am - 08:15 am');
  await phone.happens('App', 'backButton');
  await expect(page.getByText('You have made changes to this job.')).toBeVisible();
  await page.getByRole('button', { name: 'Discard changes?' }).click();
  await expect(page.locator('page-service-job-cards')).toHaveCount(0);
  await openCard(page, HARBOUR_CAFE);
  await expect(card(page)).toContainText('Enter information about your work');
  await expect(card(page)).not.toContainText('08:15 am');
  expect(await phone.table('Running-Project')).toEqual([]);
  expect(await tenant.requests({ path: 'jobCards' })).toEqual([]);
});

test('only one time block runs, and the other job leads to it', async ({ page, phone, tenant }) => {
  await openCard(page, HARBOUR_CAFE);
  await button(page, 'START TRAVEL').click();
  await expect(card(page)).toContainText('Travel start');
  await phone.happens('App', 'backButton');
  await expect(page.locator('page-service-job-cards')).toHaveCount(0);

  await openCard(page, HOT_WATER);
  await button(page, 'START WORK').click();
  await expect(page.getByText('Time block is already running.')).toBeVisible();
  await page.getByRole('button', { name: 'Go to running time block' }).click();
  await expect(card(page)).toContainText('Job #1001');
  await expect(card(page)).toContainText('Travel start');
  await phone.happens('App', 'backButton');
  await expect(page.locator('page-service-job-cards')).toHaveCount(0);

  await openCard(page, HOT_WATER);
  await button(page, 'START WORK').click();
  await page.getByRole('button', { name: 'Discard running time block' }).click();
  await button(page, 'Discard').click();
  await expect(card(page)).toContainText('Work Start');
  expect(await record(phone, 'ScheduleBlockTS')).toMatchObject({ isWork: true, projectInfo: { tarVEXId: HOT_WATER } });
  expect(await tenant.requests({ path: 'jobCards' })).toEqual([]);
});
