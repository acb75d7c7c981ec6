import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { EventService } from '../../base/basics/event.service';
import { ConfigService } from '../../base/server/config.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CustomerLabourRate } from '../customers/customer-labour-rate';
import { CatalogItemApiService } from '../prices/catalog-item-api.service';
import { CatalogueItem } from '../prices/catalogue-item';
import { LabourRate } from '../prices/labour-rate';
import { NumbersService } from '../prices/numbers.service';
import { PrebuildItem } from '../prices/prebuild-item';
import { TaxCode } from '../prices/tax-code';
import { TaxCodeService } from '../prices/tax-code.service';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { ItemPricesService } from './item-prices.service';
import { PriceBookItem, PriceBookLine, lineOf } from './price-book-lines';
import { SalesProject } from './sales-project';
import { SearchItems } from './search-items';

const downloadItemAttachments = vi.fn();
let searchItems: SearchItems;
let published: PriceBookLine[];

beforeEach(async () => {
  downloadItemAttachments.mockReset().mockResolvedValue(null);
  TestBed.configureTestingModule({
    providers: [withSqlite(), SearchItems, { provide: CatalogItemApiService, useValue: { downloadItemAttachments } }],
  });
  await TestBed.inject(ConfigService).update({ settings: { company: { isMultiCompany: false }, incTax: true } });
  await TestBed.inject(NumbersService).loadCountryCurrencies();
  const taxCodes = [
    { Id: 1, Rate: 10, IsPartIncomeDefault: true, IsLaborIncomeDefault: true },
    { Id: 4, Rate: 10 },
    { Id: 5, Rate: 10 },
    { Id: 6, Rate: 20 },
  ];
  await TestBed.inject(TaxCodeService).store(taxCodes.map(code => fromServer(TaxCode, code)));
  searchItems = TestBed.inject(SearchItems);
  await searchItems.setProject(fromServer(SalesProject, { MaterialMarkup: 20, PricingTierId: 3, CompanyId: 1 }));
  published = [];
  TestBed.inject(EventService).events.EVENT_PRICEBOOK_ITEM_CREATED.subscribe(line =>
    published.push(line as PriceBookLine),
  );
});

const prebuild = (record: ServerRecord = {}) =>
  fromServer(PrebuildItem, {
    Id: 10,
    PartNo: 'PB-10',
    Name: 'Downlight kit',
    Price: 160,
    PriceInc: 176,
    Materials: 100,
    MaterialsInc: 110,
    RegularSellPrice: 40,
    RegularSellPriceInc: 44,
    AddOnMaterials: 50,
    AddOnMaterialsInc: 55,
    AddOnSellPrice: 30,
    AddOnSellPriceInc: 33,
    PricingTiersPrice: [{ Id: 3, PriceExc: 200, PriceInc: 220 }],
    ...record,
  });

const valve = (record: ServerRecord = {}) =>
  fromServer(CatalogueItem, {
    Id: 10,
    PartNo: ' ',
    Name: 'Ball valve',
    SalesTaxCodeId: 5,
    UOMId: 2,
    EstimatedTime: 0.5,
    BuyTradePrice: 10,
    BuyTradePriceInc: 11,
    BuySplitPrice: 15,
    BuySplitPriceInc: 16.5,
    TradeSplitQty: 10,
    ...record,
  });

const withAddon = { PricingTiers: [{ Id: 3, Prices: [{ IsAddOnEnabled: true, AddOnPrice: 8, AddOnPriceInc: 9 }] }] };

const tick = (item: PriceBookItem, qty?: number | string | null) =>
  searchItems.partsFormGroup.patchValue({
    [searchItems.getFormatedCheckBox(item)]: true,
    ...(qty !== undefined && { [searchItems.getFormatedQty(item)]: qty }),
  });

describe('a pre-build sells at', () => {
  const materials = { MaterialSellPriceDefaultsTicked: true };
  const addonMaterials = { AddOnMaterialSellPriceDefaultsTicked: true };
  const build = { SellBasedOnBuildTicked: true };
  it.each<[string, ServerRecord, boolean | undefined, number, number]>([
    ['its materials with markup and its price', materials, false, 160, 176],
    [
      'its materials alone if the labour is priced elsewhere',
      { ...materials, LabourDefaultsTicked: true },
      false,
      120,
      132,
    ],
    ['its own price at a flat rate', { ...materials, FlatRate: true }, false, 40, 44],
    ['the price of the tier', { ...build, LabourDefaultsTicked: true }, false, 200, 220],
    ['nothing if the tier has no price', { ...build, LabourDefaultsTicked: true, PricingTiersPrice: [] }, false, 0, 0],
    ['its own price without the defaults of labour', build, false, 40, 44],
    ['the materials of its add-on', addonMaterials, true, 90, 99],
    ['the price of the tier with its add-on', { AddOnSellBasedOnBuildTicked: true }, true, 200, 220],
    ['the price of its add-on', {}, true, 30, 33],
    ['its own price, though somebody has looked at its add-on', { IsAddOnEnabled: true }, undefined, 40, 44],
  ])('%s', (_, record, flag, priceExc, priceInc) => {
    const price = searchItems.getSellPrice(Object.assign(prebuild(record), { addonApplied: true }), flag);
    expect(price.priceExc).toBeCloseTo(priceExc);
    expect(price.priceInc).toBeCloseTo(priceInc);
  });
});

describe('“Add”', () => {
  it('makes a line of each ticked item, and leaves nothing ticked', async () => {
    const rate = fromServer(CustomerLabourRate, { Id: 10, SellPrice: 80, SellPriceInc: 88, SalesTaxCodeId: 4 });
    const items = [prebuild(), valve(), valve({ Id: 11 }), rate];
    searchItems.list(items);
    for (const [item, qty] of [
      [items[0], 3],
      [items[1], 12],
      [rate, 1.5],
    ] as const)
      tick(item, qty);
    expect(searchItems.checkedItemsIds).toEqual(['prebuild-10', 'catalogue-10', 'labor-10']);
    // The second tap comes while the first one still fetches the images.
    await Promise.all([searchItems.addItems(), searchItems.addItems()]);
    expect(published).toMatchObject([
      { qty: 3, sellPrice: 40, totals: { taxExc: 120, taxInc: 132 }, prebuildItem: { tarVEXId: 10, partNo: 'PB-10' } },
      {
        qty: 12,
        sellPrice: 12,
        totals: { taxExc: 144, taxInc: 158.4 },
        isAutoCalculated: true,
        salesTaxCodeId: 5,
        stockItem: { tarVEXId: 10, name: 'Ball valve', uomTarvexId: 2, estimatedTime: 0.5, isAddonEnabled: false },
      },
      { qty: 1.5, laborTypeId: 10, salesTaxCodeId: 4, totals: { taxExc: 120, taxInc: 132 } },
    ]);
    expect(searchItems.addedItems).toEqual(published);
    expect([searchItems.checkedItemsIds, searchItems.isOkToAdd()]).toEqual([[], false]);
    expect(items.map(item => searchItems.isItemAdded(item))).toEqual([true, true, false, true]);
  });

  it('leaves out a ticked item that the page with its details has added meanwhile', async () => {
    const items = [valve(), valve({ Id: 11 })];
    searchItems.list(items);
    for (const item of items) tick(item, 3);
    const line = lineOf(items[0], 3, { project: null, tier: null });
    searchItems.setAddedItems([line]);
    expect(searchItems.checkedItemsIds).toEqual(['catalogue-11']);
    await searchItems.addItems();
    expect(published).toMatchObject([{ qty: 3, stockItem: { tarVEXId: 11 } }]);
    expect(searchItems.addedItems).toEqual([line, ...published]);
  });

  it('charges what the row says, with the tax of the option, whichever add-on was looked at for somebody else', async () => {
    const project = fromServer(SalesProject, { MaterialMarkup: 20, PricingTierId: 3, ItemTaxCodeId: 6 });
    await searchItems.setProject(project);
    const kit = Object.assign(prebuild({ IsAddOnEnabled: true }), { addonApplied: true });
    const items = [kit, valve(withAddon)];
    searchItems.list(items);
    const prices = items.map(item => searchItems.getPriceBookItemPrice(item));
    expect(prices).toEqual(['$48.00 Inc Tax', '$21.60 Inc Tax']);
    items.forEach(item => tick(item));
    await searchItems.addItems();
    const itemPrices = TestBed.inject(ItemPricesService);
    const costCenter = Object.assign(new CostCenter(), { itemTaxCodeTarVEXId: 6 });
    for (const line of published) {
      await itemPrices.resetItemTaxCode(line, costCenter);
      await itemPrices.updatePriceInc(line, costCenter);
    }
    expect(published.map(({ totals }) => totals.taxInc)).toEqual([48, 21.6]);
  });

  it('adds an item at its add-on price if the server has set that and the list takes add-ons, as the row shows', async () => {
    const items = [valve({ ...withAddon, IsAddOnEnabled: true }), valve({ Id: 11, ...withAddon }), prebuild()];
    searchItems.list(items);
    const prices = () => items.map(item => searchItems.getPriceBookItemPrice(item));
    expect(prices()).toEqual(['$19.80 Inc Tax', '$19.80 Inc Tax', '$44.00 Inc Tax']);
    searchItems.takesAddons = true;
    expect(prices()).toEqual(['$9.00 Inc Tax', '$19.80 Inc Tax', '$44.00 Inc Tax']);
    items.forEach(item => tick(item, 2));
    await searchItems.addItems();
    expect(published).toMatchObject([
      { isAddonApplied: true, sellPrice: 8, totals: { taxExc: 16, taxInc: 18 } },
      { isAddonApplied: false, sellPrice: 18 },
      { isAddonApplied: false, sellPrice: 40 },
    ]);
    expect(prices()).toEqual(['$9.00 Inc Tax', '$19.80 Inc Tax', '$44.00 Inc Tax']);
  });

  it('gives an item the image that it lacks, and goes on if none comes', async () => {
    const [item, other] = [valve({ IsImageAvailable: true }), valve({ Id: 11, IsImageAvailable: true })];
    searchItems.list([item, other]);
    tick(item);
    const image = { Default: { Base64Content: 'image', IsAttachment: true } };
    downloadItemAttachments.mockResolvedValueOnce([valve({ Attachments: image })]);
    await searchItems.addItems();
    tick(other);
    downloadItemAttachments.mockRejectedValueOnce('No store');
    await searchItems.addItems();
    const images = published.map(line => (line as CostCenterCatalogItem).stockItem.attachments.default.base64Content);
    expect(images).toEqual(['image', '']);
  });

  it.each<[string, number | string | null, boolean]>([
    ['nothing', null, false],
    ['an emptied quantity', '', false],
    ['a quantity of 0', 0, true],
  ])('with %s for a ticked row: %s', (_, qty, isOk) => {
    const items = [valve(), prebuild()];
    searchItems.list(items);
    tick(items[0]);
    tick(items[1], qty);
    expect([searchItems.isOkToAdd(), searchItems.isQtyFormInvalid(items[1])]).toEqual([isOk, !isOk]);
  });
});

it('a new list has nothing ticked, one that only goes on keeps its ticks', () => {
  const [first, second] = [valve(), valve({ Id: 11 })];
  searchItems.list([first]);
  tick(first, 4);
  searchItems.list([first, second], true);
  tick(second);
  expect(searchItems.checkedItemsIds).toEqual(['catalogue-10', 'catalogue-11']);
  searchItems.list([first, second]);
  expect([searchItems.checkedItemsIds, searchItems.isItemSelected(first)]).toEqual([[], false]);
});

describe('a row', () => {
  const rate = { Id: 7, Name: ' Plumber ', SellRate: 80, SellRateInc: 88 };
  const texts = (item: PriceBookItem, withKind = false, discount?: number) => [
    searchItems.getPriceBookItemName(item),
    searchItems.getPriceBookItemPrice(item, withKind, discount),
  ];

  it('names and prices what it offers', async () => {
    expect(texts(valve())).toEqual(['Ball valve', '$19.80 Inc Tax']);
    expect(texts(prebuild(), true)).toEqual(['PB-10 | Downlight kit', '$44.00 Inc Tax | Pre-build']);
    expect(texts(fromServer(LabourRate, rate), true, 10)).toEqual(['Plumber', '$79.20 / hr Inc Tax | Labour']);
    const ofCustomer = fromServer(CustomerLabourRate, { Id: 7, SellPrice: 70, SellPriceInc: 77 });
    expect(texts(ofCustomer)).toEqual(['', '$77.00 / hr Inc Tax']);
    searchItems.setLabourRates([fromServer(LabourRate, { ...rate, Name: 'Plumber' })]);
    expect(texts(ofCustomer)[0]).toBe('Plumber');
  });

  it('prices what was added by its quantity and its add-on', async () => {
    const items = [valve(withAddon), valve({ Id: 11 }), prebuild({ MaterialSellPriceDefaultsTicked: true })];
    searchItems.list(items);
    for (const item of items) tick(item, 10);
    await searchItems.addItems();
    const prices = () => items.map(item => searchItems.getPriceBookItemPrice(item, true));
    expect(prices()).toEqual([
      '$13.20 Inc Tax | Catalogue',
      '$13.20 Inc Tax | Catalogue',
      '$176.00 Inc Tax | Pre-build',
    ]);
    Object.assign(published[0], { isAddonApplied: true });
    Object.assign(published[1], { isAutoCalculated: false, sellPriceInc: 5 });
    expect(prices().slice(0, 2)).toEqual(['$9.00 Inc Tax | Catalogue', '$5.00 Inc Tax | Catalogue']);
    expect(searchItems.getPriceBookItemPrice(published[1] as CostCenterCatalogItem, true)).toBe(
      '$5.00 Inc Tax | Catalogue',
    );
    expect(searchItems.getPriceBookItemAddedQty(items[0])).toBe('Qty 10');
  });

  it('hides the time of labour that is worked out, and adds its hour all the same', async () => {
    const labour = fromServer(LabourRate, rate);
    searchItems.list([labour]);
    searchItems.setAutoCalcLabor(true);
    tick(labour);
    expect([searchItems.isItemSelected(labour), searchItems.isOkToAdd()]).toEqual([false, true]);
    await searchItems.addItems();
    expect(published).toMatchObject([{ qty: 1, laborTypeId: 7 }]);
  });

  it('hands its quantity to the page with the details', async () => {
    const item = valve();
    searchItems.list([item]);
    tick(item, 4);
    searchItems.openListItem(item);
    expect([searchItems.getQty(), searchItems.getItemAdded()]).toEqual([4, null]);
    await searchItems.addItems();
    searchItems.openListItem(item);
    expect([searchItems.getQty(), searchItems.getItemAdded()]).toEqual([4, published[0]]);
  });
});
