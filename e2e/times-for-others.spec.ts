import { inDays, PRIYA } from '../dev/tenant/sample/company.ts';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';

const DAY = inDays(0);
const JOB = 1006;
const COST_CENTRE = 10061;
/** Word for word, with the blank at the end. */
const OPENED = 'This Job/Quote is currently opened by another user (Read-Only Mode). Please try again later ';

test('the time of a workmate is sent once the office has closed the job', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  const others = page.locator('app-times-for-others');
  await page.clock.install({ time: `${DAY}T14:04:00` });
  await openAtWork('Timesheet');
  const record = async (table: string, field: string) =>
    (await phone.table(table)).map(({ record }) => record).find(one => one[field] === JOB);
  await showPage(page, '/project-times', {
    projectInfo: await record('Jobs-TimeSheet', 'tarVEXId'),
    schedule: await record('Schedules-TimeSheet', 'projectId'),
  });
  await button(page, 'Other Technician & Plant Times').click();
  await expect(others.locator('ion-card')).toHaveText([/Priya Nair/]);

  await button(page, 'Add technician/plant').click();
  await page.locator('page-emp-plant-cont-selection').getByText('Jack Murray').click();
  await expect(others.getByRole('button', { name: 'Submit' })).toBeDisabled();
  await button(page, 'Done').click();

  await tenant.answer({ method: 'POST', path: 'jobCards', status: 423, body: { _metadata: { description: OPENED } } });
  await button(page, 'Submit').click();
  await expect(page.getByText('Someone has this job open in tarVEX. Please try again.')).toBeVisible();
  await expect(others.locator('ion-card')).toHaveText([/Priya Nair/, /Jack Murray/]);
  // The message stays, and leaves the button free.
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
    WorkNotes: '',
    EmployeeID: 23,
    Blocks: [{ StartTime: `${DAY} 14:00`, EndTime: `${DAY} 14:15`, LabourType: 31 }],
  };
  expect(sent.map(({ body }) => body)).toEqual([{ OtherTechsData: [jack] }, { OtherTechsData: [jack] }]);
  const times = (await tenant.state())['schedules'].filter(({ AssociatedId }: any) => AssociatedId === COST_CENTRE);
  expect(times.find(({ EmployeeID }: any) => EmployeeID === PRIYA).Blocks).toHaveLength(1);
});
