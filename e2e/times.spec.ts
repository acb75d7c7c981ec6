import type { Page } from '@playwright/test';
import { inDays, SAM } from '../dev/tenant/sample/company.ts';
import { SCHEDULE } from '../dev/tenant/sample/jobs.ts';
import { expect, test } from './support/app.ts';
import { button, startWork } from './support/login.ts';

const DAY = inDays(0);

const block = (start: string, end: string, Hours: number) => ({
  StartTime: `${DAY} ${start}`,
  EndTime: `${DAY} ${end}`,
  Hours,
  LabourTypeId: 31,
  LabourTypeName: 'Normal time',
});
const planned = (Id: number, ProjectId: number, ...Blocks: object[]) => ({
  Id,
  CompanyId: 0,
  EmployeeID: SAM,
  Date: DAY,
  ProjectId,
  AssociatedId: ProjectId * 10 + 1,
  ScheduleType: SCHEDULE.job,
  MaterialsUsed: [],
  Blocks,
});

const blockOf = (page: Page, job: number) => page.locator('page-times .block').filter({ hasText: `#${job}` });

test('a conflict is solved by discarding one of its blocks, and a gap is filled', async ({
  page,
  phone,
  tenant,
  openApp,
}) => {
  await page.clock.install({ time: `${DAY}T12:10:00` });
  await tenant.reset({
    schedules: [
      planned(900, 1004, block('08:00', '10:00', 2)),
      planned(901, 1005, block('09:00', '10:30', 1.5)),
      planned(902, 1006, block('11:00', '12:00', 1)),
    ],
  });
  await openApp();
  await startWork(page, tenant, 'Timesheet');
  await page.getByRole('tab', { name: 'Times' }).click();
  await expect(page.locator('page-times .block')).toHaveCount(3);
  await button(page, 'Time report').first().click();
  await expect(page.locator('page-times-report .total')).toHaveText('total4.5hr');

  await blockOf(page, 1005).getByRole('button', { name: 'Conflicting times' }).click();
  const overlapping = page.locator('page-times-conflicts ion-card');
  await expect(overlapping.locator('h2')).toHaveText([/\(1004\)/, /\(1005\)/]);
  await overlapping.last().getByRole('button', { name: 'Discard' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Discard' }).click();
  await expect(page.getByText('Conflict has been solved')).toBeVisible();

  await expect(page.locator('page-times .block')).toHaveCount(2);
  await expect(button(page, 'Conflicting times')).toHaveCount(0);
  await expect(page.locator('page-times-report .total')).toHaveText('total3hr');
  expect(await phone.table('Schedules-TimeSheet')).toHaveLength(2);
  await page.clock.runFor(10_000);
  await expect
    .poll(async () => (await tenant.requests({ method: 'POST', path: 'jobCards' })).map(({ body }) => body))
    .toMatchObject([{ ProjectID: 1005, JobCardDate: DAY, Blocks: [] }]);

  await button(page, 'Add time').first().click();
  await expect(page).toHaveURL(/\/schedule-block$/);
  const time = await page.evaluate(() => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    return app.moduleNavigation.navParamsService.navParams.scheduleTimeBlock;
  });
  expect(time).toEqual({ date: DAY, startTime: '10:00', endTime: '11:00' });
});
