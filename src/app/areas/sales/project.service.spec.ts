import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { TaxCode } from '../prices/tax-code';
import { TaxCodeService } from '../prices/tax-code.service';
import { CostCenterAccessService } from '../projects/cost-center-access.service';
import { ItemPricesService } from './item-prices.service';
import { ProjectsService } from './project.service';
import { SalesProject } from './sales-project';

const material = { Id: 5, Qty: 1, SellPrice: 100, SellPriceInc: 110 };
const quote = (more: ServerRecord = {}) =>
  Object.assign(
    fromServer(SalesProject, {
      Id: 7,
      Sections: [
        { Id: 1, CostCenters: [{ Id: 13, Name: 'Gold', IsMembership: true }] },
        {
          Id: 2,
          CostCenters: [
            { Id: 11, Name: 'Tap', SetupCostCenterId: 101, Catalogs: [material] },
            { Id: 12, Name: 'Sink', SetupCostCenterId: 102, Type: 'Optional', Catalogs: [material] },
          ],
        },
      ],
      ...more,
    }),
    { isQuote: true },
  );

let projects: ProjectsService;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  TestBed.configureTestingModule({ providers: withSqlite() });
  projects = TestBed.inject(ProjectsService);
});

/** What waits to be sent. */
const waiting = async () =>
  (await TestBed.inject(ApiMessageDbService).get()).map(({ apiType, url }) => `${apiType} ${url.split('?')[0]}`);
const open = async (project: SalesProject) => {
  await projects.store(project);
  projects.setInitialData(project);
  projects.loadEstimates();
  return project;
};
const names = () => projects.estimates.map(({ name }) => name).join();

describe('the options of a project', () => {
  it('are listed with what they come to, memberships last', async () => {
    projects.loadEstimates();
    expect([names(), projects.sharedObject.formattedGrandTotal]).toEqual(['', 'No estimates added']);
    await open(quote());
    expect([names(), projects.sharedObject.formattedGrandTotal]).toEqual(['Tap,Sink,Gold', '$220.00']);
  });

  it.each([
    ['are deleted on the server, too', 7, 'delete /quotes/7/sections/2/costCenters/11'],
    ['are left out of a project that is still to be sent', 0, 'post /quotes/'],
  ])('%s', async (_, Id, message) => {
    await open(quote({ Id }));
    await projects.deleteEstimate(projects.estimates[0]);
    expect(await waiting()).toEqual([message]);
    expect([names(), projects.sharedObject.formattedGrandTotal]).toEqual(['Sink,Gold', '$110.00']);
    expect((await projects.get())[0].getProjectCostCenters()).toHaveLength(2);
  });

  it('stay if their deletion can’t be stored, as the technician is told', async () => {
    await open(quote());
    const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
    vi.spyOn(console, 'error').mockReturnValue();
    vi.spyOn(projects.dbService, 'write').mockRejectedValueOnce(new Error('The phone is full.'));
    await projects.deleteEstimate(projects.estimates[0]);
    expect(tell).toHaveBeenCalledOnce();
    expect([names(), projects.sharedObject.formattedGrandTotal]).toEqual(['Tap,Sink,Gold', '$220.00']);
    await projects.updateProject();
    expect(await waiting()).toEqual([]);
  });

  it('are all sold when they are billed', async () => {
    const project = await open(quote());
    projects.updateSelections(project, true);
    expect(await waiting()).toEqual([]);
    await projects.updateProject(project);
    expect(await waiting()).toEqual([
      'patch /quotes/7/sections/1/costCenters/13',
      'patch /quotes/7/sections/2/costCenters/11',
      'patch /quotes/7/sections/2/costCenters/12',
    ]);
    const [stored] = await projects.get();
    expect(stored.draft).toBe(true);
    for (const costCenter of stored.getProjectCostCenters())
      expect(costCenter).toMatchObject({ isSelected: true, type: 'Primary' });
  });
});

it('a project is sent and becomes a draft only by a change', async () => {
  await open(quote({ Description: 'Kitchen' }));
  await projects.updateProjectInfo('Kitchen', '');
  await projects.updateProject();
  expect([await waiting(), (await projects.get())[0].draft]).toEqual([[], false]);
  await projects.updateProjectInfo('Kitchen', 'Ring first');
  expect(await waiting()).toEqual(['patch /quotes/7']);
  expect((await projects.get())[0]).toMatchObject({ notes: 'Ring first', draft: true });
});

describe('a customer or site that the server has got to know', () => {
  const [ann, depot] = [fromServer(Customer, { FamilyName: 'Lee' }), fromServer(Site, { Name: 'Depot' })];
  const setUp = async () => {
    const [first, second, other] = [quote({ Id: 0 }), quote({ Id: 0 }), quote({ CustomerDetails: { Id: 3 } })];
    first.customerDetails = second.customerDetails = ann;
    second.siteDetails = depot;
    await projects.store([first, second, other]);
  };
  const known = () => [new Customer({ ...ann, tarVEXId: 4 }), new Site({ ...depot, tarVEXId: 5 })] as const;
  const ids = async () =>
    (await projects.get()).map(({ customerDetails, siteDetails }) => [
      customerDetails?.tarVEXId,
      siteDetails?.tarVEXId,
    ]);

  it('is known to every project', async () => {
    await setUp();
    const [customer, site] = known();
    await projects.updateCustomersSitesDetails([customer], [site]);
    expect(await ids()).toEqual([
      [4, undefined],
      [4, 5],
      [3, undefined],
    ]);
  });

  it('takes no project away when the projects cannot be read', async () => {
    await setUp();
    const [customer, site] = known();
    vi.spyOn(projects.dbService, 'select').mockRejectedValueOnce(new Error('locked'));
    await projects.updateCustomersSitesDetails([customer], [site]);
    expect(await ids()).toEqual([
      [0, undefined],
      [0, 0],
      [3, undefined],
    ]);
  });
});

it('a technician sees or may enter only the cost centres that are assigned to him', async () => {
  await TestBed.inject(UserService).update({ assignedCostCenters: [102] });
  const access = TestBed.inject(CostCenterAccessService);
  const project = quote();
  await access.lockUnavailableCostcentres(project);
  expect(project.getProjectCostCenters().map(({ hasEmployeeAccess }) => hasEmployeeAccess)).toEqual([
    false,
    false,
    true,
  ]);
  const available = await access.filterAvailableCostcentres(project);
  expect(available.getProjectCostCenters().map(({ name }) => name)).toEqual(['Sink']);
  expect(project.getProjectCostCenters()).toHaveLength(3);
});

it('items are priced anew under their tax codes, and options less what a membership takes off', async () => {
  await TestBed.inject(TaxCodeService).store([fromServer(TaxCode, { Id: 2, Rate: 20 })]);
  const tap = { ...material, SalesTaxCode: 2, RegularSellPrice: 100, AddOnSellPrice: 150, AddOnSellPriceInc: 165 };
  const project = quote({
    MembershipId: 1,
    MembershipDiscount: 10,
    IsMembershipApplied: true,
    Sections: [{ CostCenters: [{ Catalogs: [tap] }] }],
  });
  await TestBed.inject(ItemPricesService).recalculateProjectTotal(project);
  const [{ catalogs, totals }] = project.getProjectCostCenters();
  expect(catalogs[0]).toMatchObject({ sellPriceInc: 120, regularSellPriceInc: 120, addonSellPriceInc: 180 });
  expect(totals.taxInc).toBe(108);
});

it('the contact of a company is reached by its second number', () => {
  const contact = (CustomerDetails: object) => projects.getContactDetails(quote({ CustomerDetails })).customerContact;
  const numbers = { Mobile: '0491 570 006', AltPhone: '07 5550 0121' };
  expect(contact({ ...numbers, IsCompany: true, CompanyName: 'Acme' })).toMatchObject({
    name: 'Acme',
    mobile: '07 5550 0121',
  });
  expect(contact(numbers).mobile).toBe('0491 570 006');
  expect(contact({})).toEqual({ name: '', mobile: '', phone: '', email: '' });
});
