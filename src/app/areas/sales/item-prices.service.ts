import { Injectable, inject } from '@angular/core';
import { NumbersService } from '../prices/numbers.service';
import { CostCenter } from './cost-center';
import { CostCenterItem } from './cost-center-item';
import { SalesProject } from './sales-project';

/** Works out the prices with tax anew, after a tax code was changed. */
@Injectable({ providedIn: 'root' })
export class ItemPricesService {
  private readonly numbersService = inject(NumbersService);

  async recalculateItemsTotals(items: CostCenterItem[], costCenter: CostCenter): Promise<void> {
    for (const item of items) {
      const price = await this.numbersService.getPriceTaxInc(item.sellPrice, item.salesTaxCodeId);
      if (!price) continue;
      item.setSellPriceInc(price);
      costCenter.updateItem(item);
    }
  }

  async recalculateEstimateTotal(costCenter: CostCenter): Promise<void> {
    await this.recalculateItemsTotals(costCenter.getPartItems(), costCenter);
    await this.recalculateItemsTotals(costCenter.getLabourItems(), costCenter);
  }

  async recalculateProjectTotal(project: SalesProject): Promise<void> {
    for (const costCenter of project.getProjectCostCenters()) await this.recalculateEstimateTotal(costCenter);
  }
}
