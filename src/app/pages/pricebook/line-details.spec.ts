import { Type } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withSqlite } from '../../../testing/local-store';
import { CustomerLabourRate } from '../../areas/customers/customer-labour-rate';
import { CatalogueItem } from '../../areas/prices/catalogue-item';
import { CatalogueItemService } from '../../areas/prices/catalogue-item.service';
import { NumbersService } from '../../areas/prices/numbers.service';
import { PrebuildItem } from '../../areas/prices/prebuild-item';
import { PrebuildItemService } from '../../areas/prices/prebuild-item.service';
import { TaxCode } from '../../areas/prices/tax-code';
import { TaxCodeService } from '../../areas/prices/tax-code.service';
import { CostCenter } from '../../areas/sales/cost-center';
import { ItemPricesService } from '../../areas/sales/item-prices.service';
import { newLineOf } from '../../areas/sales/line-taxes';
import { PriceBookItem, PriceBookLine, lineOf } from '../../areas/sales/price-book-lines';
import { ProjectsService } from '../../areas/sales/project.service';
import { SalesNavParams } from '../../areas/sales/sales-nav-params';
import { SalesProject } from '../../areas/sales/sales-project';
import { EventService } from '../../base/basics/event.service';
import { ConfigService } from '../../base/server/config.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { fromServer } from '../../base/store/from-server';
import { ItemDetailsPage } from './item-details/item-details.page';
import { LabourDetailsPage } from './labour-details/labour-details.page';

const navigateBack = vi.fn();
const back = vi.fn();
let heard: [string, PriceBookLine][];
let fixture: ComponentFixture<ItemDetailsPage | LabourDetailsPage>;

const project = fromServer(SalesProject, { MaterialMarkup: 20, PricingTierId: 3, CompanyId: 1 });
const PRICING = { project, tier: null };

const valve = fromServer(CatalogueItem, {
  Id: 12,
  Name: 'Ball valve',
  PartNo: ' ',
  BuyTradePrice: 10,
  BuyTradePriceInc: 10,
  BuySplitPrice: 15,
  BuySplitPriceInc: 15,
  TradeSplitQty: 10,
  PricingTiers: [{ Id: 3, Prices: [{ IsAddOnEnabled: true, AddOnPrice: 8, AddOnPriceInc: 8 }] }],
});
const kit = fromServer(PrebuildItem, {
  Id: 10,
  Name: 'Downlight kit',
  PartNo: 'PB-10',
  Time: 1.5,
  AddOnTime: 2,
  IsAddOnEnabled: true,
  Materials: 100,
  MaterialsInc: 100,
  RegularSellPrice: 40,
  RegularSellPriceInc: 40,
  Price: 160,
  PriceInc: 160,
  AddOnSellPrice: 190,
  AddOnSellPriceInc: 190,
  AddOnPrice: 190,
  AddOnPriceInc: 190,
  MaterialSellPriceDefaultsTicked: true,
});
const plumber = fromServer(CustomerLabourRate, { Id: 7, SellPrice: 90, SellPriceInc: 90 });

beforeEach(async () => {
  vi.resetAllMocks();
  TestBed.configureTestingModule({
    providers: [
      withSqlite(),
      { provide: MobileSecurityGroupService, useValue: { canViewPricing: async () => true } },
      { provide: NavController, useValue: { navigateBack, back } },
    ],
  });
  await TestBed.inject(ConfigService).update({ settings: { company: { isMultiCompany: false }, incTax: true } });
  await TestBed.inject(NumbersService).loadCountryCurrencies();
  await TestBed.inject(CatalogueItemService).store(valve);
  heard = [];
  const { events } = TestBed.inject(EventService);
  events.EVENT_PRICEBOOK_ITEM_CREATED.subscribe(line => heard.push(['created', line as PriceBookLine]));
  events.EVENT_PRICEBOOK_ITEM_MODIFIED.subscribe(line => heard.push(['modified', line as PriceBookLine]));
});

async function open(navParams: SalesNavParams): Promise<HTMLElement> {
  Object.assign(TestBed.inject(ProjectsService), { project, navParams });
  const page: Type<ItemDetailsPage | LabourDetailsPage> =
    (navParams.item ?? navParams.itemAdded) === plumber || 'laborTypeId' in (navParams.itemAdded ?? {})
      ? LabourDetailsPage
      : ItemDetailsPage;
  fixture = TestBed.createComponent<ItemDetailsPage | LabourDetailsPage>(page);
  fixture.autoDetectChanges();
  const element: HTMLElement = fixture.nativeElement;
  await vi.waitFor(() => expect(element.querySelector('unit-price')).toBeTruthy());
  return element;
}

function type(element: HTMLElement, text: string): void {
  const field = element.querySelector<HTMLInputElement>('quantity-field input')!;
  field.value = text;
  field.dispatchEvent(new Event('input'));
  fixture.detectChanges();
}

function switchAddon(element: HTMLElement, checked: boolean): void {
  element.querySelector('ion-toggle')!.dispatchEvent(new CustomEvent('ionChange', { detail: { checked } }));
  fixture.detectChanges();
}

const leave = () => fixture.componentInstance.ionViewWillLeave();
const shownPrice = (element: HTMLElement) => element.querySelector('unit-price strong')!.textContent;
const addButton = (element: HTMLElement) => element.querySelector<HTMLIonButtonElement>('ion-header ion-button[fill]');

describe('a line is priced by the state that it gets:', () => {
  const line = (item: PriceBookItem, addon: boolean, more: object = {}) =>
    Object.assign(lineOf(item, 2, PRICING, addon), more);

  it.each<[string, PriceBookLine, { qty?: string; addon?: boolean }, number]>([
    ['more of it costs less apiece', line(valve, false), { qty: '12' }, 12],
    ['more of it keeps its add-on', line(valve, true), { qty: '12' }, 8],
    ['without its add-on it follows the quantity', line(valve, true), { qty: '12', addon: false }, 12],
    [
      'what the server has priced stays',
      line(valve, false, { isAutoCalculated: false, sellPrice: 11 }),
      { qty: '12' },
      11,
    ],
    ['a pre-build gets its add-on', line(kit, false), { addon: true }, 190],
    ['a pre-build loses its add-on', line(kit, true), { addon: false }, 160],
  ])('%s', async (_, itemAdded, { qty, addon }, sellPrice) => {
    await TestBed.inject(PrebuildItemService).store(kit);
    const element = await open({ itemAdded });
    expect(addButton(element)).toBeNull();
    if (qty) type(element, qty);
    if (addon !== undefined) switchAddon(element, addon);
    leave();
    expect(heard).toEqual([['modified', itemAdded]]);
    const count = Number(qty ?? 2);
    expect(itemAdded).toMatchObject({ qty: count, sellPrice, totals: { taxExc: count * sellPrice } });
  });

  it('a pre-build that the price book no longer holds keeps its own prices', async () => {
    const itemAdded = line(kit, false);
    const element = await open({ itemAdded });
    expect(shownPrice(element)).toBe('$160.00');
    switchAddon(element, true);
    expect(shownPrice(element)).toBe('$190.00');
    switchAddon(element, false);
    leave();
    expect(itemAdded).toMatchObject({ qty: 2, sellPrice: 160, isAddonApplied: false });
  });
});

it('a change reaches the option soon and leaves it again once erased, and a quantity that cannot be never does', async () => {
  const itemAdded = lineOf(plumber, 2, PRICING);
  const element = await open({ itemAdded });
  element.querySelector<HTMLInputElement>('quantity-field input')!.focus();
  type(element, '3');
  type(element, '');
  leave();
  expect(heard).toEqual([]);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  type(element, '3');
  vi.advanceTimersByTime(999);
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(1);
  vi.useRealTimers();
  expect(heard).toEqual([['modified', itemAdded]]);
  expect(itemAdded.totals.taxExc).toBe(270);
  type(element, '');
  expect(element.textContent).toContain('Time (hrs) must be 0 or more');
  leave();
  expect(itemAdded.qty).toBe(2);
});

it.each<[string, PriceBookItem, string, number]>([
  ['no hours of labour', plumber, '0', 90],
  ['part of an item', valve, '0.5', 18],
])('adds %s once, and nothing by going back', async (_, item, qty, sellPrice) => {
  const element = await open({ item, qty: 1, itemAdded: null });
  leave();
  expect(heard).toEqual([]);
  type(element, qty);
  addButton(element)!.click();
  addButton(element)!.click();
  expect(heard).toMatchObject([['created', { qty: Number(qty), sellPrice }]]);
  expect(navigateBack.mock.calls.length + back.mock.calls.length).toBe(1);
  leave();
  expect(heard).toHaveLength(1);
});

it('an item is offered without its add-on, whatever was chosen for somebody else', async () => {
  const item = Object.assign(new PrebuildItem(kit), { addonApplied: true });
  const element = await open({ page: 'parts', item, qty: 1, discount: 10 });
  expect(element.querySelector('unit-price')!.textContent).toMatch(/\$144\.00.*\$160\.00 Inc Tax.*\$16\.00/s);
  expect(element.textContent).toContain('1.5 hrs');
  switchAddon(element, true);
  expect(shownPrice(element)).toBe('$171.00');
  expect(element.textContent).toContain('2 hrs');
  switchAddon(element, false);
  type(element, '0');
  expect(element.textContent).toContain('Qty must be greater than 0.');
  type(element, '1');
  addButton(element)!.click();
  expect(heard).toMatchObject([['created', { isAddonApplied: false, sellPrice: 160 }]]);
  expect(navigateBack).toHaveBeenCalledWith('parts');
});

describe('where the option has a tax code of its own, the page shows what it charges', () => {
  const estimate = Object.assign(new CostCenter(), { itemTaxCodeTarVEXId: 2, labourTaxCodeTarVEXId: 2 });
  beforeEach(async () => {
    const taxCodes = [
      { Id: 1, Rate: 10, IsPartIncomeDefault: true, IsLaborIncomeDefault: true },
      { Id: 2, Rate: 0 },
    ];
    await TestBed.inject(TaxCodeService).store(taxCodes.map(code => fromServer(TaxCode, code)));
  });

  it('for an item, with the add-on that the list shows', async () => {
    const item = Object.assign(new CatalogueItem(valve), { buySplitPriceInc: 16.5 });
    const element = await open({ item, qty: 1, estimate, isAddonApplied: true });
    expect(shownPrice(element)).toBe('$8.00');
    switchAddon(element, false);
    expect(shownPrice(element)).toBe('$18.00');
  });

  it.each<[string, PriceBookItem]>([
    ['an item', Object.assign(new CatalogueItem(valve), { buySplitPriceInc: 16.5, buyTradePriceInc: 11 })],
    ['a pre-build', Object.assign(new PrebuildItem(kit), { materialsInc: 110, regularSellPriceInc: 44 })],
  ])('for %s that it has, whatever its quantity', async (_, item) => {
    const isKit = item instanceof PrebuildItem;
    if (isKit) await TestBed.inject(PrebuildItemService).store(item);
    else await TestBed.inject(CatalogueItemService).store(item as CatalogueItem);
    const pricing = await TestBed.inject(ItemPricesService).getPricing(project);
    const itemAdded = newLineOf(item, 1, pricing, estimate);
    const element = await open({ itemAdded, estimate });
    expect(shownPrice(element)).toBe(isKit ? '$160.00' : '$18.00');
    type(element, '12');
    leave();
    fixture.detectChanges();
    expect(shownPrice(element)).toBe(isKit ? '$160.00' : '$12.00');
    expect(itemAdded.totals.taxInc).toBe(isKit ? 1920 : 144);
  });

  it('for labour', async () => {
    plumber.sellPriceInc = 99;
    expect(shownPrice(await open({ item: plumber, qty: 1, estimate }))).toBe('$90.00');
  });
});
