import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { sentMessages } from './support/queue.ts';
import {
  ACME,
  BATHROOM,
  DAY,
  GOLD,
  KITCHEN,
  QUOTE,
  SITE,
  acme,
  addTaps,
  gold,
  openMemberships,
  openSale,
  optionCard,
  present,
  shop,
  shown,
  startQuote,
} from './support/sales.ts';

/** The rows of the sum, each with its amount. */
const sum = (page: Page) => page.locator('page-billing dl > div');
const sheet = (page: Page) => page.locator('ion-action-sheet');

async function sign(page: Page): Promise<void> {
  await button(page, 'Add customer’s signature').click();
  await page.locator('page-signature canvas').click({ position: { x: 60, y: 60 } });
  await button(page, 'Save').click();
}

test('a quote that was made without a signal is sent once, later', async ({ page, phone, tenant, openAtWork }) => {
  await openAtWork('Quote and Sales', shop);
  await phone.set({ online: false });
  await startQuote(page);
  await button(page, 'Next').click();
  await addTaps(page, 2);
  for (const name of ['price-book', 'new-estimate']) {
    await phone.happens('App', 'backButton');
    await expect(shown(page, name)).toBeVisible();
  }
  await button(page, 'Done').click();
  await expect(shown(page, 'job-quote')).toContainText('New quote');
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/\/tabs\/agenda$/);
  const drafts = page.locator('ion-tab-button').filter({ hasText: 'Drafts' });
  // The earlier agenda page disappears a moment later.
  await expect(drafts).toHaveCount(1);
  await drafts.click();
  await page.locator('page-drafts').getByText('Acme Pty Ltd').click();
  await button(page, 'Bill all options').click();
  await expect(sum(page)).toHaveText([/Subtotal\s*\$280\.00/, /\$0\.00/, /Tax\s*\$28\.00/, /Total.*\$308\.00/]);
  await button(page, 'Done').click();
  await expect(sheet(page)).toContainText('You need to be online');

  await phone.set({ online: true });
  // The answer gets lost, so the app can't tell whether the quote has arrived.
  await tenant.answer({ method: 'POST', path: 'quotes/', drop: 'after' });
  await button(page, 'Try again').click();
  await expect(sheet(page)).toContainText('You need to be online');
  await button(page, 'Try again').click();
  await expect(sheet(page)).toContainText(`Quote ${QUOTE + 1} updated in tarVEX.`);
  await button(page, 'Email quote').click();
  await expect(page).toHaveURL(/\/email$/);
  for (const name of ['email', 'billing']) {
    await shown(page, name).getByRole('button', { name: 'Back', exact: true }).dblclick();
    await expect(page.locator(`page-${name}`)).toHaveCount(0);
  }
  await expect(shown(page, 'job-quote')).toContainText(`Quote #${QUOTE + 1}`);

  const [first, second] = await tenant.requests({ method: 'POST', path: 'quotes/' });
  expect(first.body).toMatchObject({
    CustomerId: ACME,
    SiteId: SITE,
    MembershipId: -1,
    DueDate: DAY,
    Sections: [
      {
        CostCenters: [
          {
            Type: 'Primary',
            Catalogs: [{ StockItem: 901, Total: { Qty: 2 } }],
            Labors: [{ LaborType: 31, Total: { Qty: 1 } }],
          },
        ],
      },
    ],
  });
  expect(second.body).toEqual(first.body);
  expect((await tenant.state())['quotes'].map(({ Id }: { Id: number }) => Id)).toEqual([QUOTE, QUOTE + 1]);
  const made = (await phone.table('Projects')).filter(({ tarVEXId }) => tarVEXId === QUOTE + 1);
  expect(made).toMatchObject([{ draft: 0, record: { sections: [{ costCenters: [{ totals: { taxInc: 308 } }] }] } }]);
  expect(await phone.table('APIMessages')).toEqual([]);
});

test('what was chosen is signed, sent and becomes a job', async ({ page, phone, tenant, openAtWork }) => {
  await page.clock.install({ time: `${DAY}T08:00` });
  await openAtWork('Quote and Sales', acme());
  await present(page);
  await openMemberships(page);
  await gold(page).click();
  await button(page, 'Proceed').click();
  await sign(page);
  await expect(button(page, "Customer's signature")).toBeVisible();
  // Another choice of options needs a new signature.
  await shown(page, 'billing').getByRole('button', { name: 'Back', exact: true }).click();
  await optionCard(page, 'Kitchen').getByRole('checkbox').click();
  await button(page, 'Proceed').click();
  await expect(page.locator('page-billing cost-centre-presentation')).toHaveText([
    /Kitchen/,
    /Bathroom/,
    /Membership\s*Gold.*\$99\.00/,
  ]);
  const total = [/Subtotal\s*\$1,440\.00/, /savings\s*\$165\.00/, /Tax\s*\$144\.00/, /Total.*\$1,584\.00/];
  await expect(sum(page)).toHaveText(total);
  await page.clock.setFixedTime(`${DAY}T08:05`);
  await sign(page);
  await expect(button(page, "Customer's signature")).toBeVisible();

  // The signature survives a restart of the app, with the time at which the customer signed.
  await page.clock.setFixedTime(`${DAY}T09:10`);
  await page.reload();
  await expect(page).toHaveURL(/\/tabs\//);
  await openSale(page);
  await expect(button(page, "Customer's signature")).toBeVisible();
  await expect(sum(page)).toHaveText(total);

  // The server refuses the second change of the kitchen, which is the signature, once.
  await tenant.answer({ method: 'PATCH', path: `costCenters/${KITCHEN}`, delay: 1 });
  await tenant.answer({ method: 'PATCH', path: `costCenters/${KITCHEN}`, status: 500 });
  await button(page, 'Done').dblclick();
  await expect(sheet(page)).toContainText('Server error');
  expect((await phone.table('Projects')).map(({ draft }) => draft)).toEqual([1]);
  await button(page, 'Try again').click();
  await expect(sheet(page)).toContainText(`Quote ${QUOTE} updated in tarVEX.`);

  const sent = (await tenant.requests({ path: `quotes/${QUOTE}` })).filter(({ method }) => method !== 'GET');
  expect(sent.map(({ method, path, body }) => [method, path.split('/').slice(-2).join('/'), body])).toMatchObject([
    ['POST', 'costCenters/', { Name: 'Membership', Memberships: { MembershipId: GOLD } }],
    ['PATCH', `quotes/${QUOTE}`, { MembershipId: GOLD }],
    ['PATCH', `costCenters/${KITCHEN}`, { Type: 'Primary' }],
    ['PATCH', `costCenters/${KITCHEN}`, { AcceptanceSignature: [expect.stringMatching(/^iVBOR/), DAY, '08:05', DAY] }],
    ['PATCH', `costCenters/${KITCHEN}`, { AcceptanceSignature: expect.anything() }],
  ]);

  await button(page, 'Convert to a job').click();
  await expect(page.locator('ion-alert')).toContainText('PO number required');
  await button(page, 'Continue').click();
  await page.getByPlaceholder('Purchase order number').fill('PO-77');
  await tenant.answer({ method: 'POST', path: 'convert', drop: 'after' });
  await button(page, 'Continue').click();
  await expect(sheet(page)).toContainText('You need to be online');
  await button(page, 'Try Again').click();
  await page.getByPlaceholder('Purchase order number').fill('PO-77');
  await button(page, 'Continue').click();
  const toast = page.locator('ion-toast .toast-wrapper');
  await expect(toast).toContainText(`Quote ${QUOTE} updated in tarVEX. Quote converted to job 1.`);
  await expect(page).toHaveURL(/\/tabs\/agenda$/);
  // The message doesn't cover the buttons of the new page.
  const { y: top } = (await page.locator('page-agenda ion-fab').boundingBox())!;
  await expect.poll(async () => toast.boundingBox().then(box => box!.y + box!.height)).toBeLessThan(top);
  const { jobs } = await tenant.state();
  expect(jobs).toMatchObject([{ OrderNo: 'PO-77', MembershipId: GOLD }]);
  expect(await phone.table('Projects')).toMatchObject([{ tarVEXId: jobs[0].Id, isQuote: 0, draft: 0 }]);
  await page.locator('page-agenda ion-fab-button').click();
  await button(page, 'Quote').click();
  await expect(shown(page, 'create-project')).toBeVisible();
});

test('a quote is mailed, and the technician is told why it isn’t', async ({ page, phone, tenant, openAtWork }) => {
  await openAtWork('Quote and Sales', acme());
  await openSale(page);
  await button(page, 'Email quote').click();
  await expect(page).toHaveURL(/\/email$/);
  await expect(page.locator('page-email')).toContainText('$1,100.00');
  const address = page.locator('page-email input[type=email]');
  const recipients = page.locator('page-email ion-chip');
  await expect(recipients).toHaveText(['ann@acme.example']);
  await address.fill('bob@acme');
  await button(page, 'Send').click();
  await expect(page.getByText('Please use a valid email address.')).toBeVisible();
  expect(await tenant.requests({ path: 'forms/email' })).toEqual([]);

  await address.fill('bob@acme.example');
  await page.getByLabel('Subject').fill('Your new taps');
  await tenant.answer({ path: 'forms/email', body: { success: false, message: 'Mailbox full' } });
  await button(page, 'Send').click();
  await expect(sheet(page)).toContainText('Mailbox full');
  await expect(page.locator('ion-toast')).toHaveCount(0);
  await tenant.answer({ path: 'forms/email', drop: 'after' });
  await button(page, 'Try again').click();
  await expect(sheet(page)).toContainText('You need to be online');
  await button(page, 'Go to schedule').click();
  await expect(page.locator('page-billing')).toHaveCount(0);
  await openSale(page);
  await button(page, 'Email quote').click();
  await expect(recipients).toHaveText(['ann@acme.example']);
  await address.fill('bob@acme.example');
  await page.getByLabel('Subject').fill('Your new taps');
  await button(page, 'Send').click();
  await expect(sheet(page)).toContainText('Email sent');
  await phone.happens('App', 'backButton');

  const mails = (await sentMessages(tenant)).filter(({ path }) => path.includes(`quotes/${QUOTE}/forms/email`));
  const body = {
    To: ['ann@acme.example', 'bob@acme.example'],
    FormId: 1,
    FormTemplateType: 'csv',
    Subject: 'Your new taps',
  };
  expect(mails.map(mail => mail.body)).toMatchObject([body, body, body]);
  const [refused, lost, again] = mails.map(({ key }) => key);
  expect(refused).not.toBe(lost);
  expect(again).toBe(lost);

  await button(page, 'Convert to a job').click();
  await page.getByPlaceholder('Purchase order number').fill('PO-78');
  await button(page, 'Continue').click();
  await expect(page).toHaveURL(/\/tabs\/agenda$/);
});

test('the office changes a quote that the customer has signed, and deletes it', async ({
  page,
  phone,
  tenant,
  openAtWork,
}) => {
  const company = acme();
  await openAtWork('Quote and Sales', company);
  // Looking at the options and the bill changes nothing.
  await present(page);
  await button(page, 'Back').click();
  await page.getByText('New taps').first().click();
  await button(page, 'Bill all options').click();
  await expect(sum(page)).toContainText([/\$1,500\.00/]);
  await shown(page, 'billing').getByRole('button', { name: 'Back', exact: true }).click();
  await button(page, 'Present options').click();
  await expect(page.locator('page-presentation ion-footer')).toContainText(/1 selected.*\$1,100\.00/);
  expect((await phone.table('Projects')).map(({ draft }) => draft)).toEqual([0]);
  expect(await phone.table('APIMessages')).toEqual([]);

  await button(page, 'Proceed').click();
  await sign(page);
  await expect(button(page, "Customer's signature")).toBeVisible();
  const [fitting, ...others] = [...company.salesLines].reverse();
  await tenant.reset({ ...company, salesLines: [{ ...fitting, SellPrice: 1200 }, ...others] });
  await button(page, 'Done').click();
  await expect(sheet(page)).toContainText('The customer has signed $1,100.00. In tarVEX the quote comes to $1,320.00.');
  await expect(sum(page).last()).toContainText('$1,320.00');
  await button(page, 'Have it signed again').click();
  await expect(button(page, 'Add customer’s signature')).toBeVisible();
  await button(page, 'Done').click();
  await button(page, 'Send the signature as it was given').click();
  await expect(sheet(page)).toContainText(`Quote ${QUOTE} updated in tarVEX.`);
  expect(await tenant.requests({ method: 'PATCH', path: `costCenters/${BATHROOM}` })).toHaveLength(1);
  await button(page, 'Go to schedule').click();
  await expect(page).toHaveURL(/\/tabs\/agenda$/);
  await openSale(page);
  await expect(button(page, "Customer's signature")).toBeVisible();

  await tenant.reset({ ...company, quotes: [] });
  await button(page, 'Done').click();
  await expect(sheet(page)).toContainText(
    'Quote not found. If the office has deleted it, delete it under "Drafts", too.',
  );
  await button(page, 'Go to schedule').click();
  await page.locator('ion-tab-button').filter({ hasText: 'Drafts' }).click();
  await button(page, 'Delete, Acme Pty Ltd').click();
  await button(page, 'Yes').click();
  await expect(page.getByText('You currently have no drafts.')).toBeVisible();
  expect(await phone.table('Projects')).toEqual([]);
});
