import { flag, model, number, text, uuid } from '../../base/store/model';

/** How a pricing tier prices an item from a quantity on. */
export class CatalogueItemTierPrice extends model({
  id: uuid(),
  qty: number('Qty'),
  sellPrice: number('SellPrice'),
  sellPriceInc: number('SellPriceInc'),
  /** The markup in percent. */
  markup: number('Markup'),
  /**
   * How the item is priced. "Default Markup" applies the markup of the project, and "Fixed Sell Price" the price of
   * this row. Any other setting applies the markup of this row.
   */
  setting: text('Setting', 'Default Markup'),
  addonSellPrice: number('AddOnPrice'),
  addonSellPriceInc: number('AddOnPriceInc'),
  /** The markup in percent. */
  addonMarkup: number('AddOnMarkup'),
  isAddonEnabled: flag('IsAddOnEnabled'),
}) {}
