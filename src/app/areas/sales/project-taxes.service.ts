import { Injectable, inject } from '@angular/core';
import { LabourRate } from '../prices/labour-rate';
import { LabourRatesService } from '../prices/labour-rates.service';
import { NumbersService } from '../prices/numbers.service';
import { TaxCode } from '../prices/tax-code';
import { TaxCodeService } from '../prices/tax-code.service';
import { CostCenter } from './cost-center';
import { ItemPricesService } from './item-prices.service';
import { ProjectsService } from './project.service';
import { SalesProject } from './sales-project';

@Injectable({ providedIn: 'root' })
export class ProjectTaxesService {
  private readonly itemPricesService = inject(ItemPricesService);
  private readonly labourRatesService = inject(LabourRatesService);
  private readonly numbersService = inject(NumbersService);
  private readonly projectsService = inject(ProjectsService);
  private readonly taxCodeService = inject(TaxCodeService);

  /** Gives all cost centres the tax codes of their project, and works out their prices with that tax. */
  async apply(project: SalesProject): Promise<void> {
    const [taxes, rates, partTaxCode] = await Promise.all([
      this.numbersService.getTaxes(),
      this.labourRatesService.get(),
      this.taxCodeService.getDefaultPartTaxCode(),
    ]);
    for (const costCenter of project.getProjectCostCenters()) {
      costCenter.setItemTaxCodeTarVEXId(project.itemTaxCodeTarVEXId);
      costCenter.setLabourTaxCodeTarVEXId(project.labourTaxCodeTarVEXId);
      resetTaxCodes(costCenter, rates, partTaxCode);
      this.itemPricesService.recalculateEstimateTotal(costCenter, taxes);
      const { taxExc, taxInc } = costCenter.getItemsTotals();
      // The discount that the office has given stays.
      if (project.isDiscountFeeApplied && taxExc)
        costCenter.totals.setTaxInc((costCenter.totals.taxExc * taxInc) / taxExc);
    }
    project.updateCostCentersTotals();
    await this.projectsService.updateProject(project);
  }
}

/**
 * Resets labour and one-off items to their default tax codes if the project sets none. They would otherwise keep the
 * code that was set before.
 */
function resetTaxCodes(costCenter: CostCenter, rates: LabourRate[], partTaxCode?: TaxCode): void {
  const { itemTaxCodeTarVEXId, labourTaxCodeTarVEXId, labors, oneOffs, prebuilds } = costCenter;
  if (labourTaxCodeTarVEXId < 1) {
    for (const line of labors)
      line.salesTaxCodeId =
        rates.find(({ tarVEXId }) => tarVEXId === line.laborTypeId)?.salesTaxCodeId ?? line.salesTaxCodeId;
    for (const fee of prebuilds) if (fee.isServiceFee) fee.resetSalesTaxCodeId();
  }
  for (const line of oneOffs)
    if (partTaxCode && (line.isMaterial ? itemTaxCodeTarVEXId : labourTaxCodeTarVEXId) < 1)
      line.salesTaxCodeId = partTaxCode.tarVEXId;
}
