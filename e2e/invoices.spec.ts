import type { Page } from '@playwright/test';
import { toInvoiceInfo } from '../dev/tenant/invoicing.ts';
import { expect, test } from './support/app.ts';
import { billJob } from './support/cards.ts';
import { DAY, HARBOUR_CAFE, harbourCafe } from './support/harbour-cafe.ts';
import { button } from './support/login.ts';
import { showPage } from './support/menu.ts';
import { openProjectPage } from './support/project-pages.ts';
import { sentMessages } from './support/queue.ts';
import type { Tenant } from './support/tenant.ts';

const payment = (page: Page) => page.locator('page-invoice-payment');
const received = (page: Page) => payment(page).locator('ion-item').filter({ hasText: 'Payment received' });
const field = (page: Page, name: string) => payment(page).getByRole('textbox', { name, exact: true });

/** Types a text that replaces what the field holds. */
async function type(page: Page, name: string, text: string): Promise<void> {
  await field(page, name).click();
  await expect(field(page, name)).toHaveValue(/^[\d.]+$/);
  await page.keyboard.type(text);
}

/** The café with its new invoice. */
const withInvoice = (invoice: object) => ({
  ...harbourCafe(),
  invoices: [{ Id: 7001, JobID: HARBOUR_CAFE, Description: '', Type: 1, ...invoice }],
});

/** Shows the latest invoice on the page that opens when an invoice has been created. */
async function showNewInvoice(page: Page, tenant: Tenant, more: object = {}): Promise<void> {
  const state = await tenant.state();
  const invoiceInfo = toInvoiceInfo(state as never, state['invoices'].at(-1));
  await showPage(page, '/invoice', { invoiceInfo, companyID: 0, ...more });
}

async function choose(page: Page, method: string): Promise<void> {
  await payment(page).locator('ion-select').click();
  await page.getByRole('radio', { name: method }).click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
}

/** Cancels a question and waits until it has gone, because until then the page takes no tap. */
async function cancel(page: Page): Promise<void> {
  await button(page, 'Cancel').click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
}

async function continueToPayments(page: Page): Promise<void> {
  await page.getByRole('switch', { name: 'Continue to payments' }).click();
  await button(page, 'Continue').click();
  await expect(payment(page).getByText('Make a payment')).toBeVisible();
}

/** A job with two cost centres: valves for 100 and a drain for 50. A deposit of 20 has been invoiced. */
function twoCostCentres() {
  const company = withInvoice({ Id: 7000, SubTotal: 18.18, Tax: 1.82 });
  const [{ Departments }] = Object.values<any>(company.jobs[0].Sections);
  Departments[501].AlreadyInvoiced = 20;
  Departments[502] = { ...Departments[501], DepartmentName: 'Drain', AlreadyInvoiced: 0 };
  const line = (Id: number, CostCentre: number, Description: string, SellPrice: number) => ({
    Id,
    CostCentre,
    List: 'oneOffs',
    Description,
    SellPrice,
  });
  return { ...company, salesLines: [line(1, 501, 'Valves', 100), line(2, 502, 'Pump', 50)] };
}

async function createInvoice(page: Page): Promise<void> {
  await page.locator('job-billing ion-select').click();
  await page.getByRole('radio', { name: 'Maintenance' }).click();
  await button(page, 'Create invoice').click();
}

test('a finished job is invoiced, and the customer pays a part in cash where there is no signal', async ({
  page,
  openAtWork,
  phone,
  tenant,
}) => {
  await openAtWork('Service', twoCostCentres());
  await billJob(page, HARBOUR_CAFE);
  await expect(page.locator('job-billing .sums')).toHaveText(/\$150\.00.*\$15\.00.*\$20\.00.*\$145\.00/s);
  await expect(button(page, 'Create invoice')).toBeDisabled();
  await createInvoice(page);

  await expect(page.getByText('Invoice #7001 created')).toBeVisible();
  await expect(page.locator('page-invoice')).not.toContainText('NOTE:');
  await phone.happens('App', 'backButton');
  await continueToPayments(page);
  await phone.happens('App', 'backButton');
  await button(page, 'Continue').click();
  await phone.set({ online: false });
  await expect(button(page, 'PROCESS PAYMENT')).toBeDisabled();
  await choose(page, 'Cash');
  await type(page, 'Percentage', '5');
  await type(page, 'Percentage', '40');
  await expect(field(page, 'Amount')).toHaveValue('$58');
  await button(page, 'RECORD PAYMENT').dblclick();
  await expect(received(page)).toContainText('$58.00');
  await expect(page.getByText('You are currently offline, payment has been queued')).toBeVisible();
  await expect(field(page, 'Amount')).toHaveValue('$87');

  await phone.set({ online: true });
  await expect
    .poll(async () => (await tenant.requests({ method: 'POST', path: 'payment' })).map(({ body }) => body))
    .toEqual([expect.objectContaining({ InvoiceID: 7001, Amount: 58, FinanceCharge: 0 })]);
  await choose(page, 'Credit card');
  await button(page, 'Done').click();
  await button(page, 'Discard changes').click();
  await expect(page).toHaveURL(/service-tabs/);
});

test('with an older server, an invoice has the last changes, even after a refusal and the end of the app', async ({
  page,
  openApp,
  openAtWork,
  phone,
  tenant,
}) => {
  const option = page.locator('page-new-estimate');
  const sums = page.locator('job-billing .sums');
  const drain = page.locator('job-billing ion-item', { hasText: 'Drain' });
  await openAtWork('Service', { ...twoCostCentres(), settings: { mobileAPIVersion: '11.0' } });
  await billJob(page, HARBOUR_CAFE);
  await expect(sums).toHaveText(/\$150\.00.*\$15\.00.*\(\$20\.00\).*\$145\.00/s);
  await drain.click();
  await button(page, 'BILL HOURS WORKED').click();
  await expect(option.getByText('does not match')).toHaveCount(0);
  await button(page, 'Delete Pump').click();
  await button(page, 'Yes').click();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await button(page, 'Done').click();
  await expect(sums).toContainText('$90.00');
  await phone.happens('App', 'backButton');
  await expect(page.getByText('You have unsaved changes.')).toBeVisible();
  await cancel(page);

  await tenant.answer({ path: 'invoice', status: 422, body: { errors: [{ code: 213 }] } });
  await createInvoice(page);
  await expect(page.getByText('This job is currently opened by another user.')).toBeVisible();
  await page.locator('ion-action-sheet').getByText('Cancel').click();
  await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  // By now the server has every change.
  await phone.happens('App', 'backButton');
  await button(page, 'Try again').click();
  await expect(sums).toContainText('$90.00');
  await expect(drain.getByRole('img')).toHaveCount(0);

  await page.locator('job-billing ion-item', { hasText: '$110.00' }).click();
  await button(page, 'Delete Valves').click();
  await button(page, 'Yes').click();
  await expect(option.getByText('Valves', { exact: true })).toHaveCount(0);
  await expect.poll(() => phone.table('State-Management')).not.toEqual([]);
  await openApp();
  await expect(sums).toContainText('-$20.00');
  await createInvoice(page);
  await expect(page.getByText('Invoice #7001 created')).toBeVisible();
  expect(await tenant.requests({ method: 'DELETE', path: 'oneOffs' })).toHaveLength(2);
});

test.describe('a card payment', () => {
  const take = async (page: Page, tenant: Tenant) => {
    await showNewInvoice(page, tenant);
    await continueToPayments(page);
    await choose(page, 'Square');
    await type(page, 'Amount', '1234.56');
    await button(page, 'PROCESS PAYMENT').click();
  };
  const sent = async (tenant: Tenant) =>
    (await tenant.requests({ method: 'POST', path: 'payment' })).map(({ body }) => body.Amount);
  const large = withInvoice({ SubTotal: 45454.55, Tax: 4545.45 });

  test('outlasts the end of the app, and is booked once', async ({ page, openApp, openAtWork, phone, tenant }) => {
    await openAtWork('Service', large);
    await phone.set({ square: 'waits' });
    await take(page, tenant);
    await expect.poll(() => phone.calls('SquarePos', 'startTransaction')).toHaveLength(1);
    await openApp();
    await expect(page.getByText('tarVEX Mobile restarted')).toBeVisible();
    // The payment survives another end of the app, too.
    await openApp();
    await expect(page.locator('ion-alert')).toContainText('a payment of $1234.56.');
    await page.getByPlaceholder('Square Payment Reference').fill('SQ-1');
    await page.getByRole('button', { name: 'Payment received' }).click();
    await expect(received(page)).toContainText('$1,234.56');
    await phone.set({ square: 'paysTwice' });
    await expect.poll(() => sent(tenant)).toEqual([1234.56]);
    await expect(field(page, 'Amount')).toHaveValue('$48765.44');
    await openApp();
    await expect(page).toHaveURL(/service-tabs/);
    expect(await sent(tenant)).toEqual([1234.56]);
  });

  test('counts on an iPhone only when Square answers', async ({ page, openAtWork, phone, tenant }) => {
    await phone.set({ platform: 'ios', square: 'waits' });
    await openAtWork('Service', large);
    await take(page, tenant);
    await expect(page.getByText('Processing Square payment...')).toBeVisible();
    const answer = encodeURIComponent(JSON.stringify({ status: 'ok', transaction_id: 'free' }));
    await phone.happens('App', 'appUrlOpen', { url: `tarvexMobileSquare://?data=${answer}` });
    await expect.poll(() => phone.calls('SquarePos', 'handleIosResponse')).toHaveLength(1);
    await expect(received(page)).toHaveCount(0);
    await phone.set({ square: 'pays' });
    await expect(received(page)).toContainText('$1,234.56');
    await expect.poll(() => sent(tenant)).toEqual([1234.56]);
    expect((await tenant.requests({ path: 'payment' }))[0].body.PaymentReference).not.toBe('free');
  });
});

test('an earlier invoice is e-mailed, and a payment counts on it before the server has taken it', async ({
  page,
  openAtWork,
  phone,
  tenant,
}) => {
  await openAtWork('Service', withInvoice({ SubTotal: 100, Tax: 10, Description: 'Valves' }));
  await openProjectPage(page, '/service-job-overview', HARBOUR_CAFE, { currentDate: DAY });
  const row = page.locator('service-invoice-card ion-item[button]');
  await expect(row).toHaveText(/#7001\s*\$0\.00\s*\$110\.00/);
  await phone.set({ online: false });
  await row.click();
  await expect(page.getByText('To complete this action you must be online').first()).toBeVisible();
  await phone.set({ online: true });

  await row.click();
  const description = page.locator('page-invoice [contenteditable=true]');
  await description.fill('Two valves');
  // The back button does nothing while the page loads.
  await expect(page.locator('ion-loading')).toHaveCount(0);
  await phone.happens('App', 'backButton');
  await cancel(page);
  await page.getByRole('switch', { name: 'Email invoice' }).click();
  await tenant.answer({ path: 'invoice/multiple', status: 500 });
  await button(page, 'Done').click();
  await expect(page.getByText('Without it, the invoice will not be emailed.')).toBeVisible();
  await cancel(page);
  await expect(description).toHaveText('Two valves');
  await continueToPayments(page);
  await choose(page, 'Credit card');
  await type(page, 'Amount', '50');
  await expect(payment(page)).toContainText('$50.75');
  await tenant.answer({ path: 'payment', status: 500, times: 20 });
  await button(page, 'RECORD PAYMENT').click();
  await expect(received(page)).toContainText('$50.75');
  await tenant.answer({ path: 'emailInvoice', drop: 'after' });
  await button(page, 'Done').click();
  await expect(page.getByText('Invoice has not been emailed')).toBeVisible();
  await button(page, 'Try again').click();
  await expect(page.getByText('Invoice has been emailed')).toBeVisible();
  await expect(row).toHaveText(/#7001\s*\$50\.00\s*\$110\.00\s*Paid, waiting to be sent: \$50\.00/);
  await row.click();
  await expect(page.locator('page-invoice dl')).toContainText(/\(\$50\.00\)Amount Remaining.*\$60\.00/);
  expect((await tenant.state())['invoices'].at(-1).Description).toContain('Two valves');
  const [lost, again] = (await sentMessages(tenant)).filter(({ path }) => path.includes('emailInvoice'));
  expect(again.body).toEqual({ invoiceID: 7001, jobID: HARBOUR_CAFE, emails: ['office@harbour.example'] });
  expect(again.key).toBe(lost.key);
});
