import { flag, model, number, text, uuid, value } from '../../base/store/model';

/** A plan that a customer can buy with a quote, for a discount. */
export class Membership extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('Name'),
  durationNumber: number('DurationNumber'),
  durationValue: value<'Year' | 'Month' | 'Week'>('DurationValue', 'Week'),
  sellPrice: number('SellPrice'),
  sellPriceInc: number('SellPriceInc'),
  salesTaxCodeTarVEXId: number('SalesTaxCodeId'),
  /** The discount in percent. */
  discount: number('Discount'),
  isArchived: flag('IsArchived'),
  companyId: number('CompanyId'),
}) {}
