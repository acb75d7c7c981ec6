/*
 * Makes and reopens quotes without a connection, and bills worked hours with one. The offline
 * tests look at two tables of the phone: the projects, where unfinished quotes are kept as drafts,
 * and the messages that wait to be sent. The last test goes the other way and checks the order of
 * the requests that reach the server. Several buttons are double-clicked on purpose, since a
 * repeated tap must not open or store anything twice.
 */
import { expect, test } from './support/app.ts';
import { button } from './support/login.ts';
import { ACME, SITE, addTaps, shop, shown, startQuote } from './support/sales.ts';

test('a quote is made at the kitchen table, without a signal', async ({ page, phone, openAtWork }) => {
  await openAtWork('Quote and Sales', shop);
  await phone.set({ online: false });
  await startQuote(page);
  await button(page, 'Next').dblclick();
  const option = shown(page, 'new-estimate');
  await expect(option).toContainText('Plumbing');
  await addTaps(page, 2);
  // The first press returns from the added item to the price book, the second from there to the
  // quote's option.
  await phone.happens('App', 'backButton');
  await expect(shown(page, 'price-book')).toBeVisible();
  await phone.happens('App', 'backButton');
  // Two taps come to 280 without tax, and 10% adds 28.
  await expect(option.locator('ion-footer')).toContainText('$308.00');
  await button(page, 'Done').dblclick();
  await expect(page).toHaveURL(/\/job-quote$/);

  // The draft still has 0 as its tarVEXId, the field by which a job known to the server is looked
  // up in the last test.
  const drafts = (await phone.table('Projects')).filter(({ draft }) => draft);
  expect(drafts).toMatchObject([
    {
      tarVEXId: 0,
      record: { sections: [{ costCenters: [{ name: 'Plumbing', totals: { taxExc: 280, taxInc: 308 } }] }] },
    },
  ]);
  const Labors = [{ LaborType: 31, Total: { Qty: 1 } }];
  const CostCenters = [{ CostCenter: 11, Catalogs: [{ StockItem: 901, Total: { Qty: 2 } }], Labors }];
  // An array must match in length too, so the double click on Done may leave only one message
  // waiting. Its body carries the customer, the site and the items added offline.
  expect(await phone.table('APIMessages')).toMatchObject([
    {
      entityType: 'project',
      apiType: 'post',
      record: { body: { CustomerId: ACME, SiteId: SITE, MembershipId: -1, Sections: [{ CostCenters }] } },
    },
  ]);
});

test('an unfinished quote is there after a restart, and a quote without a customer leaves no draft', async ({
  page,
  phone,
  openApp,
  openAtWork,
}) => {
  await openAtWork('Quote and Sales', shop);
  await phone.set({ online: false });
  await startQuote(page);
  const quote = shown(page, 'create-project');
  await quote.getByText('Acme Manly').click();
  await button(page, 'Remove').click();
  await expect(button(page, 'Next')).toBeDisabled();
  // With Next disabled, the only way is back. That must drop the draft already stored, even on a
  // double click.
  await quote.getByRole('button', { name: 'Back', exact: true }).dblclick();
  await expect(page).toHaveURL(/\/tabs\/agenda$/);
  expect((await phone.table('Projects')).filter(({ draft }) => draft)).toEqual([]);

  await startQuote(page);
  await button(page, 'Next').click();
  await addTaps(page, 1);
  await phone.happens('App', 'backButton');
  await phone.happens('App', 'backButton');
  const option = shown(page, 'new-estimate');
  await option.getByRole('textbox', { name: 'Description' }).click();
  await page.keyboard.type('Brass');
  // Waits until the typed text is in the phone's table. Restarting sooner could lose it and make
  // the test fail by chance.
  await expect.poll(async () => JSON.stringify(await phone.table('Projects'))).toContain('Brass');

  // Opening the app again stands for the restart. What shows afterwards can only come from
  // storage.
  await openApp();
  await page.locator('ion-tab-button').filter({ hasText: 'Drafts' }).click();
  await shown(page, 'drafts').getByText('Acme Pty Ltd').click();
  await page.locator('page-job-quote').getByText('Plumbing').click();
  await expect(option).toContainText('Brass');
  // One tap this time, so half of the earlier 308.00.
  await expect(option.locator('ion-footer')).toContainText('$154.00');
  await option.getByRole('button', { name: 'Delete Tap' }).click();
  await button(page, 'Yes').click();
  await expect(option.locator('ion-footer')).toContainText('$0.00');

  // Removing the site and going back changes nothing.
  await button(page, 'Done').click();
  await button(page, 'Edit Customer').click();
  await quote.getByText('Acme Manly').click();
  await button(page, 'Remove').click();
  await expect(quote.getByRole('button', { name: 'Done', exact: true })).toBeDisabled();
  // Done is disabled without a site, so the page is left with the back button. The removal must be
  // dropped, and the quote still shows its site and cost centre.
  await phone.happens('App', 'backButton');
  await expect(shown(page, 'job-quote')).toContainText(/Acme Manly.*Plumbing/s);
});

test('the hours worked are billed on a cost centre, once the server has what was changed', async ({
  page,
  tenant,
  openAtWork,
}) => {
  await openAtWork('Quote and Sales');
  // Opens the page for a cost centre directly, without going through the menus. It takes job 1004
  // from the phone's own table and picks the first cost centre of its first section. The choice is
  // handed over in navParams, which must be set before navigating.
  await page.evaluate(async () => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const { localStore } = await app.logoutService.loginService();
    const projects = [...localStore.tables].find(({ DB_KEY }) => DB_KEY === 'Projects');
    const project = await projects.get({ filters: { tarVEXId: 1004 }, returnFirst: true });
    const [{ tarVEXId: sectionID, costCenters }] = project.sections;
    projects.navParams = { project, estimate: costCenters[0], sectionID, isService: true };
    await app.moduleNavigation.navController.navigateForward('/estimates-pricebook-tabs');
  });
  const costCentre = shown(page, 'new-estimate');
  await costCentre.getByLabel('Cost centre name').fill('Hot water, ground floor');
  // The changed name is refused at first. Billing must stop there, with a message, and must not go
  // on to the hours.
  await tenant.answer({ method: 'PATCH', path: 'costCenters', status: 500 });
  await button(page, 'BILL HOURS WORKED').click();
  await expect(page.getByText('Project update failed please retry.')).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'BILL HOURS WORKED').click();
  await expect(costCentre.getByText('BILL HOURS WORKED')).toBeHidden();
  // Requests come in the order sent: the name refused, the same name again, and only then the one
  // that bills the hours. If billing didn't wait for the name, the second request would already be
  // the one with IsResolve.
  const [refused, sent, resolve] = await tenant.requests({ method: 'PATCH', path: 'costCenters' });
  expect([refused.body, sent.body]).toMatchObject(Array(2).fill({ Name: 'Hot water, ground floor' }));
  expect(sent.query['module']).toBe('SE');
  expect(resolve.body).toEqual({ Name: 'Hot water, ground floor', IsResolve: 1 });
  await button(page, 'Done').click();
  await expect(page).toHaveURL(/\/tabs\/agenda$/);
});
