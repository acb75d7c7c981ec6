/*
 * Maps the server's record of a catalogue item to typed fields, most of them declared with the
 * name that the server uses. `mapAPIData` lets the base fill the fields and then has
 * `updatePartName` derive `partName` from two of them. Nothing here repeats that step on
 * assignment, so code that later changes `partNo` or `name` has to call `updatePartName` itself.
 */
import { flag, listOf, local, model, modelOf, number, text, uuid } from '../store/model';
import { ServerRecord } from '../store/server-record';
import { CatalogueItemPricingTier } from './catalogue-item-pricing-tier';
import { ItemAttachments } from './item-attachments';

/** Prices come without tax and, named `…Inc`, with it. */
export class CatalogueItem extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  name: text('Name'),
  partNo: text('PartNo'),
  notes: text('Notes'),
  tradePrice: number('TradePrice'),
  tradePriceInc: number('TradePriceInc'),
  parentGroupTarVEXId: number('ParentGroupId'),
  displayOrder: number('DisplayOrder'),
  searchTerm: text('SearchTerm'),
  favourite: flag('Favourite'),
  /** Hours. */
  estimatedTime: number('EstimatedTime'),
  /** Split prices are for quantities below `tradeSplitQty`. */
  splitPrice: number('SplitPrice'),
  splitPriceInc: number('SplitPriceInc'),
  tradeSplitQty: number('TradeSplitQty'),
  minPackQty: number('MinPackQty'),
  uomId: number('UOMId'),
  purchaseTaxCodeId: number('PurchaseTaxCodeId'),
  salesTaxCodeId: number('SalesTaxCodeId'),
  archived: flag('Archived'),
  dateRemoved: text('DateRemoved'),
  buyTradePrice: number('BuyTradePrice'),
  buyTradePriceInc: number('BuyTradePriceInc'),
  buySplitPrice: number('BuySplitPrice'),
  buySplitPriceInc: number('BuySplitPriceInc'),
  projectLevelSalePrice: number('JobLevelSalePrice').as('JobLevelSalePrice'),
  cataloguePoItemPrice: number('CataloguePoItemPrice'),
  supplierTradePrice: number('SupplierTradePrice'),
  addonsPrice: number('AddonsPrice'),
  /** The user's choice, which starts as what the server offers. */
  addonApplied: flag('IsAddOnEnabled'),
  partName: local(''),
  isImageAvailable: flag('IsImageAvailable'),
  attachments: modelOf('Attachments', ItemAttachments),
  pricingTiers: listOf('PricingTiers', CatalogueItemPricingTier),
}) {
  override mapAPIData(record?: ServerRecord): void {
    // Has to come first: `partName` is joined from `partNo` and `name`, and before this call they
    // don't yet hold the new record's values.
    super.mapAPIData(record);
    this.updatePartName();
  }

  updatePartName(): void {
    // 'C10' and 'Cable' give 'C10 Cable'. A null or undefined part is joined as empty text and the
    // space stays, so without a `partNo` the result is ' Cable'.
    this.partName = [this.partNo, this.name].join(' ');
  }
}
