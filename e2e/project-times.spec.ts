import type { Locator, Page } from '@playwright/test';
import { COST_CENTRES, inDays, SAM } from '../dev/tenant/sample/company.ts';
import { SCHEDULE } from '../dev/tenant/sample/jobs.ts';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import type { Phone } from './support/phone.ts';
import { sentMessages } from './support/queue.ts';

test.use({ hasTouch: true });

const DAY = inDays(0);
const department = (DepartmentName: string) => ({ DepartmentName, DepartmentID: COST_CENTRES.maintenance.Id });
const job = {
  Id: 57,
  CompanyId: 0,
  CustomerName: 'Acme',
  DueDate: DAY,
  Technician: SAM,
  Sections: {
    7: {
      SectionName: 'Main',
      Departments: { 71: department('Electrical'), 72: department('Plumbing'), 73: department('Gas') },
    },
  },
};
const planned = {
  Id: 900,
  CompanyId: 0,
  EmployeeID: SAM,
  Date: DAY,
  ProjectId: job.Id,
  AssociatedId: 71,
  ScheduleType: SCHEDULE.job,
  MaterialsUsed: [],
  Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, Hours: 2, LabourTypeId: 5, LabourTypeName: 'Normal' }],
};
const scheduleRates = ['Normal', 'Overtime'].map((Name, at) => ({
  Id: at + 5,
  Name,
  CompanyId: 0,
  ShowInMobile: true,
  ActivityOnly: false,
}));

test.beforeEach(async ({ page, openAtWork }) => {
  await page.clock.install({ time: `${DAY}T10:03:20` });
  await openAtWork('Timesheet', { jobs: [job], schedules: [planned], scheduleRates });
});

const records = async (phone: Phone, table: string) => (await phone.table(table)).map(({ record }) => record);

const openPlanned = (page: Page) => page.getByRole('button', { name: /08:00 am - 10:00 am\s+Job #57/ }).click();

/** Chooses an hour in the time picker. It waits until the wheel stands still, or the tap would hit another hour. */
async function turnTo(page: Page, hour: string): Promise<void> {
  const picker = page.locator('app-time-picker');
  const wheel = picker.locator('ion-picker-column').first();
  const middleOf = async (part: Locator) => {
    const { y, height } = (await part.boundingBox())!;
    return y + height / 2;
  };
  const standsOn = (option: Locator) =>
    expect.poll(async () => Math.abs((await middleOf(option)) - (await middleOf(wheel)))).toBeLessThan(2);

  await standsOn(wheel.locator('.option-active'));
  const option = wheel.getByRole('button', { name: hour });
  await option.click();
  await standsOn(option);
  await picker.getByRole('button', { name: 'Done' }).click();
}

/** Drags the handle of a cost centre by parts of the bar's height. The finger moves in small steps, as fingers do. */
async function drag(page: Page, handle: string, ...turns: number[]): Promise<void> {
  const bar = page.locator('page-split-time-modal time-splitcostcentres');
  const { height } = (await bar.boundingBox())!;
  const start = (await bar.getByText(handle, { exact: true }).boundingBox())!;
  const [x, from] = [start.x + start.width / 2, start.y + start.height / 2];
  const browser = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove', y: number) =>
    browser.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] });
  await touch('touchStart', from);
  let y = from;
  for (const turn of turns) {
    const distance = turn * height;
    for (let step = 1; step <= 20; step++) await touch('touchMove', y + (distance * step) / 20);
    y += distance;
  }
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

test('a planned block that took longer is corrected and submitted', async ({ page, phone, tenant }) => {
  await openPlanned(page);
  await expect(page.getByText('Job Times')).toBeVisible();
  await expect(page.getByText('(Job #57)')).toBeVisible();
  await expect(page.getByText('Currently editing')).toBeVisible();
  await expect(button(page, 'Submit')).toBeDisabled();

  await button(page, 'End 10:00 am').click();
  await turnTo(page, '11');
  await expect(button(page, 'End 11:00 am')).toBeVisible();
  await expect(button(page, 'Submit')).toBeDisabled();
  await page.locator('open-block').getByRole('button', { name: 'Done' }).click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Recorded time has been saved.')).toBeVisible();

  await expect.poll(() => sentMessages(tenant)).toHaveLength(1);
  expect(await sentMessages(tenant)).toMatchObject([
    {
      method: 'POST',
      path: expect.stringMatching(/jobCards\/$/),
      body: {
        ProjectID: 57,
        ScheduleType: 3,
        Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 11:00`, LabourType: 5 }],
      },
    },
  ]);
  expect(await records(phone, 'Schedules-TimeSheet')).toMatchObject([
    { tarVEXId: 900, scheduleBlocks: [{ startTimeHHmm: '08:00', endTimeHHmm: '11:00', hours: 3 }] },
  ]);
});

test('a note that is written before the visit outlives the end of the app, is sent without any time, and again with the time that is recorded', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  const reported = async () =>
    (await sentMessages(tenant)).map(({ body }) => [
      body.JobCardDepID,
      body.WorkNotes,
      ...(body.Blocks ?? []).map(({ StartTime, EndTime }: any) => `${StartTime.slice(11)}-${EndTime.slice(11)}`),
    ]);
  await page.clock.setSystemTime(`${DAY}T07:34:00`);
  await openPlanned(page);
  await button(page, 'Work note').click();
  const editor = page.locator('page-worknotes [contenteditable=true]');
  await editor.fill('Ring twice');
  await expect.poll(async () => JSON.stringify(await phone.table('Unsaved-Input'))).toContain('Ring twice');
  await openApp();
  await openPlanned(page);
  await button(page, 'Work note').click();
  await expect(editor).toHaveText('Ring twice');
  await page.locator('page-worknotes').getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.locator('page-worknotes')).toHaveCount(0);
  await expect(button(page, 'Submit')).toBeDisabled();
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/\/timesheet-tabs/);

  await page.clock.setSystemTime(`${DAY}T08:33:00`);
  await page
    .getByRole('button', { name: /^Start, / })
    .first()
    .click();
  await expect(page.getByText(/Recorded time: 0:00:/)).toBeVisible();
  await page.clock.setSystemTime(`${DAY}T09:14:00`);
  await button(page, 'Stop').click();
  await page.locator('open-block').getByRole('button', { name: 'Done' }).click();
  await button(page, 'Submit').click();
  const note = expect.stringContaining('Ring twice');
  await expect.poll(reported).toEqual([
    [71, note],
    [71, note, '08:30-09:15'],
  ]);
});

test('a planned block is split with a finger over three cost centres, two of them new that day', async ({
  page,
  phone,
  tenant,
}) => {
  await openPlanned(page);
  await page.locator('open-block').getByRole('button', { name: 'Done' }).click();
  await button(page, 'More').click();
  await button(page, 'Split time').click();
  const split = page.locator('page-split-time-modal');
  await split.getByText('+ Add cost centre').click();
  for (const name of ['Plumbing', 'Gas'])
    await page.locator('page-cc-selection ion-checkbox', { hasText: name }).click();
  await button(page, 'SELECT').click();
  const shares = split.locator('time-splitcostcentres .percentage');
  await expect(shares).toHaveText(['37.5%', '37.5%', '25.0%']);
  await drag(page, '2.', -0.25);
  await expect(shares).toHaveText(['37.5%', '12.5%', '50.0%']);
  // The second cost centre has only one step left and pushes the first. When the finger comes back to the edge, the
  // second grows.
  await drag(page, '2.', -0.5, 0.375);
  await expect(shares).toHaveText(['12.5%', '25.0%', '62.5%']);
  await drag(page, '3.', -0.25);
  await expect(shares).toHaveText(['12.5%', '25.0%', '62.5%']);

  await split.getByRole('button', { name: 'Work notes' }).last().click();
  await page.locator('page-worknotes [contenteditable=true]').fill('New washer');
  await page.locator('page-worknotes').getByRole('button', { name: 'Save', exact: true }).click();
  await split.getByRole('button', { name: 'Split time', exact: true }).click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Recorded time has been saved.')).toBeVisible();

  const times = (await records(phone, 'Schedules-TimeSheet')).map(({ associatedId, scheduleBlocks }) => [
    associatedId,
    ...scheduleBlocks.map(({ startTimeHHmm, endTimeHHmm }: any) => `${startTimeHHmm}-${endTimeHHmm}`),
  ]);
  expect(times).toEqual([
    [71, '08:00-08:15'],
    [72, '08:15-08:45'],
    [73, '08:45-10:00'],
  ]);
  await expect.poll(() => sentMessages(tenant)).toHaveLength(3);
  expect(
    (await sentMessages(tenant)).map(({ body }) => [body.JobCardDepID, body.Blocks.length, body.WorkNotes]),
  ).toEqual([
    [71, 1, null],
    [72, 1, null],
    [73, 1, expect.stringContaining('New washer')],
  ]);
});

test('time is recorded through a restart, put down to an activity, and sent once there is a signal', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  await button(page, 'Add').click();
  await button(page, 'START RECORDING').click();
  await expect(page.getByText(/Recorded time: 0:00:/)).toBeVisible();
  await page.clock.fastForward('06:00');
  await openApp();
  await button(page, 'Recording').click();
  await expect(page.getByText(/Recorded time: 0:06:/)).toBeVisible();

  await phone.set({ online: false });
  await page.clock.fastForward('10:30');
  await button(page, 'Stop').click();
  await button(page, 'Activity').click();
  await page.getByRole('button', { name: 'Toolbox talk' }).click();
  await page.locator('open-block').getByRole('button', { name: 'Done' }).click();
  await button(page, 'Submit').click();
  const schedule = async () => (await records(phone, 'Schedules-TimeSheet')).filter(({ draft }) => draft);
  await expect.poll(schedule).toMatchObject([
    {
      activityName: 'Toolbox talk',
      tarVEXId: null,
      scheduleBlocks: [{ startTimeHHmm: '10:00', endTimeHHmm: '10:15' }],
    },
  ]);
  await expect.poll(() => phone.table('APIMessages')).toHaveLength(1);
  expect(await sentMessages(tenant)).toEqual([]);

  await phone.set({ online: true });
  await expect.poll(schedule).toEqual([]);
  expect(await sentMessages(tenant)).toMatchObject([{ body: { ScheduleType: SCHEDULE.activity, JobCardDepID: 51 } }]);
  expect((await records(phone, 'Schedules-TimeSheet')).at(-1)).toMatchObject({ tarVEXId: expect.any(Number) });
});

test('a new time block that was left open overnight records the next morning', async ({ page, phone }) => {
  await button(page, 'Add').click();
  await expect(button(page, 'START RECORDING')).toBeVisible();
  await phone.happens('App', 'pause');
  await page.clock.setSystemTime(`${inDays(1)}T07:03:00`);
  await phone.happens('App', 'resume');
  await button(page, 'START RECORDING').click();
  await expect(page.getByText(/Recorded time: 0:00:/)).toBeVisible();
  expect(await records(phone, 'ScheduleBlockTS')).toMatchObject([{ date: inDays(1), startTime: '07:00' }]);
});

test('recorded time outlives the app until it is submitted, and is sent once', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  const notice = page.getByRole('button', { name: /^Recorded time is not submitted yet.*10:/ });
  const finish = () => page.locator('open-block').getByRole('button', { name: 'Done' }).click();
  await button(page, 'Add').click();
  await button(page, 'START RECORDING').click();
  await expect(page.getByText(/Recorded time: 0:00:/)).toBeVisible();
  await page.clock.fastForward('01:00:00');
  await button(page, 'Stop').click();
  await expect.poll(() => phone.table('StoppedRecordings')).toHaveLength(1);

  await openApp();
  await notice.click();
  await expect(page.getByText('Total time: 1:00:00')).toBeVisible();
  await button(page, 'Activity').click();
  await page.getByRole('button', { name: 'Toolbox talk' }).click();
  await finish();
  await expect(button(page, 'Submit')).toBeEnabled();

  // A block that is "Done" survives the end of the app, too.
  await openApp();
  await notice.click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Recorded time has been saved.')).toBeVisible();
  await button(page, 'Go to schedule').click();
  await expect(page.locator('page-agenda-ts').getByRole('heading', { name: 'Toolbox talk' })).toBeVisible();
  await expect(notice).toHaveCount(0);
  await expect.poll(() => sentMessages(tenant)).toHaveLength(1);
  expect(await sentMessages(tenant)).toMatchObject([
    { body: { JobCardDepID: 51, Blocks: [{ StartTime: `${DAY} 10:00`, EndTime: `${DAY} 11:00` }] } },
  ]);
});

test('a recording replaces the planned time from which it was started, even if the app ends meanwhile', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  const leave = async () => {
    await phone.happens('App', 'backButton');
    await expect(page).toHaveURL(/agenda-ts/);
  };
  await page
    .getByRole('button', { name: /^Start, / })
    .first()
    .click();
  await expect(page.getByText('1. Electrical (#71)')).toBeVisible();
  await expect.poll(() => phone.table('ScheduleBlockTS')).toHaveLength(1);
  await leave();
  await page.clock.fastForward('30:00');
  await openApp();
  await button(page, 'Recording').click();
  await button(page, 'Stop').click();
  await expect.poll(() => phone.table('StoppedRecordings')).toHaveLength(1);
  await leave();

  await page.getByRole('button', { name: /^Recorded time is not submitted yet/ }).click();
  await page.locator('open-block').getByRole('button', { name: 'Done' }).click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Recorded time has been saved.')).toBeVisible();
  await expect.poll(() => sentMessages(tenant)).toHaveLength(1);
  expect(await sentMessages(tenant)).toMatchObject([
    { body: { JobCardDepID: 71, Blocks: [{ StartTime: `${DAY} 10:00`, EndTime: `${DAY} 10:30` }] } },
  ]);
});

test('no tap on the way loses what was entered', async ({ page, phone }) => {
  const goBack = () => phone.happens('App', 'backButton');
  await openPlanned(page);
  // The back button closes the window and not the page under it, even while a message shows.
  await page.getByText('+ Add cost centre').click();
  await page.locator('page-cc-selection ion-checkbox', { hasText: 'Electrical' }).click();
  await expect(page.locator('ion-toast')).toBeVisible();
  await goBack();
  await expect(page.locator('page-cc-selection')).toHaveCount(0);

  await page.locator('open-block').getByRole('button', { name: 'Done' }).click();
  await page.locator('schedule-card ion-select').click();
  await expect(page.locator('ion-action-sheet')).toBeVisible();
  await goBack();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);

  await page.locator('schedule-card ion-select').click();
  await page.getByRole('radio', { name: 'Overtime' }).click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  await goBack();
  await expect(page.getByText('You have unsaved changes.')).toBeVisible();
  await button(page, 'Cancel').click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await expect(page.locator('schedule-card')).toContainText('Overtime');

  await goBack();
  await button(page, 'Discard changes').click();
  await expect(page).toHaveURL(/\/timesheet-tabs/);
  expect(await records(phone, 'Schedules-TimeSheet')).toMatchObject([{ scheduleBlocks: [{ labourTypeId: 5 }] }]);
});
