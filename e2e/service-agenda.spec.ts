import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { DAY, HARBOUR_CAFE, harbourCafe, HOT_WATER, STATUS, TRAVEL_RATE } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';

const agendaOf = (page: Page) => page.locator('page-service-agenda');
const cards = (page: Page) => agendaOf(page).locator('list-timeline-item');
const cardOf = (page: Page, customer: string) => cards(page).filter({ hasText: customer });
const open = (page: Page, customer: string) =>
  cardOf(page, customer)
    .getByRole('button', { name: new RegExp(customer) })
    .click();
const at = (page: Page, time: string, day = DAY) => page.clock.setFixedTime(`${day}T${time}`);

test.describe('the day of a plumber with two jobs', () => {
  test.beforeEach(async ({ page, openAtWork }) => {
    await at(page, '07:50');
    await openAtWork('Service', harbourCafe());
    await expect(cards(page)).toHaveCount(2);
  });

  test('he looks up what is to be done, and drives there', async ({ page, phone, tenant }) => {
    await expect(cards(page)).toHaveText([
      /08:00 am - 10:00 am.*Job #1001.*Harbour Cafe.*2 Market Place/,
      /11:00 am - 01:00 pm.*Job #1004.*Ellen Walsh/,
    ]);
    await button(page, `About, Job #${HARBOUR_CAFE}`).click();
    const panel = page.locator('agenda-info');
    await expect(panel).toHaveText(/Mobile status: *Not Started.*Two valves behind the coffee machine drip/);
    await panel.getByText('Contacts').click();
    await expect(panel).toHaveText(/Site contact.*Ann Lee.*Email/);
    await panel.getByText('About').click();
    await button(page, 'Start travel & navigate').click();

    await expect(panel).toHaveCount(0);
    await expect(button(page, 'Go to running time block')).toBeVisible();
    const [running] = await phone.table('ScheduleBlockTS');
    expect(running).toMatchObject({ mobileStatus: 'Travelling', labourTypeId: TRAVEL_RATE });
    const [{ options }] = await phone.calls('AppLauncher', 'openUrl');
    expect(decodeURIComponent((options as { url: string }).url)).toContain('2 Market Place');
    const statusLogs = () => tenant.requests({ path: 'mobileStatusLogs' });
    await expect.poll(statusLogs).toMatchObject([{ body: { MobileStatusID: STATUS.travelling } }]);

    await button(page, 'Go to running time block').click();
    await expect(page).toHaveURL(/service-job-cards\/501/);
  });

  test('on another day he says for which one he opens a job', async ({ page, phone, tenant }) => {
    // In the month that the calendar opens on.
    const date = `${DAY.slice(0, 8)}${DAY.endsWith('15') ? 16 : 15}`;
    const [schedule] = harbourCafe().schedules;
    const [block] = schedule.Blocks;
    const Blocks = [{ ...block, StartTime: `${date} 09:00`, EndTime: `${date} 10:00` }];
    await tenant.reset({ schedules: { 7002: { ...schedule, Id: 7002, Date: date, Blocks } } });
    await agendaOf(page).locator('app-datepicker-button ion-button').first().click();
    // On a calendar that still moves, Playwright scrolls to another month.
    await button(page, 'Close').click({ trial: true });
    const [month, number] = date.slice(5).split('-').map(Number);
    await page.locator(`ion-datetime [data-month="${month}"][data-day="${number}"]`).click();
    await expect(cards(page)).toHaveText([/Harbour Cafe/]);
    await open(page, 'Harbour Cafe');
    await expect(page.locator('ion-action-sheet')).toHaveText(/Open job for...Today.*Cancel/);
    await button(page, 'Cancel').click();
    await open(page, 'Harbour Cafe');
    await button(page, 'Today').click();
    await expect(page).toHaveURL(/service-job-cards\/501/);
    await phone.happens('App', 'backButton');
    await expect(cards(page)).toHaveCount(2);
  });

  test('"+" leads to what he may add or look for', async ({ page, phone }) => {
    await button(page, 'Add').click();
    await expect(agendaOf(page).locator('ion-fab-list ion-button')).toHaveText([
      '+ ACTIVITY',
      '+ NEW JOB',
      '+ NEW QUOTE',
      'FIND A JOB',
      'FIND A QUOTE',
    ]);
    await button(page, 'FIND A JOB').click();
    await page
      .locator('page-project-search ion-item')
      .filter({ hasText: `${HOT_WATER}` })
      .click();
    await expect(page).toHaveURL(/service-job-cards\/531/);
    await phone.happens('App', 'backButton');
    await phone.happens('App', 'backButton');
    await expect(page).toHaveURL(/service-agenda/);

    await phone.set({ online: false });
    await button(page, 'Add').click();
    await button(page, '+ NEW JOB').click();
    await expect(page.locator('ion-toast')).toHaveText(/you must be online/);
  });
});
