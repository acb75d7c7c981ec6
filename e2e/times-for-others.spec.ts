import type { Page } from '@playwright/test';
import { inDays, PRIYA } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button, expectAgenda } from './support/login.ts';
import { showPage } from './support/menu.ts';

const DAY = inDays(0);
const JOB = 1006;
const COST_CENTRE = 10061;
/** The server's message, word for word, with the blank at the end. */
const OPENED = 'This Job/Quote is currently opened by another user (Read-Only Mode). Please try again later ';

async function confirmVisitWithJack(page: Page): Promise<void> {
  await page.getByRole('button', { name: /08:00 am - 10:00 am/ }).click();
  await tickJack(page);
}

async function tickJack(page: Page): Promise<void> {
  const entered = page.locator('open-block');
  await entered.getByRole('button', { name: 'Add duplicate technician/plant' }).click();
  const window = page.locator('page-emp-plant-cont-selection');
  await window.getByText('Jack Murray').click();
  await window.getByRole('button', { name: 'Done' }).click();
  await entered.getByRole('button', { name: 'Done' }).click();
}

test('the time and the half-typed note of a workmate outlive the end of the app, and are sent once the office has closed the job', async ({
  page,
  phone,
  tenant,
  openApp,
  openAtWork,
}) => {
  const others = page.locator('app-times-for-others');
  await page.clock.install({ time: `${DAY}T14:04:00` });
  await openAtWork('Timesheet');
  const record = async (table: string, field: string) =>
    (await phone.table(table)).map(({ record }) => record).find(one => one[field] === JOB);
  const openOthers = async () => {
    await showPage(page, '/project-times', {
      projectInfo: await record('Jobs-TimeSheet', 'tarVEXId'),
      schedule: await record('Schedules-TimeSheet', 'projectId'),
    });
    await button(page, 'Other Technician & Plant Times').click();
  };
  await openOthers();
  // Priya is planned there, too, but has no recorded time.
  await expect(others).toContainText('No times added.');

  await button(page, 'Add technician/plant').click();
  await page.locator('page-emp-plant-cont-selection').getByText('Jack Murray').click();
  await expect(others.getByRole('button', { name: 'Submit' })).toBeDisabled();
  await button(page, 'Done').click();

  const editor = page.locator('page-worknotes [contenteditable=true]');
  await others.getByRole('button', { name: 'Work notes' }).click();
  await editor.fill('Held the ladder');
  await expect.poll(async () => JSON.stringify(await phone.table('Unsaved-Input'))).toContain('Held the ladder');
  await openApp();
  await expectAgenda(page, 'Timesheet');
  await openOthers();
  await expect(others).toContainText('Jack Murray');
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await others.getByRole('button', { name: 'Work notes' }).click();
  await expect(editor).toHaveText('Held the ladder');
  await button(page, 'Save').click();

  await tenant.answer({ method: 'POST', path: 'jobCards', status: 423, body: { _metadata: { description: OPENED } } });
  await button(page, 'Submit').click();
  await expect(page.getByText('Someone has this job open in tarVEX. Please try again.')).toBeVisible();
  await expect(others.locator('ion-card')).toHaveText([/Jack Murray/]);
  // The message stays on the screen, but doesn't cover the button.
  await button(page, 'Submit').click();
  await expect(page.getByText('Submitted successfully to tarVEX.')).toBeVisible();
  await expect(others).toHaveCount(0);

  const sent = await tenant.requests({ method: 'POST', path: 'jobCards' });
  const jack = {
    AssociateID: COST_CENTRE,
    JobCardDate: DAY,
    JobCardDepID: COST_CENTRE,
    ProjectID: JOB,
    ScheduleType: 3,
    WorkNotes: expect.stringContaining('Held the ladder'),
    EmployeeID: 23,
    Blocks: [{ StartTime: `${DAY} 14:00`, EndTime: `${DAY} 14:15`, LabourType: 31 }],
  };
  expect(sent.map(({ body }) => body)).toEqual([{ OtherTechsData: [jack] }, { OtherTechsData: [jack] }]);
  const times = (await tenant.state())['schedules'].filter(({ AssociatedId }: any) => AssociatedId === COST_CENTRE);
  expect(times.find(({ EmployeeID }: any) => EmployeeID === PRIYA).Blocks).toHaveLength(1);
});

test('when the technician discards time, a workmate keeps the same time, and the notice leads to it', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await page.clock.install({ time: `${DAY}T10:03:00` });
  await openAtWork('Timesheet', harbourCafe());
  await confirmVisitWithJack(page);
  await button(page, 'Submit').click();
  await button(page, 'Go to schedule').click();
  const reported = async () => {
    const { schedules } = await tenant.state();
    const hasTime = ({ Blocks }: any) => Blocks.some(({ IsJobCard }: any) => IsJobCard);
    return schedules.filter(hasTime).map(({ EmployeeID, ProjectId }: any) => [EmployeeID, ProjectId]);
  };
  await expect.poll(reported).toHaveLength(2);

  await page.getByRole('tab', { name: 'Times' }).click();
  const block = page.locator('page-times .block').filter({ hasText: `#${HARBOUR_CAFE}` });
  await block.getByRole('button', { name: 'Discard' }).click();
  const alert = page.locator('ion-alert');
  await alert.getByRole('button', { name: 'Discard' }).click();
  await expect(alert).toContainText('08:00 am - 10:00 am: Jack Murray');
  await expect.poll(reported).toEqual([[23, HARBOUR_CAFE]]);
  await phone.set({ online: false });
  await alert.getByRole('button', { name: 'Edit times' }).click();
  await expect(page.getByText('To complete this action you must be online')).toBeVisible();
  await phone.set({ online: true });
  await alert.getByRole('button', { name: 'Edit times' }).click();
  await expect(page.locator('app-times-for-others ion-card')).toHaveText([/Jack Murray.*08:00 am.*10:00 am/]);
});

test('time that a workmate has on two cost centres can be corrected on both', async ({ page, phone, openAtWork }) => {
  const entered = page.locator('open-block');
  const alert = page.locator('ion-alert');
  await page.clock.install({ time: `${DAY}T12:40:00` });
  await openAtWork('Timesheet');
  await page.locator('agenda-card').filter({ hasText: '#1005' }).locator('.work').click();
  await entered.getByRole('button', { name: 'Add cost centre' }).click();
  await page.locator('page-cc-selection').getByText('Plumbing maintenance').click();
  await page.locator('page-cc-selection').getByRole('button', { name: 'SELECT' }).click();
  await tickJack(page);
  await button(page, 'Submit').click();
  await expect(page.getByText('Recorded time has been saved.')).toBeVisible();
  await expect.poll(() => phone.table('APIMessages')).toEqual([]);
  await button(page, 'Add time for this Job').click();

  // It rained: nobody has worked there.
  const discard = page.locator('schedule-card').getByRole('button', { name: 'Discard' });
  for (const left of [1, 0]) {
    await discard.first().click();
    await alert.getByRole('button', { name: 'Discard' }).click();
    await expect(discard).toHaveCount(left);
  }
  await button(page, 'Submit').click();
  for (const costCentre of ['Drainage', 'Plumbing maintenance']) {
    await expect(alert).toContainText('Jack Murray');
    await alert.getByRole('button', { name: 'Edit times' }).click();
    await expect(page.locator('app-times-for-others').last()).toContainText(costCentre);
  }
});

test('the time of a workmate can be corrected while it is still on its way', async ({ page, tenant, openAtWork }) => {
  const others = page.locator('app-times-for-others');
  const picker = page.locator('app-time-picker');
  await page.clock.install({ time: `${DAY}T10:03:00` });
  await openAtWork('Timesheet', harbourCafe());
  await confirmVisitWithJack(page);
  await tenant.answer({ method: 'POST', path: 'jobCards', times: 2, delay: 3000 });
  await button(page, 'Submit').click();
  await button(page, 'Add time for this Job').click();

  await button(page, 'Other Technician & Plant Times').click();
  await others.getByRole('button', { name: 'Stop 10:00 am' }).click();
  const nine = picker.locator('ion-picker-column-option').filter({ hasText: /^9$/ });
  await expect(async () => {
    await nine.click();
    await expect(nine).toHaveClass(/option-active/, { timeout: 1000 });
  }).toPass();
  await picker.getByRole('button', { name: 'Done' }).click();
  await others.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Submitted successfully to tarVEX.')).toBeVisible();

  const { schedules } = await tenant.state();
  const jack = schedules.find(({ EmployeeID }: any) => EmployeeID === 23);
  const recorded = jack.Blocks.filter(({ IsJobCard }: any) => IsJobCard);
  expect(recorded.map(({ StartTime, EndTime }: any) => [StartTime, EndTime])).toEqual([
    [`${DAY} 08:00`, `${DAY} 09:00`],
  ]);
});
