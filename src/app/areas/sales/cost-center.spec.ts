import { fromServer } from '../../base/store/from-server';
import { CostCenter } from './cost-center';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';

const one = (price: number) => ({ Qty: 1, SellPrice: price, SellPriceInc: price * 1.1, Totals: { TaxExc: price } });

describe('the totals of a cost centre', () => {
  const costCenter = fromServer(CostCenter, { Catalogs: [one(100)], Memberships: [one(20)] });

  it.each([
    [undefined, undefined, 120],
    [10, undefined, 110],
    [10, 5, 104],
  ])('with a discount of %s and a fee of %s percent', (discount, fee, total) =>
    expect(costCenter.getItemsTotals(discount, fee).taxExc).toBe(total),
  );

  it('are what its lines add up to, each to the cent', () => {
    const cents = fromServer(CostCenter, { Catalogs: [one(0.05), one(0.05)], Labors: [one(0.05)] });
    expect(cents.getItemsTotals(15).taxExc).toBe(0.12);
    expect(cents.getLabourTotals(15).taxExc).toBe(0.04);
  });

  it('are those of the server until an item is added, changed or deleted', () => {
    const shown = fromServer(CostCenter, { Totals: { TaxExc: 999 }, Catalogs: [one(100)] });
    const totals = () => shown.totals.taxExc;
    const fee = fromServer(CostCenterOneOffItem, one(10));
    shown.deleteItem(fee);
    shown.updateItem(fee);
    expect(totals()).toBe(999);

    shown.addItem(fee, 10);
    expect(totals()).toBe(99);
    fee.setQty(2);
    shown.updateItem(fee);
    expect(totals()).toBe(120);
    shown.deleteItem(fee);
    expect(totals()).toBe(100);
    expect(new CostCenter(JSON.parse(JSON.stringify(shown)))).toEqual(shown);
  });
});

it('a cost centre has one line for a labour rate', () => {
  const costCenter = new CostCenter();
  const rates = [4, 5, 4].map(LaborTypeId => fromServer(CostCenterLabourItem, { LaborTypeId }));
  rates.forEach(rate => costCenter.addItem(rate));
  expect(costCenter.getItems(['labor'])).toEqual(rates.slice(0, 2));
});

it('a stored cost centre stays selected when the server sends it again', () => {
  const costCenter = new CostCenter({ isSelected: true });
  costCenter.mapAPIData({ Id: 4 });
  expect(costCenter).toMatchObject({ tarVEXId: 4, isSelected: true });
});

it('a cost centre gives its lists by their kinds', () => {
  const costCenter = fromServer(CostCenter, { Labors: [{}] });
  const { labors, oneOffs } = costCenter;
  expect(costCenter.getItems(['labor'])).toBe(labors);
  expect(costCenter.getItems(['labor', 'oneoff'])).toEqual({ labor: labors, oneoff: oneOffs });
  expect(Object.keys(costCenter.getItems())).toEqual(['catalog', 'prebuild', 'labor', 'oneoff', 'membership']);
});

it('the tax codes of a cost centre go to its parts and its labour, and parts go back to their own', () => {
  const costCenter = fromServer(CostCenter, {
    ItemTaxCodeId: 7,
    LabourTaxCodeId: 8,
    Catalogs: [{ SalesTaxCode: 1, StockItem: { SalesTaxCodeId: 11 } }],
    Prebuilds: [
      { SalesTaxCode: 2, PrebuildItem: { SalesTaxCodeId: 12 } },
      { SalesTaxCode: 3, IsServiceFee: true },
    ],
    Labors: [{ SalesTaxCode: 4 }],
    OneOffs: [{ SalesTaxCode: 5, IsMaterial: true }, { SalesTaxCode: 6 }],
    Memberships: [{ SalesTaxCode: 99, SalesTaxCodeId: 7, OriginalSalesTaxCodeId: 17 }],
  });
  const codes = () => {
    const { catalog, prebuild, labor, oneoff, membership } = costCenter.getItems();
    const items: CostCenterItem[] = [...catalog, ...prebuild, ...labor, ...oneoff, ...membership];
    return items.map(item => item.getSalesTaxCodeId());
  };
  expect(codes()).toEqual([1, 2, 3, 4, 5, 6, 7]);
  costCenter.setLabourTaxCodeTarVEXId(0);
  expect(codes()).toEqual([1, 2, 3, 4, 5, 6, 7]);
  costCenter.setLabourTaxCodeTarVEXId(30);
  costCenter.setItemTaxCodeTarVEXId(20);
  expect(codes()).toEqual([20, 20, 30, 30, 20, 30, 20]);
  costCenter.setItemTaxCodeTarVEXId(0);
  expect(codes()).toEqual([11, 12, 30, 30, 20, 30, 17]);
});

it('the labour time of a cost centre is that of its catalogue items and pre-builds', () => {
  const costCenter = fromServer(CostCenter, {
    Catalogs: [{ Qty: 4, EstimatedTime: 9, StockItem: { EstimatedTime: 0.5 } }],
    Prebuilds: [{ Qty: 2, PrebuildItem: { Time: 1.5, LabourDefaultsTicked: true } }],
  });
  expect(costCenter.getLabourTimeFromItems()).toBe(5);
  expect(costCenter.isLabourAutoCalc()).toBe(true);
  costCenter.addItem(new CostCenterLabourItem());
  expect(costCenter.isLabourAutoCalc()).toBe(false);
});
