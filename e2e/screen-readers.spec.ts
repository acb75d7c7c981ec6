import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from '@playwright/test';
import type { AxeResults } from 'axe-core';
import { inDays, SAM } from '../dev/tenant/sample/company.ts';
import { SCHEDULE } from '../dev/tenant/sample/jobs.ts';
import { NORMAL_TIME } from '../dev/tenant/sample/setup.ts';
import { expect, test } from './support/app.ts';
import { button, field, startWork } from './support/login.ts';
import { showPage } from './support/menu.ts';

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** Finds what a screen reader can't tell, what is hard to read in the sun, and what a thumb in a glove misses. */
async function check(page: Page, name: string): Promise<void> {
  // What still fades in is hard to read.
  await page.waitForTimeout(500);
  await page.evaluate(AXE);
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
        runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
        rules: {
          ...isOn(true, 'aria-dialog-name', 'empty-heading', 'heading-order', 'page-has-heading-one'),
          // Text follows the size that the phone is set to instead, and Ionic calls a list what also holds groups.
          ...isOn(false, 'meta-viewport', 'aria-required-children'),
          // The days of the chart show a letter and say their date.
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

test.beforeEach(async ({ page, openApp }) => {
  await page.clock.install({ time: `${inDays(0)}T09:12:00` });
  await openApp();
});

test('a day of time can be heard, read and hit', async ({ page, tenant }) => {
  test.setTimeout(180_000);
  const overlapping = {
    CompanyId: 0,
    EmployeeID: SAM,
    Date: inDays(0),
    ProjectId: 1007,
    AssociatedId: 10071,
    ScheduleType: SCHEDULE.job,
    MaterialsUsed: [],
    Blocks: [
      {
        StartTime: `${inDays(0)} 14:00`,
        EndTime: `${inDays(0)} 16:00`,
        Hours: 2,
        LabourTypeId: NORMAL_TIME,
        LabourTypeName: 'Normal time',
        IsJobCard: false,
      },
    ],
  };
  await tenant.reset({ schedules: { 6007: overlapping } });
  await startWork(page, tenant, 'Timesheet');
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

test('so can everything around it', async ({ page, tenant }) => {
  test.setTimeout(180_000);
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
