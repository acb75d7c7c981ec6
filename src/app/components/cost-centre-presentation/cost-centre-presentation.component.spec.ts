import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { textsOf } from '../../../testing/texts-of';
import { Membership } from '../../areas/customers/membership';
import { MembershipsService } from '../../areas/customers/memberships.service';
import { NumbersService } from '../../areas/prices/numbers.service';
import { CustomerChoiceService } from '../../areas/sales/customer-choice.service';
import { SalesProject } from '../../areas/sales/sales-project';
import { EventService } from '../../base/basics/event.service';
import { ConfigService } from '../../base/server/config.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CostCentrePresentationComponent } from './cost-centre-presentation.component';

let viewPricing: boolean;

beforeEach(() => {
  // Ionic logs that a spec serves no icons.
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockReturnValue();
  viewPricing = true;
  const canViewPricing = async () => viewPricing;
  TestBed.configureTestingModule({
    providers: [withSqlite(), { provide: MobileSecurityGroupService, useValue: { canViewPricing } }],
  });
});

const line = (taxExc: number, more: object = {}) => ({
  Qty: 1,
  SellPrice: taxExc,
  SellPriceInc: taxExc * 1.1,
  Totals: { TaxExc: taxExc, TaxInc: taxExc * 1.1 },
  ...more,
});
const tap = { Id: 1, Name: 'Tap', PartNo: 'T1' };
const kit = { Id: 2, Name: 'Kit' };

/** An option that costs 1,100.00 with tax. */
const option = {
  Name: 'Bathroom',
  Catalogs: [line(200, { StockItem: tap })],
  Prebuilds: [line(800, { PrebuildItem: kit })],
};
const gold = { MembershipId: 3, MembershipDiscount: 10, IsMembershipApplied: true };

async function show(costCenter: ServerRecord, more: ServerRecord = gold, best = 15, membershipsLength = 1) {
  const project = fromServer(SalesProject, { Sections: [{ CostCenters: [costCenter] }], ...more });
  project.setIsQuote(true);
  project.setSelectedCostCenters();
  project.updateCostCentersTotals();
  const fixture = TestBed.createComponent(CostCentrePresentationComponent);
  const [estimate] = project.getProjectCostCenters();
  const view = more['view'] ?? 'option';
  for (const [name, value] of Object.entries({ estimate, project, membershipsLength, view }))
    fixture.componentRef.setInput(name, value);
  const reports: boolean[] = [];
  fixture.componentInstance.formChanges.subscribe(({ selection }) => reports.push(selection));
  fixture.autoDetectChanges();
  TestBed.inject(EventService).publish('EVENT_PRESENTATION_BEST_MEMBERSHIP_DISCOUNT_MODIFIED', best);
  await fixture.whenStable();
  const element: HTMLElement = fixture.nativeElement;
  const amounts = (selector: string) =>
    [...element.querySelectorAll(selector)].map(({ textContent }) => textContent!.match(/-?\$[\d,.]+\*?/g)?.join(' '));
  element.querySelector<HTMLElement>('header ion-button')?.click();
  await fixture.whenStable();
  return { project, estimate, reports, element, amounts };
}

describe('an option is priced', () => {
  const addon = line(160, {
    Qty: 4,
    SellPrice: 40,
    SellPriceInc: 44,
    RegularSellPrice: 50,
    RegularSellPriceInc: 55,
    IsAddOnApplied: true,
    StockItem: tap,
  });
  const labour = { Labors: [line(80), line(40), line(0.05)] };

  // First the amounts of the option: its price, the best price, today's price, what is saved and what could be saved.
  // Then those of each row.
  it.each<[string, ServerRecord, ServerRecord, number, string, string[]]>([
    [
      'at three levels',
      option,
      gold,
      15,
      '$1,100.00 $935.00* $990.00 $110.00 $165.00*',
      ['$220.00 $187.00 $198.00 $22.00', '$880.00 $748.00 $792.00 $88.00'],
    ],
    [
      'plainly without a membership',
      option,
      {},
      0,
      '$1,100.00 $1,100.00* $1,100.00 $0.00',
      ['$220.00 $220.00 $220.00 $0.00', '$880.00 $880.00 $880.00 $0.00'],
    ],
    [
      'with the best membership',
      { Catalogs: option.Catalogs },
      gold,
      10,
      '$220.00 $198.00* $198.00 $22.00',
      ['$220.00 $198.00 $198.00 $22.00'],
    ],
    [
      'with what an add-on would cost alone',
      { Catalogs: [addon] },
      gold,
      15,
      '$176.00 $149.60* $158.40 $17.60 $26.40*',
      ['$220.00 $176.00 $187.00* $149.60 $158.40 $17.60'],
    ],
    [
      'with all labour in one row',
      labour,
      gold,
      15,
      // Each line is rounded, and so is their sum.
      '$132.06 $112.25* $118.85 $13.21 $19.81*',
      ['$132.06 $112.25 $118.85 $13.21'],
    ],
    [
      'below zero if it is a credit',
      { OneOffs: [line(-100, { Description: 'Old boiler' })], Labors: [line(-5)] },
      gold,
      15,
      '-$115.50 -$98.17* -$103.95 -$11.55 -$17.33*',
      ['-$110.00 -$93.50 -$99.00 -$11.00'],
    ],
  ])('%s', async (_, costCenter, more, best, prices, rows) => {
    const { amounts } = await show(costCenter, more, best);
    expect(amounts('.prices')).toEqual([prices]);
    expect(amounts('dl')).toEqual(rows);
  });

  it('without tax in the United States', async () => {
    await TestBed.inject(ConfigService).update({
      settings: { company: { isMultiCompany: false }, incTax: false, country: 'United States' },
    });
    await TestBed.inject(NumbersService).loadCountryCurrencies();
    expect((await show(option)).amounts('.prices')).toEqual(['$1,000.00 $850.00* $900.00 $100.00 $150.00*']);
  });

  it('as it is stored in the static view, and only for those who may see prices', async () => {
    expect((await show(option, { ...gold, view: 'static' }, 15, 0)).amounts('.prices')).toEqual(['$990.00']);
    expect((await show(option, gold, 15, 0)).amounts('.prices')).toEqual(['$1,100.00 $990.00']);
    viewPricing = false;
    const { element } = await show(option);
    expect(element.textContent).not.toContain('$');
    expect([...element.querySelectorAll('.item')].flatMap(textsOf)).toEqual(['1 x Tap', 'T1', '1 x Kit']);
  });
});

it('an option reports once that it was chosen, and writes only what the customer changes', async () => {
  const selectCostCenter = vi.spyOn(TestBed.inject(CustomerChoiceService), 'selectCostCenter').mockResolvedValue();
  const { estimate, project, reports, element } = await show({ ...option, Type: 'Primary' });
  await vi.waitFor(() => expect(reports).toEqual([true]));
  expect(selectCostCenter).not.toHaveBeenCalled();

  const box = element.querySelector('ion-checkbox')!;
  for (const checked of [true, false, false]) box.dispatchEvent(new CustomEvent('ionChange', { detail: { checked } }));
  await vi.waitFor(() => expect(reports).toEqual([true, false]));
  expect(selectCostCenter.mock.calls).toEqual([[project, estimate, false]]);
});

it('a membership is named on a quote that comes from the server', async () => {
  await TestBed.inject(MembershipsService).store(fromServer(Membership, { Id: 3, Name: 'Gold' }));
  const { element } = await show({
    Name: 'Membership',
    IsMembership: true,
    Memberships: [line(90, { MembershipId: 3 })],
  });
  await vi.waitFor(() => expect(textsOf(element.querySelector('.about')!)).toEqual(['Membership', 'Gold']));
});
