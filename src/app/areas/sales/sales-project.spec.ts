import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Customer } from '../customers/customer';
import { LabourRate } from '../prices/labour-rate';
import { PricingTier } from '../prices/pricing-tier';
import { CostCenter } from './cost-center';
import { SalesProject } from './sales-project';

const material = { Qty: 1, SellPrice: 100, SellPriceInc: 110 };

/** A quote with an option that is taken, one that is not, and a membership. */
const quote = (more: ServerRecord = {}) => {
  const project = fromServer(SalesProject, {
    MembershipId: 3,
    MembershipDiscount: 10,
    IsMembershipApplied: true,
    Sections: [
      {
        Id: 5,
        SectionName: 'Kitchen',
        CostCenters: [
          { Name: 'Tap', Type: 'Primary', Catalogs: [material] },
          { Name: 'Sink', Type: 'Optional', Catalogs: [material] },
        ],
      },
      {
        CostCenters: [
          { Name: 'Gold', Type: 'Primary', IsMembership: true, Memberships: [{ Totals: { TaxExc: 50, TaxInc: 55 } }] },
        ],
      },
    ],
    ...more,
  });
  project.setIsQuote(true);
  return project;
};
const names = (costCenters: CostCenter[]) => costCenters.map(({ name }) => name).join();

describe('the cost centres of a sales project', () => {
  it('are selected as the customer would take them', () => {
    const project = quote();
    expect(project.getProjectCostCenters(false)).toEqual([]);
    project.setSelectedCostCenters();
    expect(names(project.getProjectCostCenters(true))).toBe('Tap,Gold');
    expect(names(project.getProjectCostCenters(true, false))).toBe('Tap');
    expect(names(project.getProjectCostCenters(null, true))).toBe('Gold');
    project.setIsQuote(false);
    project.setSelectedCostCenters();
    expect(names(project.getProjectCostCenters(true))).toBe('Tap,Sink,Gold');
  });

  it('know their section, and are replaced and deleted in it', () => {
    const project = quote();
    const [tap, sink] = project.getProjectCostCenters();
    expect([tap.sectionName, tap.sectionID]).toEqual(['Kitchen', 5]);
    project.updateCostCenter(new CostCenter({ ...tap, name: 'Mixer' }));
    expect(names(project.getProjectCostCenters())).toBe('Mixer,Sink,Gold');
    expect(names(project.deleteMembershipCostCenters())).toBe('Gold');
    project.deleteCostCenter(sink.id);
    expect(names(project.getProjectCostCenters())).toBe('Mixer');
  });
});

describe('the totals of a sales project', () => {
  it.each([
    ['all cost centres less what the membership saves', {}, undefined, 250, 20, 230, 253],
    ['nothing less without a membership', { IsMembershipApplied: false }, undefined, 250, 0, 250, 275],
    ['only what is selected', {}, true, 150, 10, 140, 154],
  ])('are %s', (_, more, selected, subTotal, totalSavings, total, totalInc) => {
    const project = quote(more);
    project.setSelectedCostCenters();
    const totals = project.getProjectTotals(selected);
    expect(totals).toMatchObject({ subTotal, totalSavings, total });
    expect(totals.totalInc).toBeCloseTo(totalInc);
  });

  it('are what the options on the bill add up to', () => {
    const Catalogs = [{ Qty: 1, SellPrice: 0.95, SellPriceInc: 1.05 }];
    const project = quote({ Sections: [{ CostCenters: [{ Catalogs }, { Catalogs }, { Catalogs }] }] });
    project.updateCostCentersTotals();
    const [{ totals }] = project.getProjectCostCenters();
    expect(project.getProjectTotals().totalInc.toFixed(2)).toBe((3 * totals.taxInc).toFixed(2));
  });

  it('come with their discount from the cost centres that hold it', () => {
    const project = quote();
    project.updateCostCentersTotals(null, true);
    expect(project.getProjectTotals(null, true).total).toBe(0);
    project.updateCostCentersTotals();
    expect(project.getProjectTotals(null, true)).toMatchObject({ subTotal: 230, totalSavings: 0, total: 230 });
  });
});

describe('the first labour of a cost centre', () => {
  const rate = (Id: number, CompanyId: number, more: ServerRecord = {}) =>
    fromServer(LabourRate, { Id, CompanyId, IsDefault: true, SellRate: Id * 10, TaxCodeId: 2, ...more });
  const rates = [rate(1, 8), rate(2, 7, { IsRemoved: true }), rate(3, 7, { IsDefault: false }), rate(4, 7)];
  const customer = (...ids: number[]) =>
    fromServer(Customer, { LabourRates: ids.map(Id => ({ Id, IsDefault: Id !== 3, SellPrice: Id })) });

  it.each<[string, Customer | null, boolean, number, number]>([
    ['is at the default rate of the customer', customer(3, 1), false, 1, 1],
    ['is not at a rate of another company', customer(1, 4), true, 4, 4],
    ['is otherwise at the default rate of the company', customer(1), true, 4, 40],
    ['is at the first default rate if companies share them', null, false, 1, 10],
  ])('%s', (_, buyer, perCompany, laborTypeId, sellPrice) =>
    expect(new SalesProject().getDefaultCostCenterLabourRate(buyer, rates, perCompany, 7)).toMatchObject({
      laborTypeId,
      sellPrice,
      qty: 0,
    }),
  );

  it('is none without a default rate', () =>
    expect(new SalesProject().getDefaultCostCenterLabourRate(null, rates, true, 9)).toBeUndefined());
});

it.each([
  [
    'its own customer',
    { CustomerDetails: { CompanyName: 'Acme' }, CompanyCustomerDetails: { CompanyName: 'Bolt' } },
    'Acme',
  ],
  ['the company customer', { CustomerDetails: {}, CompanyCustomerDetails: { CompanyName: 'Bolt' } }, 'Bolt'],
  ['none', {}, ''],
])('a sales project has %s', (_, record, name) => {
  const project = fromServer(SalesProject, record);
  expect(project.getCustomerName()).toBe(name);
  project.mapAPIData({ Id: 4 });
  expect(project.getCustomerName()).toBe(name);
});

it('a sales project looks its pricing tier up once, and again for another one', async () => {
  const project = new SalesProject();
  const getBytarVEXId = vi.fn(async (Id: number) => fromServer(PricingTier, { Id }));
  getBytarVEXId.mockRejectedValueOnce(new Error('locked'));
  const tierId = async () => (await project.getProjectPricingtier({ getBytarVEXId }))?.tarVEXId;
  project.setPricingTierTarVEXId(4);
  expect([await tierId(), await tierId(), await tierId()]).toEqual([undefined, 4, 4]);
  expect(getBytarVEXId).toHaveBeenCalledTimes(2);
  project.setPricingTierTarVEXId(5);
  const slow = tierId();
  project.setPricingTierTarVEXId(6);
  expect([await slow, await tierId()]).toEqual([6, 6]);
});

it('a sales project comes back from the store with all that it holds, but for its pricing tier', () => {
  const project = quote({
    CustomerDetails: { CompanyName: 'Acme' },
    Salesperson: { Name: 'Ann', PrimaryContact: { Email: 'ann@acme.com' } },
    Schedules: [{ Blocks: [{ StartTime: '2026-03-02T08:00:00Z' }] }],
  });
  project.setProjectPricingtier(new PricingTier());
  project.setModuleName('QS');
  const restored = new SalesProject(JSON.parse(JSON.stringify(project)));
  project.setProjectPricingtier(undefined);
  expect(restored).toEqual(project);
  expect(restored.getSalesPersonEmail()).toBe('ann@acme.com');
  expect(restored.getScheduledTimeInfo()).toMatchObject({ startTime: '2026-03-02T08:00:00Z', endTime: '' });
  expect(restored.getScheduledTimeInfo(1)).toMatchObject({ startTime: '', endTime: '' });
});
