import type { Page } from '@playwright/test';
import { SAM, inDays } from '../dev/tenant/sample/company.ts';
import { DOUBLE_TAP } from '../src/app/base/basics/double-tap.ts';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { planned } from './support/planned.ts';
import type { Tenant } from './support/tenant.ts';

const agendaOf = (page: Page) => page.locator('page-agenda-ts');
const listed = (page: Page) => agendaOf(page).locator('list-timeline').first().locator('list-timeline-item');
const at = (page: Page, time: string) => page.clock.setFixedTime(`${inDays(0)}T${time}`);

async function startDay(page: Page, openAtWork: (module: 'Timesheet') => Promise<void>): Promise<void> {
  await openAtWork('Timesheet');
  await expect(listed(page).first()).toBeVisible();
}

/** Makes the work that was planned until 9:30 count as reported, and refreshes the agenda. */
async function reportMorning(page: Page, tenant: Tenant): Promise<void> {
  const { schedules } = await tenant.state();
  for (const { Date, Blocks } of schedules)
    if (Date === inDays(0) && Blocks[0].StartTime < `${Date} 09:30`) Blocks.push({ ...Blocks[0], IsJobCard: true });
  await tenant.reset({ schedules });
  await pullDown(page);
  await expect(page.locator('ion-loading')).toHaveCount(0);
}

async function pullDown(page: Page): Promise<void> {
  // The last tap may have scrolled the page, and only a page that is at its top can be pulled down.
  await expect(agendaOf(page).locator('ion-content [part=scroll]')).toHaveJSProperty('scrollTop', 0);
  await page.mouse.move(200, 300);
  await page.mouse.down();
  await page.mouse.move(200, 600, { steps: 10 });
  await page.mouse.up();
}

test('the phone lies overnight, and in the morning shows the new day with what the office has planned since', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await at(page, '17:00');
  await startDay(page, openAtWork);
  const { schedules } = await tenant.state();
  const job = schedules.find(({ ProjectId }: { ProjectId: number }) => ProjectId === 1004);
  const [block] = job.Blocks;
  const Blocks = [{ ...block, StartTime: `${inDays(1)} 07:15`, EndTime: `${inDays(1)} 08:15` }];
  await tenant.reset({ schedules: [{ ...job, Id: 6020, Date: inDays(1), Blocks }] });

  await page.clock.setFixedTime(`${inDays(1)}T06:50`);
  await phone.happens('App', 'resume');
  await expect(listed(page)).toHaveText([/07:15 am - 08:15 am.*Job #1004/]);
  await expect(button(page, 'Clock on')).toBeVisible();
});

test('the plumber sees his day, clocks on, and pulls down the job that the office has just put in', async ({
  page,
  tenant,
  openAtWork,
}) => {
  await at(page, '06:58');
  await startDay(page, openAtWork);
  await expect(listed(page)).toHaveText([
    /07:00 am - 07:30 am.*Activity.*Toolbox talk/,
    /07:30 am - 09:30 am.*Job #1004.*Ellen Walsh.*8 Jacaranda Street/,
    /10:00 am.*Job #1005/,
    /01:30 pm.*Job #1006/,
    /03:30 pm.*Quote #2001/,
  ]);
  await expect(agendaOf(page).locator('list-timeline').nth(1)).toHaveText(/Assigned to you.*Due .*Job #1007/);

  await button(page, 'Clock on').click();
  await expect(button(page, 'Clock off')).toBeVisible();
  await expect(button(page, 'Clock on')).toHaveCount(0);
  await expect
    .poll(async () => (await tenant.state())['clockTimes'])
    .toMatchObject([{ EmployeeID: SAM, ClockOnTime: `${inDays(0)} 06:58:00` }]);

  await tenant.reset({ schedules: { 6007: planned(6007, [1007, 10071], ['09:30', '10:00']) } });
  await pullDown(page);
  await expect(listed(page).nth(2)).toHaveText(/09:30 am - 10:00 am.*Job #1007.*Gumtree/);
  await expect(agendaOf(page).getByText('Assigned to you')).toHaveCount(0);
  await expect(page.locator('ion-loading')).toHaveCount(0);

  await listed(page)
    .nth(2)
    .getByRole('button', { name: /Gumtree/ })
    .click();
  await expect(page).toHaveURL(/project-times/);
});

test('a clock-off can be undone, and the technician is asked about a gap in the day', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  const clockOff = async () => {
    await button(page, 'Clock off').click();
    // The app ignores another tap so soon.
    await page.waitForTimeout(DOUBLE_TAP);
  };
  await at(page, '07:00:20');
  await startDay(page, openAtWork);
  await reportMorning(page, tenant);
  await button(page, 'Clock on').click();
  await at(page, '09:30:10');
  await clockOff();
  const agenda = agendaOf(page);
  await expect(agenda).toHaveText(/Clock off time - 09:30 am.*Total time: 2.5 hrs.*Clocked hours: 2:29:50 hrs/);
  await button(page, 'Undo clock off').click();

  await at(page, '10:00:00');
  await clockOff();
  const warning = page.locator('page-clock-off-warning');
  await expect(warning).toHaveText(/Clock off time - 10:00 am.*Total time: 2.5 hrs.*Clocked hours: 2:59:40 hrs/);
  await expect(warning.locator('ion-item')).toHaveText([/Record all as/, /09:30 am - 10:00 am.*Record as/]);
  await button(page, "Don't clock off").click();
  await clockOff();
  // Whoever leaves without an answer stays clocked on, too.
  await expect(button(page, 'Clock off anyway')).toBeVisible();
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/agenda-ts/);
  await clockOff();
  await at(page, '10:02:00');
  await button(page, 'Clock off anyway').click();
  await expect(agenda).toHaveText(/Clock off time - 10:00 am.*Total time: 2.5 hrs.*Clocked hours: 2:59:40 hrs/);
  await expect(button(page, 'Undo clock off')).toHaveCount(0);

  const day = inDays(0);
  const clockedOff = (...times: string[]) => times.map(time => ({ ClockOffTime: `${day}${time}` }));
  await expect
    .poll(async () => (await tenant.state())['clockTimes'])
    .toMatchObject([
      { ClockOnTime: `${day} 07:00:20` },
      ...clockedOff(' 09:30:10', ' 09:30:10', '', ' 10:00:00', '', ' 10:00:00', '', ' 10:00:00', ' 10:00:00'),
    ]);
});

test('the technician is clocked off once every gap in the day is recorded', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await at(page, '06:30:00');
  await startDay(page, openAtWork);
  await button(page, 'Clock on').click();
  await at(page, '10:00:00');
  await button(page, 'Clock off').click();

  const gaps = page.locator('page-clock-off-warning ion-item').filter({ hasText: 'Record as' });
  const done = page.locator('open-block').getByRole('button', { name: 'Done' });
  const recordAs = async (activity: string) => {
    await gaps.first().click();
    await page.locator('page-schedule-block ion-item').filter({ hasText: 'Activity' }).click();
    await page.locator('page-project-search ion-item').filter({ hasText: activity }).click();
    await expect(done).toBeVisible();
  };
  // He chooses the wrong activity, discards it and goes back to the page, which still asks for the gap.
  await recordAs('Toolbox talk');
  await page.locator('open-block').getByLabel('Discard').click();
  await page.locator('ion-alert').getByRole('button', { name: 'Discard' }).click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await phone.happens('App', 'backButton');
  // Planned visits in the gap are confirmed with "Done".
  for (const visit of ['Toolbox talk', 'Ellen Walsh']) {
    await page.locator('page-clock-off-warning ion-item').filter({ hasText: visit }).click();
    await page.locator('open-block').getByRole('button', { name: 'Done' }).click();
    await button(page, 'Submit').click();
  }
  for (const gap of ['06:30 am - 07:00 am', '09:30 am - 10:00 am']) {
    await expect(gaps.first()).toContainText(gap);
    await recordAs('Vehicle service');
    await done.click();
    await button(page, 'Submit').click();
  }
  await expect(agendaOf(page)).toHaveText(/Clock off time - 10:00 am.*Total time: 3.5 hrs.*Clocked hours: 3:30:00 hrs/);
  const isVehicleService = (schedule: any) => schedule['AssociatedId'] === 52;
  await expect.poll(async () => (await tenant.state())['schedules'].find(isVehicleService)?.Blocks.length).toBe(4);
});
