import { flag, local, model, number, text, uuid } from '../../base/store/model';

/** What an hour of labour costs and sells at. */
export class LabourRate extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  name: text('Name'),
  costRate: number('CostRate'),
  costRateInc: number('CostRateInc'),
  sellRate: number('SellRate'),
  sellRateInc: number('SellRateInc'),
  /** The markup in percent. */
  markup: number('Markup'),
  /**
   * How many hours at this rate count as one hour of planned work, when the labour time of a cost centre is spread over
   * its labour lines.
   */
  multiplier: number('Multiplier'),
  /** Whether customers who are made on the device get this rate. */
  customerTemplate: flag('CustomerTemplate'),
  salesTaxCodeId: number('TaxCodeId'),
  isDefault: flag('IsDefault'),
  isRemoved: flag('IsRemoved'),
  incOverhead: flag('IncOverhead'),
  /** Whether the rate is ticked in a list to choose from. */
  isAdded: local(false).notRestored(),
}) {}
