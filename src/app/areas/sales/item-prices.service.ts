import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { NumbersService } from '../prices/numbers.service';
import { PricingTiersService } from '../prices/pricing-tiers.service';
import { TaxCodeService } from '../prices/tax-code.service';
import { Taxes } from '../prices/taxes';
import { CostCenter } from './cost-center';
import { CostCenterItem } from './cost-center-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { takeTaxCode, taxAnew, taxNewLine } from './line-taxes';
import { Pricing } from './price-book-lines';
import { SalesProject } from './sales-project';

/** Works out what lines cost with tax, when they are new and after a tax code was changed. */
@Injectable({ providedIn: 'root' })
export class ItemPricesService {
  private readonly logService = inject(LogService);
  private readonly numbersService = inject(NumbersService);
  private readonly pricingTiersService = inject(PricingTiersService);
  private readonly taxCodeService = inject(TaxCodeService);

  /** Reads what prices depend on: the pricing tier of the project, and the tax codes. */
  async getPricing(project: SalesProject | null): Promise<Pricing> {
    const tier = (await project?.getProjectPricingtier(this.pricingTiersService)) ?? null;
    const taxes = await this.numbersService.getTaxes().catch(error => {
      this.logService.err('The tax codes can’t be read', error);
      return undefined;
    });
    return { project, tier, taxes };
  }

  /**
   * Gives a new line the tax code that is set on its cost centre. If none is set, a one-off item gets the default tax
   * code.
   */
  async resetItemTaxCode(item: CostCenterItem, costCenter: CostCenter): Promise<void> {
    if (!(item instanceof CostCenterOneOffItem)) return takeTaxCode(item, costCenter);
    const { itemTaxCodeTarVEXId, labourTaxCodeTarVEXId } = costCenter;
    const own = item.isMaterial && itemTaxCodeTarVEXId > 0 ? itemTaxCodeTarVEXId : labourTaxCodeTarVEXId;
    item.salesTaxCodeId = own > 0 ? own : ((await this.getDefaultPartTaxCode()) ?? item.salesTaxCodeId);
    // The technician has typed the price including tax, except in the US.
    if (this.numbersService.isUSBuild) return;
    item.setSellPrice(await this.numbersService.getPriceTaxRemoved(item.sellPriceInc, item.salesTaxCodeId));
  }

  async updatePriceInc(item: CostCenterItem, costCenter: CostCenter): Promise<void> {
    taxNewLine(item, costCenter, await this.numbersService.getTaxes());
  }

  /** Works out the prices including tax for all lines of an option. The caller then updates the totals. */
  recalculateEstimateTotal(costCenter: CostCenter, taxes: Taxes): void {
    for (const item of [...costCenter.getPartItems(), ...costCenter.getLabourItems()]) taxAnew(item, taxes);
  }

  async recalculateProjectTotal(project: SalesProject): Promise<void> {
    const taxes = await this.numbersService.getTaxes();
    for (const costCenter of project.getProjectCostCenters()) this.recalculateEstimateTotal(costCenter, taxes);
    project.updateCostCentersTotals();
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
