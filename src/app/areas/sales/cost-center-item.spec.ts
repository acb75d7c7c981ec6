import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { ModelClass } from '../../base/store/table-types';
import { CatalogueItem } from '../prices/catalogue-item';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterMembershipItem } from './cost-center-membership-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';

const priced = { Qty: 2, SellPrice: 10, SellPriceInc: 11 };

describe('a line of a cost centre', () => {
  it.each([
    [1, 1.005, 1],
    [3, 0.335, 1.01],
    [1, 0.125, 0.13],
    [1, -0.125, -0.13],
  ])('of %d at %d totals %d', (qty, sellPrice, total) => {
    const line = new CostCenterOneOffItem();
    line.setSellPrice(sellPrice);
    line.setSellPriceInc(sellPrice * 2);
    line.setQty(qty);
    expect(line.totals.taxExc).toBe(total);
    expect(line.sellPrice).toBe(sellPrice);
  });

  it.each<[string, ModelClass<CostCenterItem>, number]>([
    ['catalogue', CostCenterCatalogItem, 20],
    ['one-off', CostCenterOneOffItem, 20],
    ['pre-build', CostCenterPrebuildItem, 7.01],
    ['labour', CostCenterLabourItem, 7.01],
    ['membership', CostCenterMembershipItem, 7.01],
  ])('of the kind %s comes with its total, which follows every change', (_, Line, total) => {
    const line = fromServer(Line, { ...priced, Totals: { TaxExc: 7.006, TaxInc: 8 } });
    expect(line.totals.taxExc).toBe(total);
    const restored = new Line(JSON.parse(JSON.stringify(line)));
    expect(restored).toEqual(line);
    restored.setQty(3);
    expect(restored.totals).toMatchObject({ taxExc: 30, taxInc: 33 });
  });

  it('takes the price of its catalogue item with the markup of the project', () => {
    const item = fromServer(CatalogueItem, { BuyTradePrice: 10, BuyTradePriceInc: 11 });
    const line = new CostCenterCatalogItem();
    line.setQty(3);
    line.setPricing({ getPricingTierTarVEXId: () => 0, getMaterialMarkup: () => 25 }, undefined, item);
    expect(line.totals).toMatchObject({ taxExc: 37.5, taxInc: 41.25 });
  });
});

describe('the labour time of a pre-build line', () => {
  const both = { Time: 2, LabourDefaultsTicked: true, AddOnTime: 5, AddOnLabourDefaultsTicked: true };
  const labors = [
    { SellPrice: 80, SellPriceInc: 88 },
    { SellPrice: 100, SellPriceInc: 110 },
  ].map(record => fromServer(CostCenterLabourItem, record));

  it.each<[string, ServerRecord, ServerRecord, number]>([
    ['is that of the pre-build', {}, both, 2],
    ['is none unless labour is priced by the labour lines', {}, { ...both, LabourDefaultsTicked: false }, 0],
    ['is none at a flat rate', {}, { ...both, FlatRate: true }, 0],
    ['is none of a service fee', { IsServiceFee: true }, both, 0],
    ['is that of the add-on', { IsAddOnApplied: true }, { ...both, IsAddOnEnabled: true }, 5],
    ['is not that of an add-on that the pre-build lacks', { IsAddOnApplied: true }, both, 2],
    [
      'is none of an add-on whose labour has its own price',
      { IsAddOnApplied: true },
      { ...both, IsAddOnEnabled: true, AddOnLabourDefaultsTicked: false },
      0,
    ],
  ])('%s', (_, line, prebuild, hours) => {
    const item = fromServer(CostCenterPrebuildItem, { Qty: 3, PrebuildItem: prebuild, ...line });
    expect([item.getLabourTime(), item.getLabourTime(true)]).toEqual([3 * hours, hours]);
    expect(item.getLabourTimePrice({ labors })).toEqual({ priceExc: hours * 90, priceInc: hours * 99 });
    expect(item.getLabourTimePrice({ labors: [] })).toEqual({ priceExc: 0, priceInc: 0 });
    expect(item.getLabourTimePrice(null)).toEqual({ priceExc: 0, priceInc: 0 });
  });
});
