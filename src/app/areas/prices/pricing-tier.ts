import { flag, model, number, text, uuid } from '../../base/store/model';

/** How a company forms its sell prices. */
export class PricingTier extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('Name'),
  /** "Trade" starts from an item's trade price, anything else from its buy price. */
  priceBased: text('PriceBased', 'Trade'),
  /** The markup in percent. */
  markup: number('Markup'),
  companyId: number('CompanyId'),
  isArchived: flag('IsArchived'),
  isDefault: flag('IsDefault'),
}) {}
