import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogueItem } from './catalogue-item';
import { PricingTier } from './pricing-tier';

const TIER = 4;

const item = (prices: ServerRecord[] = [], more: ServerRecord = {}) =>
  fromServer(CatalogueItem, {
    BuyTradePrice: 10,
    BuyTradePriceInc: 11,
    BuySplitPrice: 20,
    BuySplitPriceInc: 22,
    TradePrice: 30,
    TradePriceInc: 33,
    SplitPrice: 40,
    SplitPriceInc: 44,
    PricingTiers: [{ Id: TIER, Prices: prices }],
    ...more,
  });
const project = (tierId = TIER) => ({ getPricingTierTarVEXId: () => tierId, getMaterialMarkup: () => 25 });
const tier = (PriceBased: string) => fromServer(PricingTier, { Id: TIER, PriceBased });
const buy = tier('Cost');
const trade = tier('Trade');

describe('the sell price of a catalogue item', () => {
  const ownMarkup = { Setting: 'Custom Markup', Markup: 50 };
  const fixed = { Setting: 'Fixed Sell Price', SellPrice: 70, SellPriceInc: 77, Markup: 50 };
  const addon = { IsAddOnEnabled: true, AddOnPrice: 90, AddOnPriceInc: 99 };

  it.each<[string, ServerRecord[], PricingTier, boolean, number, number]>([
    ['the buy price with the markup of the project', [{}], buy, false, 12.5, 13.75],
    [
      'the trade price with the markup of the project in a tier that is based on trade',
      [{}],
      trade,
      false,
      37.5,
      41.25,
    ],
    ['the markup of the tier row before that of the project', [ownMarkup], buy, false, 15, 16.5],
    ['no markup if the tier row has one of 0', [{ ...ownMarkup, Markup: 0 }], buy, false, 10, 11],
    ['a fixed price as it is', [fixed], buy, false, 70, 77],
    ['the add-on price as it is', [{ ...ownMarkup, ...addon }], trade, true, 90, 99],
    ['the add-on price before a fixed one', [{ ...fixed, ...addon }], buy, true, 90, 99],
    ['no add-on price that nobody asked for', [{ ...fixed, ...addon }], buy, false, 70, 77],
    ['no add-on price if there is none', [{ ...addon, IsAddOnEnabled: false }], buy, true, 12.5, 13.75],
    ['only the row without a quantity', [{ ...fixed, Qty: 5 }, ownMarkup], buy, false, 15, 16.5],
    ['the first of several such rows', [ownMarkup, fixed], buy, false, 15, 16.5],
    ['nothing of a tier without such a row', [{ ...fixed, ...addon, Qty: 5 }], buy, true, 12.5, 13.75],
  ])('is %s', (_, prices, projectTier, withAddon, taxExc, taxInc) =>
    expect(item(prices).getItemSellPrice(project(), projectTier, 3, withAddon)).toEqual({ taxExc, taxInc }),
  );

  it.each([
    ['below the split quantity', 2, 50, 25],
    ['at the split quantity', 3, 37.5, 12.5],
  ])('changes %s', (_, qty, ofTrade, ofBuy) => {
    const split = item([], { TradeSplitQty: 3 });
    const prices = [trade, buy].map(projectTier => split.getItemSellPrice(project(), projectTier, qty).taxExc);
    expect(prices).toEqual([ofTrade, ofBuy]);
  });

  it.each([
    ['without a project is the buy price', undefined, undefined, 10],
    ['without its tier has the markup of the project', project(), undefined, 12.5],
    [
      'has the markup of the project in a tier that the item lacks, too',
      project(5),
      fromServer(PricingTier, { Id: 5, PriceBased: '' }),
      12.5,
    ],
  ])('%s', (_, priced, projectTier, taxExc) =>
    expect(item([ownMarkup]).getItemSellPrice(priced, projectTier, 1).taxExc).toBe(taxExc),
  );
});

it('a catalogue item comes back from the store with its prices and images', () => {
  const stored = item([{ Setting: 'Fixed Sell Price', SellPrice: 70 }], {
    Name: 'Elbow',
    PartNo: null,
    IsAddOnEnabled: true,
    Attachments: { Default: { FileName: 'elbow.png' } },
  });
  const restored = new CatalogueItem(JSON.parse(JSON.stringify(stored)));
  expect(restored).toEqual(stored);
  expect(restored.getItemSellPrice(project(), buy, 1).taxExc).toBe(70);
  expect([restored.partName, restored.getAddonApplied()]).toEqual([' Elbow', true]);
  expect(restored.attachments.getDefault().getFileName()).toBe('elbow.png');
});
