import { flag, model, number } from '../../base/store/model';

/** The prices of a labour rate for one customer. `tarVEXId` is the id of that rate. */
export class CustomerLabourRate extends model({
  tarVEXId: number('Id'),
  costRate: number('CostRate'),
  costRateInc: number('CostRateInc'),
  /** The markup in percent. */
  markup: number('Markup'),
  sellPrice: number('SellPrice'),
  sellPriceInc: number('SellPriceInc'),
  salesTaxCodeId: number('SalesTaxCodeId'),
  isDefault: flag('IsDefault'),
}) {}
