import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from '@playwright/test';
import type { AxeResults } from 'axe-core';
import { inDays } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { button, field, startWork } from './support/login.ts';
import { showPage } from './support/menu.ts';
import { planned } from './support/planned.ts';
import { openProjectPage } from './support/project-pages.ts';
import { acme, gold, openMemberships, present } from './support/sales.ts';

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

const JOB = 1004;

/**
 * Fails for whatever a screen reader can't name, is hard to read in the sun, or is too small for a thumb in a glove.
 */
async function check(page: Page, name: string): Promise<void> {
  await page.waitForTimeout(500);
  // Waits until nothing moves: what still fades in is hard to read, and a window gets its name only when it is open.
  // Spinners never stop, so they don't count.
  await page.waitForFunction(() => {
    const isMoving = ({ playState, effect }: Animation) =>
      playState === 'running' && effect?.getComputedTiming().endTime !== Infinity;
    const overlays = [...document.querySelectorAll('ion-modal, ion-popover, ion-toast')];
    const places = [document, ...overlays.flatMap(({ shadowRoot }) => shadowRoot ?? [])];
    const isBusy = !!document.querySelector('ion-loading, .ion-page-invisible');
    return !isBusy && !places.some(place => place.getAnimations().some(isMoving));
  });
  const { violations }: AxeResults = await page.evaluate(() => {
    const { axe } = window as any;
    const options = { minSize: 44, minOffset: 44 };
    axe.configure({
      checks: [
        { id: 'target-size', options },
        { id: 'target-offset', options },
      ],
    });
    const isOn = (enabled: boolean, ...rules: string[]) => Object.fromEntries(rules.map(rule => [rule, { enabled }]));
    return axe.run(
      // The button around an icon has the name.
      { exclude: ['ion-button > ion-icon', 'ion-fab-button > ion-icon', 'ion-tab-button > ion-icon'] },
      {
        resultTypes: ['violations'],
        runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
        rules: {
          ...isOn(true, 'aria-dialog-name', 'empty-heading', 'heading-order', 'page-has-heading-one'),
          // Off, because the text follows the phone's text size instead of a zoom, and because Ionic's lists also hold
          // groups.
          ...isOn(false, 'meta-viewport', 'aria-required-children'),
          // The days of the chart show a letter, but their name is the date.
          ...isOn(false, 'label-content-name-mismatch'),
        },
      },
    );
  });
  const found = violations.flatMap(({ id, nodes }) =>
    nodes.map(({ target, failureSummary }) => `${id}: ${target.flat().join(' ')}\n${failureSummary}`),
  );
  expect.soft(found, name).toEqual([]);
}

/** The visible page or window of this kind. The page before it stays hidden behind it. */
const opened = (page: Page, selector: string) => page.locator(selector).filter({ visible: true });

async function checkOpened(page: Page, selector: string): Promise<void> {
  await opened(page, selector).waitFor();
  await check(page, selector);
}

test.beforeEach(async ({ page }) => {
  await page.addInitScript(AXE);
  await page.clock.install({ time: `${inDays(0)}T09:12:00` });
});

test('a day in Timesheet is accessible', async ({ page, openAtWork }) => {
  test.setTimeout(180_000);
  await openAtWork('Timesheet', { schedules: { 6007: planned(6007, [1007, 10071], ['14:00', '16:00']) } });
  await page.locator('list-timeline-item').first().waitFor();
  await check(page, 'agenda');
  await button(page, 'Contacts, Job #1004').click();
  await check(page, 'contacts');
  await page.mouse.click(5, 5);
  await page.getByText('You have low stock levels').click();
  await check(page, 'low stock levels');
  await button(page, 'Done').click();
  await button(page, 'Clock on').click();
  await expect(page.getByText(/Clocked on: 09:1\d am/)).toBeVisible();

  await expect(page.locator('ion-toast')).toHaveCount(0);
  await button(page, 'Start, Job #1004').click();
  await button(page, 'Stop').waitFor();
  await check(page, 'recording');
  await button(page, 'Stop').click();
  await check(page, 'stopped');
  await button(page, 'Done').click();
  await page.getByRole('button', { name: /Ellen Walsh/ }).click();
  await check(page, 'done, with the details of the job');
  await button(page, 'Submit').click();
  await button(page, 'Go to schedule').waitFor();
  await check(page, 'submitted');
  await button(page, 'Go to schedule').click();

  await page.getByRole('tab', { name: 'Times' }).click();
  await button(page, 'Time report').first().click();
  await check(page, 'times');
  await button(page, 'Conflicting times').first().click();
  await check(page, 'conflicts');
  await button(page, 'back').click();
  await page.clock.fastForward('03:00:00');
  await button(page, 'Clock off').click();
  await expect(page).toHaveURL(/clock-off-warning/);
  await check(page, 'clock-off');
});

test('the agenda of Service is accessible', async ({ page, openAtWork }) => {
  await openAtWork();
  await button(page, 'About, Job #1004').click();
  await check(page, 'about a job');
  await page.locator('ion-segment-button').filter({ hasText: 'Contacts' }).click();
  await check(page, 'contacts of a job');
  await page.mouse.click(5, 5);
  await check(page, 'service agenda');
  await button(page, 'Add').click();
  await check(page, 'what can be added');
});

test('the login, the settings and the search are accessible', async ({ page, tenant, openApp }) => {
  test.setTimeout(180_000);
  await openApp();
  await field(page, 'Username').waitFor();
  await check(page, 'login');
  await startWork(page, tenant, 'Timesheet');
  const pages: [address: string, params?: object][] = [
    ['change-domain'],
    ['reset-password'],
    ['default-module-selection'],
    ['schedule-block'],
    [`project-search/${Date.now()}`, { projectType: 'job', companyId: 0, currentModule: 'TS' }],
    ['Settings'],
    ['ContactPage'],
    ['notifications-list-page'],
    ['gallery'],
  ];
  for (const [address, params] of pages) {
    await showPage(page, `/${address}`, params);
    await page.waitForTimeout(1000);
    await check(page, address);
  }
});

test('a job card is accessible until it is signed', async ({ page, openAtWork }) => {
  await openAtWork();
  await openCard(page, JOB);
  await page.getByText('Job overview').click();
  await checkOpened(page, 'page-service-job-overview');
  await button(page, 'Back').click();
  await button(page, 'START WORK').click();
  await opened(page, 'page-service-job-cards').getByText('Work Start').waitFor();
  await check(page, 'a card that is worked on');
  await opened(page, 'page-service-job-cards').getByText('Work completed').click();
  await checkOpened(page, 'page-worknotes');
  await page.locator('page-worknotes').getByRole('button', { name: 'Save', exact: true }).click();
  await page.locator('stock-material td button').first().click();
  await checkOpened(page, 'page-materials-item-multiple-storage');
  await button(page, 'Done').click();
  await button(page, 'Review and finish').click();
  await page.getByRole('switch', { name: 'Email job card' }).click();
  await checkOpened(page, 'page-service-job-cards-review');
  await button(page, 'Add email addresses').click();
  await checkOpened(page, 'page-email-selection');
  await button(page, 'Done').click();
  await button(page, 'Select customer').click();
  await checkOpened(page, 'page-jobcard-review-customer-selection-page');
  await button(page, 'Cancel').click();
  await button(page, 'Customer sign-off').click();
  await checkOpened(page, 'page-signature');
});

test('the pages that create a job are accessible', async ({ page, openAtWork }) => {
  const found = (selector: string) => opened(page, selector).locator('search-results ion-item').first();
  await openAtWork();
  await showPage(page, '/job-creation', { isQuote: false });
  await checkOpened(page, 'app-job-creation');
  await page.locator('app-job-creation').getByText('Customer').click();
  await found('page-customers').waitFor();
  await check(page, 'customers');
  await button(page, 'New customer').click();
  await checkOpened(page, 'page-new-customer');
  await button(page, 'Back').click();
  await found('page-customers').click();
  await checkOpened(page, 'page-customer');
  await button(page, 'Add').click();
  await page.getByRole('listitem').filter({ hasText: 'Site' }).getByRole('button', { name: 'Choose' }).click();
  await found('page-sites').waitFor();
  await check(page, 'sites');
  await button(page, 'New site').click();
  await checkOpened(page, 'page-new-site');
  await button(page, 'Back').click();
  await found('page-sites').click();
  await checkOpened(page, 'page-site');
  await page.locator('page-site').getByRole('button', { name: 'Add', exact: true }).click();
  await page.locator('app-job-creation').getByRole('button', { name: 'Add', exact: true }).click();
  await checkOpened(page, 'app-add-costcenter');
  await button(page, 'Change').click();
  await checkOpened(page, 'page-costcentreselection');
  await page.getByRole('radio').first().click();
  await button(page, 'DONE').click();
  await button(page, 'Create').waitFor();
  await check(page, 'a job that can be created');
});

test('the tasks and files of a job are accessible', async ({ page, openAtWork }) => {
  await openAtWork();
  await openProjectPage(page, '/task-list', JOB);
  await button(page, 'Job Tasks').click();
  await checkOpened(page, 'app-task-list');
  await page.locator('task-row').first().click();
  await checkOpened(page, 'app-task-details');
  await button(page, 'Back').click();
  await button(page, '+ NEW TASK').click();
  await checkOpened(page, 'task-create');
  await button(page, 'Choose technicians').click();
  await checkOpened(page, 'page-emp-plant-cont-selection');
  await button(page, 'Done').click();
  const image = { displayImagePrefix: 'data:image/png;base64,', base64: '' };
  const pages: [address: string, params?: object][] = [
    ['site-history'],
    ['notes-multiple', { schedule: {}, page: '' }],
    ['attachments-list'],
    ['common-attachments', { type: 'jobs', tarVEXId: JOB, isEditable: true }],
    ['other-technicians', { technicianNames: ['Ann Lee'] }],
    ['attachments', { attachments: [{ name: 'leak.jpg', image }] }],
    ['view-image', { uri: '' }],
  ];
  for (const [address, params] of pages) {
    await openProjectPage(page, `/${address}`, JOB, params);
    await check(page, address);
  }
});

test('the times for others and the data errors are accessible', async ({ page, phone, tenant, openAtWork }) => {
  await openAtWork('Timesheet');
  await tenant.answer({ method: 'POST', path: 'clockOnOff', status: 422, times: 2 });
  await button(page, 'Clock on').click();
  await button(page, 'Data errors').click();
  await page.clock.fastForward(10_000);
  await button(page, 'Retry').waitFor();
  await checkOpened(page, 'page-sync-error');
  await button(page, 'Close').last().click();

  const record = async (table: string, field: string) =>
    (await phone.table(table)).map(({ record }) => record).find(one => one[field] === 1006);
  await showPage(page, '/project-times', {
    projectInfo: await record('Jobs-TimeSheet', 'tarVEXId'),
    schedule: await record('Schedules-TimeSheet', 'projectId'),
  });
  await button(page, 'Other Technician & Plant Times').click();
  await button(page, 'Add technician/plant').click();
  await checkOpened(page, 'page-emp-plant-cont-selection');
  await page.locator('page-emp-plant-cont-selection').getByText('Jack Murray').click();
  await page.locator('app-times-for-others').getByText('Jack Murray').waitFor();
  await check(page, 'times for others');
});

test('the windows that open from several pages are accessible', async ({ page, openAtWork }) => {
  await openAtWork();
  await showPage(page, '/gallery');
  for (const [name, selector, closing] of [
    ['Cost centres', 'page-cc-selection', 'Back'],
    ['Split time', 'page-split-time-modal', 'Back'],
    ['One picture', 'app-image-viewer', 'Close'],
  ]) {
    await page.locator('page-gallery ion-item').filter({ hasText: name }).click();
    await checkOpened(page, selector);
    await button(page, closing).last().click();
  }
});

test('purchase orders and stock are accessible', async ({ page, openAtWork }) => {
  test.setTimeout(120_000);
  const back = (selector: string) => opened(page, selector).getByRole('button', { name: 'Back' }).first().click();
  await openAtWork();
  await showPage(page, '/stock-po-list');
  await opened(page, 'page-stock-po-list').getByText('3318').waitFor();
  await check(page, 'purchase orders');
  await page.getByText('3318').click();
  await checkOpened(page, 'page-stock-po');
  await button(page, '+ Add').click();
  await opened(page, 'page-stock-item-list').getByText('View details').first().waitFor();
  await check(page, 'items of a supplier');
  await page.getByText('View details').first().click();
  await checkOpened(page, 'page-stock-item-details');
  await back('page-stock-item-details');
  await back('page-stock-item-list');
  await button(page, 'RECEIVE GOODS').click();
  await checkOpened(page, 'page-receipt-purchase-order');
  await back('page-receipt-purchase-order');
  await back('page-stock-po');
  await button(page, 'New purchase order').click();
  await opened(page, 'page-online-suppliers-list').getByText('Harbour Pumps').waitFor();
  await check(page, 'suppliers');
  await openProjectPage(page, '/stock', JOB, { companyId: 0, costCenterId: 0 });
  await opened(page, 'page-stock').getByText('Van 3').click();
  await opened(page, 'page-stock').getByText('Items').waitFor();
  await check(page, 'stock');
});

test('an invoice and its payment are accessible', async ({ page, openAtWork }) => {
  await openAtWork();
  await openProjectPage(page, '/service-job-overview', 1007, { currentDate: inDays(0) });
  await page.getByText('#5588').click();
  await page.getByRole('switch', { name: 'Email invoice' }).click();
  await checkOpened(page, 'page-invoice');
  await button(page, 'Add email addresses').click();
  await checkOpened(page, 'app-invoice-email-selection');
  await button(page, 'Back').filter({ visible: true }).last().click();
  await page.getByRole('switch', { name: 'Continue to payments' }).click();
  await button(page, 'Continue').click();
  await page.locator('page-invoice-payment ion-select').click();
  await page.getByRole('radio', { name: 'Credit card' }).click();
  await button(page, 'RECORD PAYMENT').click();
  await expect(page.getByText('Invoice paid')).toBeVisible();
  await checkOpened(page, 'page-invoice-payment');
});

test('the presentation of a quote and its bill are accessible', async ({ page, openAtWork }) => {
  await openAtWork('Quote and Sales', acme());
  await present(page);
  await openMemberships(page);
  await gold(page).click();
  await button(page, 'Show details').first().click();
  await check(page, 'presentation');
  await button(page, 'Proceed').click();
  await expect(page).toHaveURL(/\/billing$/);
  await check(page, 'billing');
});
