import { extended, flag, local, modelOf, number } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogueItem, PricedProject } from '../prices/catalogue-item';
import { PricingTier } from '../prices/pricing-tier';
import { CostCenterCatalogStockItem } from './cost-center-catalog-stock-item';
import { CostCenterItem } from './cost-center-item';

export class CostCenterCatalogItem extends extended(CostCenterItem, {
  /** Whether the price was worked out on this device, so that it follows the quantity. */
  isAutoCalculated: local(false),
  /** The labour time in hours. */
  estimatedTime: number('EstimatedTime'),
  addonSellPrice: number('AddOnSellPrice'),
  addonSellPriceInc: number('AddOnSellPriceInc'),
  regularSellPrice: number('RegularSellPrice'),
  regularSellPriceInc: number('RegularSellPriceInc'),
  isAddonApplied: flag('IsAddOnApplied'),
  stockItem: modelOf('StockItem', CostCenterCatalogStockItem),
}) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    this.updateTotals();
  }

  /** Sets the price that the catalogue item has for the quantity of this line. */
  setPricing(
    project: PricedProject | null | undefined,
    projectTier: PricingTier | null | undefined,
    item: CatalogueItem,
  ): void {
    const { taxExc, taxInc } = item.getItemSellPrice(project, projectTier, this.qty);
    this.setSellPrice(taxExc);
    this.setSellPriceInc(taxInc);
  }

  override resetSalesTaxCodeId(): void {
    this.salesTaxCodeId = this.stockItem.salesTaxCodeId;
  }
}
