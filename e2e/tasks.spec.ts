/*
 * Follows one task from its creation on a phone without a signal to its completion on the tenant.
 * The page shows each change first and the tenant learns of it later, so the test checks the page,
 * then waits for the tenant's state.
 */
import { expect, test } from './support/app.ts';
import { HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { openProjectPage } from './support/project-pages.ts';

test('a task that is created without a signal is sent later, and so is its completion', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', harbourCafe());
  await phone.set({ online: false });
  await openProjectPage(page, '/task-list', HARBOUR_CAFE);
  await button(page, '+ NEW TASK').click();
  await page.getByLabel('Title of task').fill('Order a longer hose');
  await button(page, 'Create').click();
  await expect(page.getByText('Task created')).toBeVisible();
  await button(page, 'Job Tasks').click();
  const task = page.locator('task-row').filter({ hasText: 'Order a longer hose' });
  await expect(task).toContainText('Assigned to: you');
  // The number after "#" is the `TaskID` from the tenant, which the task cannot have yet.
  await expect(task).not.toContainText('#');
  expect(await tenant.requests({ method: 'POST', path: '/tasks/' })).toEqual([]);

  await phone.set({ online: true });
  // The queue sends in the background once the phone is online, so the request has to be awaited
  // by polling.
  await expect.poll(async () => (await tenant.requests({ method: 'POST', path: '/tasks/' })).length).toBe(1);
  const { tasks } = await tenant.state();
  const { TaskID, ...sent } = tasks.find(({ Subject }: any) => Subject === 'Order a longer hose');
  expect(sent).toMatchObject({ ProjectNo: HARBOUR_CAFE, StatusID: 2, Description: '', Notes: '' });

  await button(page, 'Refresh').click();
  await expect(task).toContainText(`#${TaskID}`);
  await task.click();
  await page.getByText('Set task as completed.').click();
  await button(page, 'Done').click();
  await expect(task.locator('s')).toHaveText(`#${TaskID} Order a longer hose`);
  await expect
    .poll(async () => (await tenant.state())['tasks'].find((one: any) => one.TaskID === TaskID))
    .toMatchObject({ StatusID: 8, Progress: 100, CompletedDate: sent.StartDate });
  // Still one: the completion changed the existing task instead of creating a second.
  expect(await tenant.requests({ method: 'POST', path: '/tasks/' })).toHaveLength(1);
});
