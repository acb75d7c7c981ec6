import type { Page } from '@playwright/test';
import { costCentreRecord, projectRecord } from '../../dev/tenant/new-project.ts';
import { SAM, inDays } from '../../dev/tenant/sample/company.ts';

export const ACME = 501;
export const SITE = 701;
export const GOLD = 1;
export const DAY = inDays(0);

const address = { Address: '12 Wharf Street', City: 'Manly', State: 'QLD', PostalCode: '4179', Country: 'Australia' };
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
export const KITCHEN = 21;
export const BATHROOM = 22;

/** A company with few and known prices, for `tenant.reset`: a quote of two options for a customer who wants an order number. */
export const acme = (more: object = {}) => ({
  customers: [{ ...customer, ...more }],
  sites: [site],
  costCentres: [
    { Id: 11, Name: 'Plumbing', CompanyId: 0, IsMembership: false, Archived: false },
    { Id: 12, Name: 'Memberships', CompanyId: 0, IsMembership: true, Archived: false },
  ],
  memberships: { [GOLD]: { Name: 'Gold', SellPrice: 90, SellPriceInc: 99, Discount: 10 } },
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

/** Opens a page of Sales with a project, as the pages before it do. With `allOptions` everything in it is sold. */
export const openSale = (
  page: Page,
  { address = '/billing', tarVEXId = QUOTE, allOptions = false, isQuotesInService = false } = {},
): Promise<void> =>
  page.evaluate(
    async ([path, tarVEXId, allOptions, isQuotesInService]) => {
      const app = (window as any).ng.getComponent(document.querySelector('app-root'));
      const { localStore } = await app.logoutService.loginService();
      const projects = [...localStore.tables].find(({ DB_KEY }) => DB_KEY === 'Projects');
      const project = await projects.get({ filters: { tarVEXId }, returnFirst: true });
      projects.setInitialData(project);
      projects.navParams = { project, isQuotesInService };
      projects.loadEstimates();
      if (allOptions) await projects.updateSelections(project, isQuotesInService);
      await app.moduleNavigation.navController.navigateForward(path);
    },
    [address, tarVEXId, allOptions, isQuotesInService] as const,
  );

/** What the pages of a new quote leave on the phone: two taps and an hour of work for Acme. */
export const makeDraft = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    const app = (window as any).ng.getComponent(document.querySelector('app-root'));
    const { localStore } = await app.logoutService.loginService();
    const find = (key: string) => [...localStore.tables].find(({ DB_KEY }) => DB_KEY === key);
    const projects = find('Projects');
    const [customerDetails] = await find('Customers').get();
    const [siteDetails] = await find('Sites').get();
    const priced = (Qty: number, SellPrice: number, more: object) => {
      const SellPriceInc = SellPrice * 1.1;
      const Totals = { TaxExc: Qty * SellPrice, TaxInc: Qty * SellPriceInc };
      return { Qty, SellPrice, SellPriceInc, SalesTaxCode: 1, Totals, ...more };
    };
    const project = projects.createObject();
    project.mapAPIData({
      Sections: [
        {
          CostCenters: [
            {
              Name: 'Plumbing',
              SetupCostCenterId: 11,
              Catalogs: [priced(2, 100, { StockItem: { Id: 901, Name: 'Tap', PartNo: 'TAP' } })],
              Labors: [priced(1, 80, { LaborTypeId: 31 })],
            },
          ],
        },
      ],
    });
    Object.assign(project, { isQuote: true, draft: true, customerDetails, siteDetails });
    await projects.store(project, true);
    app.appEventsService.eventService.publish('EVENT_API_CREATE_MESSAGE', {
      entityObj: project,
      customerObj: customerDetails,
      siteObj: siteDetails,
    });
  });

/** Takes the kitchen and the membership as well, which leaves on the phone what the presentation of the quote does. */
export const sellKitchenAndGold = (page: Page): Promise<void> =>
  page.evaluate(
    async ([quoteId, kitchenId, gold]) => {
      const app = (window as any).ng.getComponent(document.querySelector('app-root'));
      const { localStore } = await app.logoutService.loginService();
      const projects = [...localStore.tables].find(({ DB_KEY }) => DB_KEY === 'Projects');
      const project = await projects.get({ filters: { tarVEXId: quoteId }, returnFirst: true });
      const kitchen = project.getProjectCostCenters().find(({ tarVEXId }: any) => tarVEXId === kitchenId);
      Object.assign(kitchen, { isSelected: true, type: 'Primary' });
      const totals = { taxExc: 90, taxInc: 99 };
      const membership = new kitchen.constructor({
        name: 'Membership',
        type: 'Primary',
        isMembership: true,
        isSelected: true,
        setupCostCenterTarVEXId: 12,
        memberships: [{ membershipTarVEXId: gold, salesTaxCodeId: 1, name: 'Gold', qty: 1, totals }],
        totals,
      });
      project.sections[0].addCostCenter(membership);
      project.projectMembership = { tarVEXId: gold, discount: 10, isMembershipApplied: true };
      await projects.updateProject(project);
      const changes = [{ entityObj: membership }, { entityObj: project }, { entityObj: kitchen }];
      app.appEventsService.eventService.publish(
        'EVENT_API_CREATE_MESSAGE',
        changes.map(change => ({ ...change, projectObj: project })),
      );
    },
    [QUOTE, KITCHEN, GOLD] as const,
  );
