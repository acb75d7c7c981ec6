import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { openCard } from './support/cards.ts';
import { DAY, STATUS, WORK_RATE } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { sentMessages } from './support/queue.ts';
import { BATHROOM, KITCHEN } from './support/sales.ts';
import { QUOTE_STATUS, SERVICE_QUOTE, serviceQuote } from './support/service-quote.ts';

const card = (page: Page) => page.locator('page-service-job-cards').filter({ visible: true });
const toggle = (page: Page, name: string) => page.getByRole('switch', { name });

test('a plumber finishes his work on a quote, and it becomes his next job', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await page.clock.install({ time: `${DAY}T08:07:00` });
  await openAtWork('Service', serviceQuote());
  await openCard(page, SERVICE_QUOTE);
  await button(page, 'START WORK').click();
  await expect(card(page)).toContainText('Onsite');
  await button(page, 'Bill all options').dblclick();
  await toggle(page, 'I (the customer) accept this quote').click();
  await page.clock.setFixedTime(`${DAY}T09:30:00`);
  await button(page, 'Continue').click();

  await toggle(page, 'Convert this quote to a job').click();
  const question = page.locator('ion-alert').filter({ hasText: 'Order number required' });
  await question.getByText('Cancel').click();
  await expect(toggle(page, 'Convert this quote to a job')).not.toBeChecked();
  await toggle(page, 'Convert this quote to a job').click();
  await question.getByText('Continue').click();
  await expect(question).toBeVisible();
  await question.locator('input').fill('PO-77');
  await question.getByText('Continue').click();
  await expect(question).toHaveCount(0);
  // Opening the audits and going back to the prices loses nothing that was entered.
  await button(page, 'Post-audits').click();
  await expect(page).toHaveURL(/audits/);
  for (const beneath of [/service-quote-card-review/, /billing/]) {
    await phone.happens('App', 'backButton');
    await expect(page).toHaveURL(beneath);
  }
  await expect(page.getByLabel('Customer order number')).toHaveValue('PO-77');
  await button(page, 'Continue').click();
  await toggle(page, 'Convert this quote to a job').click();
  await toggle(page, 'Continue to the new job').click();
  await page.locator('ion-select').filter({ visible: true }).click();
  await page.getByRole('radio', { name: 'Completed' }).click();

  await phone.set({ online: false });
  await button(page, 'Stop work and Finish').click();
  await expect(page.getByText('To convert this quote to a job you must be online')).toBeVisible();
  expect(await phone.table('ScheduleBlockTS')).toHaveLength(1);
  await phone.set({ online: true });
  await tenant.answer({
    path: '/convert/',
    status: 422,
    body: { errors: [{ message: 'The quote is being edited.' }] },
  });
  await button(page, 'Stop work and Finish').dblclick();
  await expect(page.getByText('The quote is being edited.')).toBeVisible();
  // The answer gets lost, so the app can't tell whether the quote has become a job.
  await tenant.answer({ path: '/convert/', drop: 'after' });
  await button(page, 'Try again').click();
  await expect(button(page, 'Try again')).toBeEnabled();
  await button(page, 'Try again').click();

  await expect(page.getByText('Quote 2001 updated in tarVEX. Quote converted to job 3001.')).toBeVisible();
  await expect(card(page)).toContainText('Job #3001');
  await expect(card(page)).toContainText('Bathroom');
  const posts = (await tenant.requests({ method: 'POST' })).filter(({ path }) => /jobCards|convert/.test(path));
  expect(posts.map(({ path }) => path.split('/').at(-2))).toEqual(['jobCards', 'convert', 'convert', 'convert']);
  expect(posts[0].body).toMatchObject({
    ScheduleType: 2,
    AssociateID: BATHROOM,
    Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 09:30`, LabourType: WORK_RATE }],
  });
  expect(posts[1].body).toMatchObject({ PONumber: 'PO-77', IsServiceModule: true });
  const { jobs, mobileStatusLogs } = await tenant.state();
  expect(jobs.map(({ Id }: { Id: number }) => Id)).toEqual([3000, 3001]);
  expect(mobileStatusLogs.at(-1)).toMatchObject({ MobileStatusID: QUOTE_STATUS + STATUS.completed });
  expect(await phone.table('ScheduleBlockTS')).toEqual([]);
});

test('options come and go on a card, and what was typed on it is sent before the next opens', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Service', serviceQuote({ withOptions: true }));
  await openCard(page, SERVICE_QUOTE);
  const options = page.locator('cost-centre-list');
  await expect(options).toContainText('$1,100.00');
  await phone.set({ online: false });
  await button(page, 'Delete Kitchen').click();
  await button(page, 'Yes').click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  // Other requests of the card may cause the same message.
  await expect(page.getByText('you must be online').last()).toBeVisible();
  await expect(options).toContainText('Kitchen');

  await phone.set({ online: true });
  await button(page, 'Add Section').click();
  const save = page.locator('ion-alert button').filter({ hasText: 'Save' });
  await expect(save).toBeDisabled();
  await page.locator('ion-alert input').fill('Garage');
  await save.click();
  await expect(options).toContainText('Garage');

  await card(page).getByText('Your quote card').click();
  await card(page).getByText('Technician notes').click();
  await page.locator('page-worknotes [contenteditable=true]').fill('No stopcock');
  await page.locator('page-worknotes').getByRole('button', { name: 'Save', exact: true }).click();
  await expect(card(page)).toContainText('No stopcock');
  await card(page).getByText('Quote overview').click();
  await page.locator('page-service-job-overview').getByText('Kitchen').click();
  await expect(card(page)).toContainText(`#${KITCHEN}`);
  const notes = async () => (await sentMessages(tenant)).flatMap(({ body }) => body.TechnicianNotes ?? []);
  await expect.poll(notes).toContainEqual(expect.stringContaining('No stopcock'));
  await expect(options.filter({ visible: true })).toContainText('Garage');
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/quote-overview/);
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/quote-cards/);

  await button(page, 'Delete Kitchen').click();
  await button(page, 'Yes').click();
  await expect(options.filter({ visible: true })).not.toContainText('Kitchen');
  const [{ record }] = await phone.table('Quotes-TimeSheet');
  expect(record.sections.map(({ name }: { name: string }) => name)).toEqual(['', 'Garage']);
});

test('what a customer has chosen and signed outlasts the end of the app, and arrives once', async ({
  page,
  phone,
  tenant,
  openApp,
  openAtWork,
}) => {
  await openAtWork('Service', serviceQuote({ withOptions: true }));
  const kitchen = page.locator('page-presentation cost-centre-presentation', { hasText: 'Kitchen' });
  const present = async () => {
    await openCard(page, SERVICE_QUOTE);
    await button(page, 'Present options').click();
  };
  await present();
  await kitchen.getByRole('checkbox').click();
  await button(page, 'Proceed').click();
  await toggle(page, 'I (the customer) accept this quote').click();
  await expect(page.getByText('Without a signature, the office hears of it only')).toBeVisible();
  await page.getByLabel('Customer order number').fill('PO-5');
  await button(page, 'Customer sign-off').click();
  await page.locator('page-signature canvas').click({ position: { x: 60, y: 60 } });
  await button(page, 'Save').click();
  await expect(button(page, "Customer's signature")).toBeVisible();

  await openApp();
  await present();
  await expect(kitchen.getByRole('checkbox')).toBeChecked();
  // Another choice of options needs a new acceptance and signature.
  await kitchen.getByRole('checkbox').click();
  await button(page, 'Proceed').click();
  await expect(toggle(page, 'I (the customer) accept this quote')).not.toBeChecked();
  await phone.happens('App', 'backButton');
  await kitchen.getByRole('checkbox').click();
  await button(page, 'Proceed').click();
  await expect(toggle(page, 'I (the customer) accept this quote')).toBeChecked();
  await expect(button(page, "Customer's signature")).toBeVisible();
  await button(page, 'Continue').click();
  await expect(page).toHaveURL(/review/);
  const changes = (await tenant.requests({ method: 'PATCH' })).map(({ body }) => body);
  expect(changes.filter(({ OrderNo }) => OrderNo)).toEqual([{ OrderNo: 'PO-5' }]);
  expect(changes.filter(({ AcceptanceSignature }) => AcceptanceSignature)).toHaveLength(1);
  expect(changes.filter(({ Type }) => Type)).toEqual([expect.objectContaining({ Name: 'Kitchen', Type: 'Primary' })]);
});
