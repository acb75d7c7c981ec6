import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../../testing/local-store';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { CatalogueItem } from '../../../areas/prices/catalogue-item';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PricingTier } from '../../../areas/prices/pricing-tier';
import { TaxCode } from '../../../areas/prices/tax-code';
import { TaxCodeService } from '../../../areas/prices/tax-code.service';
import { CostCenterItem } from '../../../areas/sales/cost-center-item';
import { CostCenterOneOffItem } from '../../../areas/sales/cost-center-one-off-item';
import { PriceBookItem, lineOf } from '../../../areas/sales/price-book-lines';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { EventService } from '../../../base/basics/event.service';
import { ApiMessageDbService } from '../../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../../base/queue/api-message-intake.service';
import { ConfigService } from '../../../base/server/config.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { OpenOption } from './open-option.service';

const PLUMBING = 11;
const GAS = 12;
const FIVE_PERCENT = 2;

const plumber = fromServer(LabourRate, {
  Id: 31,
  Name: 'Plumber',
  SellRate: 80,
  SellRateInc: 88,
  Multiplier: 1,
  IsDefault: true,
  TaxCodeId: 1,
});
const helper = fromServer(LabourRate, { Id: 32, Name: 'Helper', SellRate: 40, SellRateInc: 44, Multiplier: 2 });
const tap = fromServer(CatalogueItem, {
  Id: 901,
  Name: 'Tap',
  PartNo: 'T1',
  EstimatedTime: 0.5,
  TradePrice: 150,
  TradePriceInc: 165,
  BuyTradePrice: 100,
  BuyTradePriceInc: 110,
  SalesTaxCodeId: 1,
  PricingTiers: [
    { Id: 3, Prices: [{ Setting: 'Fixed Sell Price', SellPrice: 99.95, SellPriceInc: 109.945 }] },
    { Id: 4, Prices: [{ IsAddOnEnabled: true, AddOnPrice: 140, AddOnPriceInc: 154 }] },
    { Id: 5, Prices: [{ Setting: 'Own Markup', Markup: 33.3 }] },
  ],
});
const kit = fromServer(PrebuildItem, {
  Id: 10,
  Name: 'Kit',
  Time: 1.5,
  SalesTaxCodeId: 1,
  LabourDefaultsTicked: true,
  Materials: 60,
  MaterialsInc: 66,
  MaterialSellPriceDefaultsTicked: true,
});
const callOut = fromServer(PrebuildItem, {
  Id: 11,
  Name: 'Call-out',
  Time: 1,
  SalesTaxCodeId: 1,
  IsServiceFee: true,
  FlatRate: true,
  RegularSellPrice: 95,
  RegularSellPriceInc: 104.5,
});
const oneOff = (SellPriceInc: number, isMaterial = true) =>
  Object.assign(fromServer(CostCenterOneOffItem, { Qty: 1, SellPriceInc, Description: 'Skip' }), { isMaterial });

let option: OpenOption;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  TestBed.configureTestingModule({ providers: [withSqlite(), OpenOption] });
  await TestBed.inject(ConfigService).update({ settings: { company: { isMultiCompany: false }, incTax: true } });
  await TestBed.inject(NumbersService).loadCountryCurrencies();
  await TestBed.inject(LabourRatesService).store([plumber, helper]);
  await TestBed.inject(SetupCostCentersService).store(
    Object.entries({ [PLUMBING]: 'Plumbing', [GAS]: 'Gas' }).map(([Id, Name]) =>
      fromServer(SetupCostCenter, { Id: Number(Id), Name }),
    ),
  );
  const defaults = { IsPartIncomeDefault: true, IsLaborIncomeDefault: true };
  await TestBed.inject(TaxCodeService).store(
    [
      { Id: 1, Rate: 10, ...defaults },
      { Id: FIVE_PERCENT, Rate: 5 },
    ].map(code => fromServer(TaxCode, code)),
  );
  option = TestBed.inject(OpenOption);
});

/** A quote for a customer whose work is plumbing, with the option at the given place or a new one. */
async function open(record: ServerRecord = {}, at?: number, more: Partial<SalesProject> = {}): Promise<SalesProject> {
  const CustomerDetails = { Id: 501, ServiceJobCostCenterId: PLUMBING };
  const project = fromServer(SalesProject, { CustomerDetails, SiteDetails: { Id: 701 }, ...record });
  Object.assign(project, { isQuote: true, ...more });
  await TestBed.inject(ProjectsService).store(project, true);
  await option.open(project, at === undefined ? null : project.getProjectCostCenters()[at]);
  return project;
}

const line = (
  item: PriceBookItem,
  qty: number,
  project: SalesProject,
  withAddon = false,
  tier: PricingTier | null = null,
) => lineOf(item, qty, { project, tier }, withAddon);

const membership = { MembershipId: 1, MembershipDiscount: 10, IsMembershipApplied: true };

it.each<[string, ServerRecord, (project: SalesProject) => CostCenterItem[], (number | string)[]]>([
  // Without tax, with it, what the labour costs and what is saved
  ['tax of the company', {}, project => [line(tap, 2, project)], [280, 308, '$88.00', '$0.00']],
  ['a membership', membership, project => [line(tap, 2, project)], [252, 277.2, '$79.20', '$30.80']],
  [
    'tax codes of its own',
    { ItemTaxCodeId: FIVE_PERCENT, LabourTaxCodeId: FIVE_PERCENT },
    project => [line(tap, 2, project)],
    [280, 294, '$84.00', '$0.00'],
  ],
  ['a fixed price', { PricingTierId: 3 }, project => [line(tap, 3, project)], [419.85, 461.84, '$132.00', '$0.00']],
  [
    'a tier with its own markup',
    { PricingTierId: 5, MaterialMarkup: 20 },
    project => [line(tap, 1, project, false, fromServer(PricingTier, { Id: 5 }))],
    // The price with tax, 219.945, rounds down, because its binary value is a little less.
    [239.95, 263.94, '$44.00', '$0.00'],
  ],
  [
    'the markup of the customer',
    { PricingTierId: 9, MaterialMarkup: 12.5 },
    project => [line(tap, 1, project, false, fromServer(PricingTier, { Id: 9, PriceBased: 'Buy' }))],
    [152.5, 167.75, '$44.00', '$0.00'],
  ],
  ['an add-on', { PricingTierId: 4 }, project => [line(tap, 1, project, true)], [180, 198, '$44.00', '$0.00']],
  [
    'an add-on with a tax code of its own',
    { PricingTierId: 4, ItemTaxCodeId: FIVE_PERCENT },
    project => [line(tap, 1, project, true)],
    [180, 191, '$44.00', '$0.00'],
  ],
  [
    'a pre-build, whose labour counts beyond the time of the fee',
    membership,
    project => [line(kit, 2, project), line(callOut, 1, project)],
    [337.5, 371.25, '$158.40', '$41.25'],
  ],
  ['what was typed in with its tax', {}, () => [oneOff(19.99), oneOff(55, false)], [68.17, 74.99, '$0.00', '$0.00']],
])('an option is priced with %s', async (_, record, linesOf, [taxExc, taxInc, labour, savings]) => {
  const project = await open(record);
  for (const item of linesOf(project)) await option.addItem(item);
  expect(option.estimate.totals).toEqual({ taxExc, taxInc });
  expect(option).toMatchObject({ labourTotal: labour, savings });
  expect(option.formattedTotal).toMatch(new RegExp(`^\\$${(taxInc as number).toFixed(2)} Inc Tax$`));
});

it('a line that the office has priced keeps its price, and the tax on it, with another quantity', async () => {
  const project = await open({ PricingTierId: 4, ItemTaxCodeId: FIVE_PERCENT });
  const priced = Object.assign(line(tap, 1, project), { isAutoCalculated: false });
  await option.addItem(priced);
  // The server has rounded one of these two prices.
  priced.setSellPrice(47.57);
  priced.setSellPriceInc(49.95);
  priced.setQty(10);
  await option.updateItem();
  // The second amount of each sum is the labour of ten taps.
  expect(option.estimate.totals).toEqual({ taxExc: 475.7 + 400, taxInc: 499.5 + 440 });
});

it('what the office takes off the price stays until a line is changed', async () => {
  const Catalogs = [{ Id: 5, Qty: 1, SellPrice: 100, SellPriceInc: 110 }];
  const costCenter = { Id: 21, SetupCostCenterId: PLUMBING, Totals: { TaxExc: 90, TaxInc: 99 }, Catalogs };
  await open({ Sections: [{ CostCenters: [costCenter] }] }, 0);
  option.estimateFormGroup.patchValue({ description: 'As seen' });
  await option.save();
  expect(option.formattedTotal).toBe('$99.00 Inc Tax');
  await option.addItem(oneOff(11));
  expect(option.formattedTotal).toBe('$121.00 Inc Tax');
});

it('in the US a line that was typed in costs what was typed, whichever tax is added', async () => {
  TestBed.inject(NumbersService).isUSBuild = true;
  await open({ ItemTaxCodeId: -1, LabourTaxCodeId: FIVE_PERCENT });
  const skip = Object.assign(oneOff(110), { sellPrice: 100 });
  await option.addItem(skip);
  expect(skip.totals).toEqual({ taxExc: 100, taxInc: 105 });
});

it('labour lines share the hours by what their rates weigh, until the technician sets them', async () => {
  const project = await open();
  await option.addItem(line(tap, 4, project));
  await option.addItem(line(kit, 2, project));
  await option.addItem(line(callOut, 3, project));
  await option.addItem(line(helper, 7, project));
  await option.addItem(line(plumber, 7, project));
  const hours = () => option.estimate.labors.map(({ qty, isAutoCalculated }) => [qty, isAutoCalculated]);
  expect(hours()).toEqual(Array(2).fill([4 / 1.5, true]));
  await option.onAutoCalcChange(false);
  await option.deleteItem(option.estimate.catalogs[0]);
  expect(hours()).toEqual(Array(2).fill([4 / 1.5, false]));
  await option.onAutoCalcChange(true);
  expect(hours()).toEqual(Array(2).fill([2 / 1.5, true]));
});

it('an option has the name of its cost centre until another one is typed', async () => {
  await open();
  const { heading } = option.estimateFormGroup.controls;
  const change = (id: number) => TestBed.inject(EventService).publish('EVENT_ESTIMATE_COSTCENTER_CHANGE', id);
  change(GAS);
  expect([heading.value, option.estimate.name]).toEqual(['Gas', 'Gas']);
  heading.setValue('Cooker');
  change(PLUMBING);
  expect([option.costCentreTitle, option.estimate.name]).toEqual(['Plumbing', 'Cooker']);
});

describe('tells the server', () => {
  const SENT = {
    Id: 9002,
    Sections: [
      { Id: 19, IsVariation: true },
      {
        Id: 20,
        CostCenters: [
          {
            Id: 21,
            Name: 'Sink',
            SetupCostCenterId: PLUMBING,
            Catalogs: [{ Id: 5, Qty: 1, SellPrice: 100, StockItem: { Id: 900 } }],
            Labors: [{ Id: 6, LaborTypeId: 31, IsAutoCalculated: true }],
          },
        ],
      },
    ],
  };
  const waiting = async () =>
    (await TestBed.inject(ApiMessageDbService).get()).map(({ apiType, url, body }) => [
      apiType,
      url.split('?')[0],
      body,
    ]);

  it('of a new quote as a whole, and stores what was typed', async () => {
    const project = await open();
    await option.addItem(line(tap, 2, project));
    option.estimateFormGroup.patchValue({ heading: ' ', description: 'As seen' });
    expect(await option.save()).toBe(true);
    const [costCenter] = (await TestBed.inject(ProjectsService).getById(project.id))!.getProjectCostCenters();
    expect(costCenter).toMatchObject({ name: 'Plumbing', description: 'As seen', type: 'Optional' });
    const Labors = [{ LaborType: 31, Total: { Qty: 1 } }];
    const CostCenters = [{ CostCenter: PLUMBING, Catalogs: [{ StockItem: 901, Total: { Qty: 2 } }], Labors }];
    expect(await waiting()).toMatchObject([['post', '/quotes/', { CustomerId: 501, Sections: [{ CostCenters }] }]]);
  });

  it.each([
    ['a quote', true, false, 1],
    ['a job, if it isn’t sold', false, false, 0],
    ['a job, if it is sold', false, true, 1],
  ])('of a new option with all its lines: %s', async (_, isQuote, isSelected, count) => {
    const project = await open(SENT, undefined, { isQuote });
    option.estimate.isSelected = isSelected;
    await option.addItem(line(tap, 2, project));
    await option.addItem(oneOff(11));
    const body = { Name: 'Plumbing', Catalogs: [{}], OneOffs: [{}], Labors: [{}] };
    const path = `/${isQuote ? 'quotes' : 'jobs'}/9002/sections/20/costCenters/`;
    expect(await waiting()).toMatchObject(Array(count).fill(['post', path, body]));
    expect(project.sections.map(({ costCenters }) => costCenters.length)).toEqual([0, 2]);
  });

  it('of single lines of an option that it has', async () => {
    const project = await open(SENT, 0);
    const path = '/quotes/9002/sections/20/costCenters/21';
    const added = line(tap, 1, project);
    const intake = vi.spyOn(TestBed.inject(ApiMessageIntakeService), 'updateAndProcessApiMessageConfs');
    intake.mockRejectedValueOnce(new Error('The phone is full.'));
    await option.addItem(added);
    expect(await waiting()).toEqual([]);
    expect(await option.save()).toBe(true);
    const labour = ['patch', `${path}/labors/6`, { Total: { Qty: 0.5 } }];
    expect(await waiting()).toMatchObject([['post', `${path}/catalogs/`, { StockItem: 901 }], labour]);
    await option.deleteItem(option.estimate.catalogs[0]);
    await option.deleteItem(added);
    option.estimateFormGroup.patchValue({ heading: 'Basin' });
    await option.save();
    expect(await waiting()).toMatchObject([
      ['delete', `${path}/catalogs/5`, {}],
      ['patch', path, { Name: 'Basin' }],
    ]);
  });
});
