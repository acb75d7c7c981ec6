import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, harbourCafe, HOT_WATER, STATUS, TRAVEL_RATE } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';

const agendaOf = (page: Page) => page.locator('page-service-agenda');
const cards = (page: Page) => agendaOf(page).locator('list-timeline-item');
const at = (page: Page, time: string, day = DAY) => page.clock.setFixedTime(`${day}T${time}`);

/** Another day of this month, which the calendar shows when it opens. */
const OTHER_DAY = `${DAY.slice(0, 8)}${DAY.endsWith('15') ? 16 : 15}`;

function company() {
  const cafe = harbourCafe();
  const [schedule] = cafe.schedules;
  const [block] = schedule.Blocks;
  const Blocks = [{ ...block, StartTime: `${OTHER_DAY} 09:00`, EndTime: `${OTHER_DAY} 10:00` }];
  return { ...cafe, schedules: [...cafe.schedules, { ...schedule, Id: 7002, Date: OTHER_DAY, Blocks }] };
}

test.describe('the day of a plumber with two jobs', () => {
  test.beforeEach(async ({ page, openAtWork }) => {
    await at(page, '07:50');
    await openAtWork('Service', company());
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
    await panel.locator('ion-segment-button').filter({ hasText: 'Contacts' }).click();
    await expect(panel).toHaveText(/Site contact.*Ann Lee.*Email/);
    await panel.locator('ion-segment-button').filter({ hasText: 'About' }).click();
    await button(page, 'Start travel & navigate').click();

    await expect(panel).toHaveCount(0);
    await expect(button(page, 'Go to running time block')).toBeVisible();
    const [running] = await phone.table('ScheduleBlockTS');
    expect(running.record).toMatchObject({ mobileStatus: 'Travelling', labourTypeId: TRAVEL_RATE });
    const [{ options }] = await phone.calls('AppLauncher', 'openUrl');
    expect(decodeURIComponent((options as { url: string }).url)).toContain('2 Market Place');
    const statusLogs = () => tenant.requests({ path: 'mobileStatusLogs' });
    await expect.poll(statusLogs).toMatchObject([{ body: { MobileStatusID: STATUS.travelling } }]);

    await button(page, 'Go to running time block').click();
    await expect(page).toHaveURL(/service-job-cards\/501/);
  });

  test('the agenda of another day asks for which day a job is opened', async ({ page, phone }) => {
    await agendaOf(page).locator('app-datepicker-button ion-button').first().click();
    const [month, number] = OTHER_DAY.slice(5).split('-').map(Number);
    // A click of Playwright's own may scroll the calendar to another month first.
    await page.locator(`ion-datetime [data-month="${month}"][data-day="${number}"]`).dispatchEvent('click');
    await expect(cards(page)).toHaveText([/Harbour Cafe/]);
    await openCard(page, HARBOUR_CAFE);
    await expect(page.locator('ion-action-sheet')).toHaveText(/Open job for...Today.*Cancel/);
    await button(page, 'Cancel').click();
    await expect(page.locator('ion-action-sheet')).toHaveCount(0);
    await openCard(page, HARBOUR_CAFE);
    await button(page, 'Today').click();
    await expect(page).toHaveURL(/service-job-cards\/501/);
    await phone.happens('App', 'backButton');
    await expect(cards(page)).toHaveCount(2);
  });

  test('a swipe from the edge opens the menu on the agenda, but not on a job card', async ({ page }) => {
    const menu = page.locator('ion-menu');
    const swipe = async () => {
      await page.mouse.move(4, 400);
      await page.mouse.down();
      await page.mouse.move(320, 400, { steps: 10 });
      await page.mouse.up();
    };
    await openCard(page, HARBOUR_CAFE);
    await expect(menu).not.toHaveClass(/menu-enabled/);
    await swipe();
    await expect(menu).toBeHidden();
    await page.goBack();
    await expect(menu).toHaveClass(/menu-enabled/);
    await swipe();
    await expect(menu).toBeVisible();
  });

  test('"+" leads to what he may add or look for', async ({ page, phone }) => {
    // Tests outside this repository find the parts of the agenda by these ids.
    const ids = agendaOf(page).locator('[data-testid]');
    const read = () => ids.evaluateAll(all => all.map(one => one.getAttribute('data-testid')));
    // The button "Refresh" appears after the first refresh.
    await expect
      .poll(read)
      .toEqual([
        'Service_Main_Menu',
        'Date_Change',
        'serviceRefresh',
        'Scheduled_To_You_Service',
        ...[HARBOUR_CAFE, HOT_WATER].flatMap(id => [
          `Open_Project_${id}`,
          `Start_And_End_Time_Project_${id}`,
          `Job_${id}`,
        ]),
        'Plus',
        'Activity',
        'New_Job',
        'New_Quote',
        'Find_A_Job',
        'Find_A_Quote',
      ]);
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
    await expect(page.getByText(/you must be online/).first()).toBeVisible();
  });

  test('a card with a note that is not saved opens by itself when the phone loads the app again', async ({
    page,
    phone,
  }) => {
    await openCard(page, HARBOUR_CAFE);
    await button(page, 'START WORK').click();
    await page.getByText('Work completed').click();
    await page.locator('page-worknotes [contenteditable=true]').fill('New washer');
    await page.locator('page-worknotes').getByRole('button', { name: 'Save', exact: true }).click();
    await expect.poll(() => phone.table('Running-Project')).toHaveLength(1);

    await page.reload();
    const card = page.locator('page-service-job-cards');
    await expect(card).toContainText('New washer');
    await card.getByRole('button', { name: 'Back' }).click();
    await button(page, 'Discard changes?').click();
    await openCard(page, HARBOUR_CAFE);
    await expect(card).toContainText('Work Start');
    await expect(card).not.toContainText('New washer');
  });
});

test('a planned activity that went as planned is confirmed with one tap, and nothing else is reported', async ({
  page,
  tenant,
  openAtWork,
}) => {
  await at(page, '16:30');
  await openAtWork('Service');
  await cards(page).filter({ hasText: 'Toolbox talk' }).getByText('Toolbox talk').click();
  await button(page, 'Done').click();
  await button(page, 'Submit').click();
  await expect(cards(page).first()).toBeVisible();
  const recorded = async () =>
    (await tenant.state())['schedules'].flatMap(({ Date, AssociatedId, Blocks }: any) =>
      Date === DAY && Blocks.some(({ IsJobCard }: any) => IsJobCard) ? AssociatedId : [],
    );
  await expect.poll(recorded).toEqual([51]);
});
