/*
 * Builds the records of a small company and drives the Sales pages with them. The exported ids tie
 * the two together: a journey resets its tenant with the records, then opens the quote by the same
 * id. There are two ways in. One reaches into the app's services in the browser and lands on a
 * page directly; the other taps through the visible pages, so each of those steps must start on
 * the page where the step before it ended.
 */
import { expect, type Page } from '@playwright/test';
import { costCentreRecord, projectRecord } from '../../dev/tenant/new-project.ts';
import { SAM, inDays } from '../../dev/tenant/sample/company.ts';
import { button } from './login.ts';

export const ACME = 501;
export const SITE = 701;
export const GOLD = 1;
/**
 * Taken once when the module loads, so the issue date and the due date of the quote agree even if
 * a run passes midnight.
 */
export const DAY = inDays(0);

const address = { Address: '12 Wharf Street', City: 'Manly', State: 'QLD', PostalCode: '4179', Country: 'Australia' };
/**
 * The same object goes into the customer list and into the quote. The overrides given to `acme`
 * reach only the copy in the list, not the customer of the quote.
 */
const customer = {
  Id: ACME,
  CompanyId: 0,
  CompanyName: 'Acme Pty Ltd',
  IsCompany: true,
  IsSitesAvailable: true,
  Email: 'office@acme.example',
  Phone: '07 5550 0190',
  IsPONumberRequired: true,
  ActiveMembership: null,
  Contracts: [],
  LabourRates: [],
  PricingTiers: [],
  Address: address,
  Contacts: [
    {
      QuoteContacts: [
        { Id: 1, Name: 'Ann Lee', Email: 'ann@acme.example' },
        { Id: 2, Name: 'Front desk', Email: '' },
      ],
      AllContacts: [{ Id: 1, Name: 'Ann Lee', Email: 'ann@acme.example' }],
    },
  ],
};
const site = { Id: SITE, CompanyId: 0, Name: 'Acme Manly', ClientIds: [ACME], ZoneId: 1, Address: address };

/**
 * Department 11 is the Plumbing cost centre in `acme`. `more` is spread last and can replace it.
 */
const option = (Name: string, more: object) =>
  costCentreRecord(site, { DepartmentID: 11, DepartmentName: Name, ...more });
const oneOff = (Id: number, CostCentre: number, Description: string, SellPrice: number) => ({
  Id,
  CostCentre,
  List: 'oneOffs',
  Type: 'Material',
  Description,
  SellPrice,
  Total: { Qty: 1 },
});

export const QUOTE = 9002;
/**
 * These ids are the department keys in the quote's section and also the `CostCentre` of the
 * one-off lines. That is what puts 500 on the kitchen and 1000 on the bathroom.
 */
export const KITCHEN = 21;
export const BATHROOM = 22;

/**
 * A company with only a few prices to know, for `tenant.reset`. It has a quote of two options, for a customer who wants
 * an order number.
 */
export const acme = (more: object = {}) => ({
  customers: [{ ...customer, ...more }],
  sites: [site],
  costCentres: [
    { Id: 11, Name: 'Plumbing', CompanyId: 0, IsMembership: false, Archived: false },
    { Id: 12, Name: 'Memberships', CompanyId: 0, IsMembership: true, Archived: false },
  ],
  memberships: [
    {
      Id: GOLD,
      CompanyId: 0,
      Name: 'Gold',
      SellPrice: 90,
      SellPriceInc: 99,
      SalesTaxCodeId: 1,
      Discount: 10,
      DurationNumber: 1,
      DurationValue: 'Year',
      IsArchived: false,
    },
  ],
  catalogue: { 901: { CompanyId: 0, Name: 'Tap', PartNo: 'TAP', TradePrice: 100, PricingTiers: [] } },
  labourRates: { 31: { CompanyId: 0, Name: 'Plumber', SellRate: 80, SellRateInc: 88, Multiplier: 1, TaxCodeId: 1 } },
  jobs: [],
  schedules: [],
  quotes: [
    projectRecord(customer, site, {
      Id: QUOTE,
      CompanyId: 0,
      Type: '',
      IsQuote: true,
      RequestNo: 'New taps',
      DateIssued: DAY,
      DueDate: DAY,
      Technician: SAM,
      Sections: {
        20: {
          SectionName: '',
          IsSectionVariational: false,
          Departments: {
            [KITCHEN]: option('Kitchen', { IsOptional: true, DepartmentNotes: 'Sink and mixer' }),
            [BATHROOM]: option('Bathroom', {}),
          },
        },
      },
    }),
  ],
  salesLines: [oneOff(1, KITCHEN, 'Kitchen fittings', 500), oneOff(2, BATHROOM, 'Bathroom fittings', 1000)],
});

/**
 * Adds ten percent, the ratio of 80 to 88 in the labour rate. The product is not rounded: 100
 * gives 110.00000000000001, so an exact comparison with 110 would fail.
 */
const price = (of: number) => ({
  TradePrice: of,
  TradePriceInc: of * 1.1,
  BuyTradePrice: of,
  BuyTradePriceInc: of * 1.1,
});
const item = (Id: number, Name: string, of: number) => ({
  Id,
  CompanyId: 0,
  Name,
  PartNo: '',
  SearchTerm: '',
  DisplayOrder: Id,
  ParentGroupId: 0,
  SalesTaxCodeId: 1,
  EstimatedTime: 0.5,
  PricingTiers: [],
  ...price(of),
});

/** The company of `acme`, with its price book on the phone and a plumber who costs 80 dollars an hour. */
export const shop = {
  ...acme({ ServiceJobCostCenterId: 11 }),
  settings: { mobileAPIVersion: '3.9' },
  catalogueGroups: [],
  catalogue: [item(901, 'Tap', 100)],
  labourRates: [
    { Id: 31, CompanyId: 0, Name: 'Plumber', SellRate: 80, SellRateInc: 88, Multiplier: 1, IsDefault: true },
  ],
};

/** Opens a page of Sales with a project, as the pages before it do. With `allOptions` everything in it is sold. */
export const openSale = (
  page: Page,
  { address = '/billing', tarVEXId = QUOTE, allOptions = false, isQuotesInService = false } = {},
): Promise<void> =>
  page.evaluate(
    async ([path, tarVEXId, allOptions, isQuotesInService]) => {
      const app = (window as any).ng.getComponent(document.querySelector('app-root'));
      const { localStore } = await app.logoutService.loginService();
      // `tables` is iterable but spread into an array here, because `find` needs one. The table is
      // recognised by its `DB_KEY`.
      const projects = [...localStore.tables].find(({ DB_KEY }) => DB_KEY === 'Projects');
      const project = await projects.get({ filters: { tarVEXId }, returnFirst: true });
      projects.setInitialData(project);
      projects.navParams = { project, isQuotesInService };
      projects.loadEstimates();
      // Awaited before the navigation, so that the page opens with the selection already made.
      if (allOptions) await projects.updateSelections(project, isQuotesInService);
      await app.moduleNavigation.navController.navigateForward(path);
    },
    [address, tarVEXId, allOptions, isQuotesInService] as const,
  );

/** The visible page of this name. Others may wait hidden beneath it. */
export const shown = (page: Page, name: string) => page.locator(`page-${name}:not(.ion-page-hidden)`);

/** Begins a quote for Acme: "Next" leads to its first option. */
export async function startQuote(page: Page): Promise<void> {
  await page.locator('page-agenda ion-fab-button').click();
  await button(page, 'Quote').click();
  const quote = shown(page, 'create-project');
  await expect(button(page, 'Next')).toBeDisabled();
  // Customer and site both show "Choose" at this point, and a click on two matches would fail,
  // hence `first()`.
  await quote.getByText('Choose').first().click();
  await shown(page, 'customers').getByText('Acme Pty Ltd').click();
  await button(page, 'Add').click();
  // The first "Choose" disappears once the customer is chosen.
  await expect(quote.getByText('Choose')).toHaveCount(1);
  await quote.getByText('Choose').click();
  await shown(page, 'sites').getByText('Acme Manly').click();
  await button(page, 'Add').click();
  // The `s` flag lets the dot cross line breaks, as the two names may stand on separate lines.
  await expect(quote).toContainText(/Acme Pty Ltd.*Acme Manly/s);
}

/**
 * Needs a page with the "Price book" tab and ends on the list of parts, without going back.
 */
export async function addTaps(page: Page, qty: number): Promise<void> {
  await page.getByRole('tab', { name: 'Price book' }).click();
  await shown(page, 'price-book').getByText('Catalogue').click();
  // The clicks below need exactly one row, which holds while the catalogue has a single item.
  const row = shown(page, 'parts').locator('price-book-row');
  await row.getByRole('checkbox').click();
  await row.getByLabel('Qty Tap').fill(String(qty));
  // Presses "Add" twice in a row. The check after it looks for "Added" only, not for the quantity.
  await button(page, 'Add').dblclick();
  await expect(row).toContainText('Added');
}

/** An option on the page that the customer reads. */
export const optionCard = (page: Page, name: string) => page.locator('cost-centre-presentation', { hasText: name });
export const gold = (page: Page) => page.locator('membership-slider ion-checkbox', { hasText: 'Gold' });

/** Opens the presentation for the customer from the agenda. */
export async function present(page: Page): Promise<void> {
  // The name is matched by its beginning, because `button` would refuse a label with more text
  // after "Presentation".
  await page.getByRole('button', { name: /^Presentation/ }).click();
  // Waits for the kitchen option, so this works only for a quote that contains it.
  await expect(optionCard(page, 'Kitchen')).toBeVisible();
}

export const openMemberships = (page: Page): Promise<void> =>
  button(page, '* Get a better price with our memberships.').click();
