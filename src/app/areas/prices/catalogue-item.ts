import { PricedValue } from '../../base/basics/money';
import { flag, listOf, local, model, modelOf, number, text, uuid } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogueItemPricingTier } from './catalogue-item-pricing-tier';
import { CatalogueItemTierPrice } from './catalogue-item-tier-price';
import { ItemAttachments } from './item-attachments';
import { PricingTier } from './pricing-tier';

/** The parts of a project that the prices of its items depend on. */
export interface PricedProject {
  getPricingTierTarVEXId(): number;
  /** The markup in percent. */
  getMaterialMarkup(): number;
}

/** An item of the price book. Prices named `…Inc` include tax, the others do not. */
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
  /** The labour time of one unit, in hours. */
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
  /** Whether the server offers the add-on of the item. A new line from the price book then starts with it. */
  addonApplied: flag('IsAddOnEnabled'),
  partName: local(''),
  isImageAvailable: flag('IsImageAvailable'),
  attachments: modelOf('Attachments', ItemAttachments),
  pricingTiers: listOf('PricingTiers', CatalogueItemPricingTier),
}) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    this.updatePartName();
  }

  updatePartName(): void {
    this.partName = [this.partNo, this.name].join(' ');
  }

  getPricingTier(tarVEXId: number): CatalogueItemPricingTier | undefined {
    return this.pricingTiers.find(tier => tier.tarVEXId === tarVEXId);
  }

  /** The row by which the project's pricing tier prices the item, if there is one. */
  getItemPricingTierSetting(project?: PricedProject | null): CatalogueItemTierPrice | undefined {
    return project ? this.getTierSetting(project.getPricingTierTarVEXId()) : undefined;
  }

  calculateItemMarkup(project?: PricedProject | null): number {
    return project?.getMaterialMarkup() ?? 0;
  }

  calculateItemPrice(
    project: PricedProject | null | undefined,
    projectTier: PricingTier | null | undefined,
    qty: number,
    withAddon = false,
  ): PricedValue & { applyMarkup: boolean } {
    const setting = this.getItemPricingTierSetting(project);
    if (withAddon && setting?.isAddonEnabled)
      return { taxExc: setting.addonSellPrice, taxInc: setting.addonSellPriceInc, applyMarkup: false };
    if (setting?.setting === 'Fixed Sell Price')
      return { taxExc: setting.sellPrice, taxInc: setting.sellPriceInc, applyMarkup: false };

    const isTrade = projectTier?.priceBased === 'Trade';
    if (qty < this.tradeSplitQty)
      return isTrade
        ? { taxExc: this.splitPrice, taxInc: this.splitPriceInc, applyMarkup: true }
        : { taxExc: this.buySplitPrice, taxInc: this.buySplitPriceInc, applyMarkup: true };
    return isTrade
      ? { taxExc: this.tradePrice, taxInc: this.tradePriceInc, applyMarkup: true }
      : { taxExc: this.buyTradePrice, taxInc: this.buyTradePriceInc, applyMarkup: true };
  }

  /** The sell price of one unit, not rounded. */
  getItemSellPrice(
    project: PricedProject | null | undefined,
    projectTier: PricingTier | null | undefined,
    qty: number,
    withAddon = false,
  ): PricedValue {
    const { taxExc, taxInc, applyMarkup } = this.calculateItemPrice(project, projectTier, qty, withAddon);
    if (!applyMarkup) return { taxExc, taxInc };
    const setting = projectTier && this.getTierSetting(projectTier.tarVEXId);
    const hasOwnMarkup = setting && setting.setting !== 'Default Markup';
    const factor = 1 + (hasOwnMarkup ? setting.markup : this.calculateItemMarkup(project)) / 100;
    return { taxExc: taxExc * factor, taxInc: taxInc * factor };
  }

  /** Gives the row for a quantity of 0, the only one that counts. Rows for larger quantities price nothing. */
  private getTierSetting(tierId: number): CatalogueItemTierPrice | undefined {
    return this.getPricingTier(tierId)?.prices.find(({ qty }) => qty === 0);
  }
}
