/*
 * Renders the real page over a local store and checks which memberships it offers, how they change
 * the total and when the customer may go on. Before each test the store is filled with two
 * companies' data. `open()` then builds a project, hands it to `ProjectsService`, creates the page
 * and returns helpers that read and tap what is rendered. The offers can be read only after
 * `openOffers()`, which waits for loading to end and opens the footer.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withSqlite } from '../../../../testing/local-store';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { Membership } from '../../../areas/customers/membership';
import { MembershipsService } from '../../../areas/customers/memberships.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { formatDate } from '../../../base/basics/dates';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { PresentationPage } from './presentation.page';

const [GOLD, SILVER, OLD, OTHER] = [3, 4, 5, 6];
/**
 * `more` is spread last, so it can replace a default such as the company. Prices are 90 without
 * and 99 with tax; the settings below include tax, so the tests expect $99.00.
 */
const membership = (Id: number, Name: string, Discount: number, more: object = {}) =>
  fromServer(Membership, { Id, Name, Discount, CompanyId: 1, SellPrice: 90, SellPriceInc: 99, ...more });

beforeEach(async () => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: MobileSecurityGroupService, useValue: { canViewPricing: async () => true } },
      { provide: NavController, useValue: {} },
    ],
  });
  // With a setup that is not shared, the page must keep to the records of the project's own
  // company, which is 1.
  const company = { isMultiCompany: true, sharedSetup: false };
  await TestBed.inject(ConfigService).update({ settings: { company, incTax: true } });
  await TestBed.inject(SetupCostCentersService).store([
    fromServer(SetupCostCenter, { Id: 21, CompanyId: 2, IsMembership: true }),
    fromServer(SetupCostCenter, { Id: 12, CompanyId: 1, IsMembership: true }),
  ]);
  // Stored with Silver ahead of Gold, so the expected order can't come from the store alone. The
  // one of company 2 has the highest discount and would lead the list if it were let through.
  await TestBed.inject(MembershipsService).store([
    membership(SILVER, 'Silver', 5),
    membership(GOLD, 'Gold', 10),
    membership(OLD, 'Old', 20, { IsArchived: true }),
    membership(OTHER, 'Of another company', 30, { CompanyId: 2 }),
  ]);
});

/**
 * `record` comes last in the project, so a test can replace even `Sections`.
 */
async function open(record: ServerRecord) {
  const kitchen = { Id: 11, Type: 'Primary', OneOffs: [{ Qty: 1, SellPrice: 100, SellPriceInc: 110 }] };
  const project = fromServer(SalesProject, {
    Id: 7,
    CompanyId: 1,
    Sections: [{ Id: 2, CostCenters: [kitchen] }],
    ...record,
  });
  project.setIsQuote(true);
  project.setSelectedCostCenters();
  // Must precede `createComponent()`, because the page reads the project and the parameters while
  // it is constructed.
  Object.assign(TestBed.inject(ProjectsService), { project, navParams: {} });
  const fixture = TestBed.createComponent(PresentationPage);
  fixture.autoDetectChanges();
  const element: HTMLElement = fixture.nativeElement;
  // The page waits 100 milliseconds and then for a second without events before it is complete, so
  // the text is polled for up to five seconds.
  const shows = (text: string | RegExp) =>
    vi.waitFor(() => expect(element.textContent!.replace(/\s+/g, ' ')).toMatch(text), { timeout: 5000 });
  const offers = () =>
    [...element.querySelectorAll('membership-slider ion-checkbox')].map(({ textContent }) =>
      textContent!.replace(/\s+/g, ' ').trim(),
    );
  const tap = async (name: string, checked = true) => {
    const box = [...element.querySelectorAll('membership-slider ion-checkbox')].find(one =>
      one.textContent!.includes(name),
    );
    // Sends the event that the slider listens to, with the one detail that its template reads.
    box!.dispatchEvent(new CustomEvent('ionChange', { detail: { checked } }));
    await fixture.whenStable();
  };
  return { element, fixture, offers, project, shows, tap };
}

/**
 * A negative number of days gives a membership that has expired: -3 puts its last day three days
 * back. A day has 86,400,000 milliseconds.
 */
const holder = (Id: number, days: number) => ({
  CustomerDetails: {
    ActiveMembership: { Id, Name: 'His own', ExpiryDate: formatDate(new Date(Date.now() + days * 86_400_000)) },
  },
});

const openOffers = async ({ element, shows }: Awaited<ReturnType<typeof open>>) => {
  await shows('Get a better price');
  element.querySelector<HTMLElement>('ion-footer > button')!.click();
  await shows('Silver');
};

// Each row holds a name, what is added to the project, the offers expected in order, and what the
// project must have noted. `toMatchObject` compares just the named properties, so an empty object
// asks for nothing in particular.
it.each<[string, ServerRecord, string[], object]>([
  ['the memberships on sale, the best first', {}, ['Gold * Price $99.00', 'Silver Price $99.00'], { tarVEXId: 0 }],
  [
    'the one that the customer has, which is noted',
    holder(SILVER, 3),
    ['Gold * Price $99.00', 'Silver Existing'],
    { tarVEXId: SILVER, isMembershipApplied: false },
  ],
  ['one that has expired for its price', holder(SILVER, -3), ['Gold * Price $99.00', 'Silver Price $99.00'], {}],
  [
    'one that is no longer sold to whoever has it',
    holder(OLD, 3),
    ['Old * Existing', 'Gold Price $99.00', 'Silver Price $99.00'],
    { tarVEXId: OLD },
  ],
])('offers %s', async (_, record, offered, noted) => {
  const page = await open(record);
  await openOffers(page);
  expect(page.offers()).toEqual(offered);
  expect(page.project.projectMembership).toMatchObject(noted);
});

// The option costs $110.00 with tax. Silver's 5% makes that 104.50, with nothing added because the
// customer has it already. Gold's 10% makes it 99, and its own price of 99 brings the total to
// 198.
it('takes only the price of a membership that the customer lacks', async () => {
  const page = await open(holder(SILVER, 3));
  await openOffers(page);
  await page.shows(/selected\s*\$110\.00/);
  await page.tap('Silver');
  await page.shows(/Membership applied\s*\$104\.50/);
  await page.tap('Gold');
  await page.shows(/Includes membership cost\s*\$198\.00/);
  // 12 is the membership cost center of company 1; 21 belongs to the other company.
  expect(page.project.getProjectCostCenters(true, true)).toMatchObject([{ setupCostCenterTarVEXId: 12 }]);
  await page.tap('Gold', false);
  await page.shows(/selected\s*\$110\.00/);
  // Once Gold is given up, the customer's own membership is noted again, but not applied.
  expect(page.project.projectMembership).toMatchObject({ tarVEXId: SILVER, isMembershipApplied: false });
});

it('goes on without an option only with a membership, and tries again what could not be read', async () => {
  // Fails just once, and is set up before the page exists, because loading starts in the
  // constructor. The button for trying again then gets the real memberships.
  vi.spyOn(TestBed.inject(MembershipsService), 'get').mockRejectedValueOnce(new Error('locked'));
  const page = await open({ Sections: [{ Id: 2, CostCenters: [] }] });
  await page.shows('Something went wrong');
  page.element.querySelector<HTMLElement>('load-failure ion-button')!.click();
  await openOffers(page);
  const proceed = page.element.querySelector<HTMLIonButtonElement>(
    'ion-header > ion-button, ion-header ion-button[fill=solid]',
  )!;
  // There are no options to select here, so a bought membership is the one thing that can enable
  // the button.
  expect(proceed.disabled).toBe(true);
  await page.tap('Gold');
  expect(proceed.disabled).toBe(false);
});
