import { flag, model, number } from '../../base/store/model';

/** What a labour rate of the company, whose server id it has, is for one customer. */
export class CustomerLabourRate extends model({
  tarVEXId: number('Id'),
  costRate: number('CostRate'),
  costRateInc: number('CostRateInc'),
  /** Percent. */
  markup: number('Markup'),
  sellPrice: number('SellPrice'),
  sellPriceInc: number('SellPriceInc'),
  salesTaxCodeId: number('SalesTaxCodeId'),
  isDefault: flag('IsDefault'),
}) {}
