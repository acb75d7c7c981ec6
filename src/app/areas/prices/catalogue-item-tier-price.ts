import { flag, model, number, text, uuid } from '../../base/store/model';

/** How a pricing tier prices an item from a quantity on. */
export class CatalogueItemTierPrice extends model({
  id: uuid(),
  qty: number('Qty'),
  sellPrice: number('SellPrice'),
  sellPriceInc: number('SellPriceInc'),
  /** Percent. */
  markup: number('Markup'),
  /** "Default Markup" is that of the project, "Fixed Sell Price" the price of this row; any other is its own markup. */
  setting: text('Setting', 'Default Markup'),
  addonSellPrice: number('AddOnPrice'),
  addonSellPriceInc: number('AddOnPriceInc'),
  /** Percent. */
  addonMarkup: number('AddOnMarkup'),
  isAddonEnabled: flag('IsAddOnEnabled'),
}) {}
