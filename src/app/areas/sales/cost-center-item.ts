import { local, model, modelOf, number, uuid } from '../../base/store/model';
import { Totals } from './totals';

/**
 * The fields that all lines of a cost centre share. Prices are for one unit: those named `…Inc` include tax, the others
 * don't.
 */
export class CostCenterItem extends model(
  {
    id: uuid(),
    tarVEXId: number('Id'),
    /** The quantity of the line. For labour, this is the number of hours. */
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

  /**
   * Resets the tax code to that of the catalogue item, pre-build or membership that the line was made from. Labour and
   * one-off items have no such code and keep theirs.
   */
  resetSalesTaxCodeId(): void {}
}
