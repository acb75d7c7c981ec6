import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { NumbersService } from '../prices/numbers.service';
import { TaxCodeService } from '../prices/tax-code.service';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { stockItemOf, unitPriceOf } from './price-book-lines';
import { SalesProject } from './sales-project';

/** Works out what lines cost with tax, when they are new and after a tax code was changed. */
@Injectable({ providedIn: 'root' })
export class ItemPricesService {
  private readonly logService = inject(LogService);
  private readonly numbersService = inject(NumbersService);
  private readonly taxCodeService = inject(TaxCodeService);

  /** A new line takes the tax codes that the cost centre has of its own. */
  async resetItemTaxCode(
    item: CostCenterItem,
    { itemTaxCodeTarVEXId, labourTaxCodeTarVEXId }: CostCenter,
  ): Promise<void> {
    if (!(item instanceof CostCenterOneOffItem)) {
      const own = item instanceof CostCenterLabourItem ? labourTaxCodeTarVEXId : itemTaxCodeTarVEXId;
      if (own > 0) item.salesTaxCodeId = own;
      return;
    }
    const own = item.isMaterial && itemTaxCodeTarVEXId > 0 ? itemTaxCodeTarVEXId : labourTaxCodeTarVEXId;
    item.salesTaxCodeId = own > 0 ? own : ((await this.getDefaultPartTaxCode()) ?? item.salesTaxCodeId);
    // The technician has typed what the customer pays, but in the US without tax.
    if (this.numbersService.isUSBuild) return;
    item.setSellPrice(await this.numbersService.getPriceTaxRemoved(item.sellPriceInc, item.salesTaxCodeId));
  }

  /** The price book knows the prices with tax by the default tax code only. */
  async updatePriceInc(item: CostCenterItem, { itemTaxCodeTarVEXId }: CostCenter): Promise<void> {
    const price = await this.calculateItemSellPriceInc(item);
    if (itemTaxCodeTarVEXId > 0) await this.taxUnitPrices(item);
    const isOfPriceBook = itemTaxCodeTarVEXId <= 0 && hasAddon(item) && stockItemOf(item).isAddonEnabled;
    item.setSellPriceInc(price && isOfPriceBook ? unitPriceOf(item).priceInc : price);
  }

  async recalculateItemsTotals(items: CostCenterItem[], costCenter: CostCenter): Promise<void> {
    for (const item of items) {
      const price = await this.calculateItemSellPriceInc(item);
      if (!price) continue;
      item.setSellPriceInc(price);
      await this.taxUnitPrices(item);
      costCenter.updateItem(item);
    }
  }

  async recalculateEstimateTotal(costCenter: CostCenter): Promise<void> {
    await this.recalculateItemsTotals(costCenter.getPartItems(), costCenter);
    await this.recalculateItemsTotals(costCenter.getLabourItems(), costCenter);
  }

  async recalculateProjectTotal(project: SalesProject): Promise<void> {
    for (const costCenter of project.getProjectCostCenters()) await this.recalculateEstimateTotal(costCenter);
    // The totals have lost the discount of the membership.
    project.updateCostCentersTotals();
  }

  /** Those that the line takes when its add-on is switched. */
  private async taxUnitPrices(item: CostCenterItem): Promise<void> {
    if (!hasAddon(item)) return;
    const prices = item instanceof CostCenterCatalogItem ? item : item.prebuildItem;
    const withTax = (taxExc: number) => this.numbersService.getPriceTaxInc(taxExc, item.salesTaxCodeId);
    [prices.addonSellPriceInc, prices.regularSellPriceInc] = await Promise.all(
      [prices.addonSellPrice, prices.regularSellPrice].map(withTax),
    );
  }

  private calculateItemSellPriceInc(item: CostCenterItem): Promise<number> {
    const { sellPrice, salesTaxCodeId } = item;
    return this.numbersService.getPriceTaxInc(sellPrice, salesTaxCodeId, item instanceof CostCenterLabourItem);
  }

  private async getDefaultPartTaxCode(): Promise<number | undefined> {
    try {
      return (await this.taxCodeService.getDefaultPartTaxCode())?.tarVEXId;
    } catch (error) {
      this.logService.err('resetItemTaxCode() taxCodeService.getDefaultPartTaxCode()', error);
      return undefined;
    }
  }
}

const hasAddon = (item: CostCenterItem): item is CostCenterCatalogItem | CostCenterPrebuildItem =>
  item instanceof CostCenterCatalogItem || item instanceof CostCenterPrebuildItem;
