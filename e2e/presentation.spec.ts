import type { Page } from '@playwright/test';
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { GOLD, KITCHEN, QUOTE, acme, gold, openMemberships, openSale, optionCard, present } from './support/sales.ts';

const footer = (page: Page) => page.locator('page-presentation ion-footer');

test('a customer chooses options and a membership without a signal', async ({ page, phone, tenant, openAtWork }) => {
  await openAtWork('Quote and Sales', acme());
  await phone.set({ online: false });
  await present(page);
  await expect(footer(page)).toContainText(/1 selected.*\$1,100\.00/);

  const membershipIds = async () =>
    (await phone.table('APIMessages')).map(
      ({ record: { body } }) => body?.Memberships?.MembershipId ?? body?.MembershipId,
    );
  await openMemberships(page);
  await gold(page).dblclick();
  await expect(footer(page)).toContainText('$1,100.00');
  await expect.poll(membershipIds).not.toContain(GOLD);
  await gold(page).click();
  await expect(footer(page)).toContainText(/Includes membership cost.*\$1,089\.00/);
  await expect(optionCard(page, 'Bathroom')).toContainText(/Today's price\s*\$990\.00.*You're saving\s*\$110\.00/);

  // The choice survives a restart of the app.
  await expect.poll(async () => JSON.stringify(await phone.table('Projects'))).toContain('"isMembership":true');
  expect(await membershipIds()).toEqual([GOLD, GOLD]);
  await page.reload();
  await expect(page).toHaveURL(/\/tabs\//);
  await present(page);
  await expect(footer(page)).toContainText(/1 selected.*Includes membership cost.*\$1,089\.00/);
  await optionCard(page, 'Kitchen').getByRole('checkbox').click();
  await expect(footer(page)).toContainText(/2 selected.*\$1,584\.00/);

  await button(page, 'Proceed').dblclick();
  await expect(page).toHaveURL(/\/billing$/);
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/\/presentation$/);
  await expect(footer(page)).toContainText('$1,584.00');
  await phone.happens('App', 'backButton');
  await expect(page).toHaveURL(/\/tabs\//);

  const waiting = await phone.table('APIMessages');
  expect(waiting.map(({ apiType, record }) => [apiType, record.url.split('?')[0], record.body])).toMatchObject([
    ['post', expect.stringMatching(/costCenters\/$/), { Name: 'Membership', Memberships: { MembershipId: GOLD } }],
    ['patch', `/quotes/${QUOTE}`, { MembershipId: GOLD }],
    ['patch', expect.stringMatching(`costCenters/${KITCHEN}$`), { Type: 'Primary' }],
  ]);
  expect((await tenant.requests({ path: `quotes/${QUOTE}` })).filter(({ method }) => method !== 'GET')).toEqual([]);
});

test('a quote in Service is presented as the office priced it, and turning back leaves it as it was', async ({
  page,
  phone,
  openAtWork,
}) => {
  await openAtWork('Quote and Sales', acme());
  await openSale(page, { address: '/presentation', isQuotesInService: true });
  await optionCard(page, 'Kitchen').getByRole('checkbox').click();
  await expect(footer(page)).toContainText(/2 selected.*\$1,650\.00/);
  await expect(button(page, '* Get a better price with our memberships.')).toBeHidden();
  await expect(optionCard(page, 'Kitchen')).not.toContainText('You could save');
  await expect.poll(async () => (await phone.table('APIMessages')).length).toBe(1);
  await button(page, 'Back').click();
  await expect.poll(() => phone.table('APIMessages')).toEqual([]);
});
