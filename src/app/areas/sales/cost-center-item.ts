import { local, model, modelOf, number, uuid } from '../../base/store/model';
import { Totals } from './totals';

/** What all lines of a cost centre have. Prices are those of one unit, without tax and, named `…Inc`, with it. */
export class CostCenterItem extends model(
  {
    id: uuid(),
    tarVEXId: number('Id'),
    /** Hours of labour. */
    qty: number('Qty'),
    sellPrice: number('SellPrice'),
    sellPriceInc: number('SellPriceInc'),
    salesTaxCodeId: number('SalesTaxCode'),
    moduleName: local('SA'),
    totals: modelOf('Totals', Totals),
  },
  'setQty',
  'setSellPrice',
  'setSellPriceInc',
) {
  setQty(qty: number): void {
    this.qty = qty;
    this.updateTotals();
  }

  setSellPrice(price: number): void {
    this.sellPrice = price;
    this.updateTotals();
  }

  setSellPriceInc(price: number): void {
    this.sellPriceInc = price;
    this.updateTotals();
  }

  updateTotals(): void {
    this.totals.setTaxExc(this.qty * this.sellPrice);
    this.totals.setTaxInc(this.qty * this.sellPriceInc);
  }

  /** Back to the tax code of what the line was made from, where there is such a thing. */
  resetSalesTaxCodeId(): void {}
}
