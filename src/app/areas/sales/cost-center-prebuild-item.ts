import { extended, flag, modelOf, number } from '../../base/store/model';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterPrebuildStockItem } from './cost-center-prebuild-stock-item';

export class CostCenterPrebuildItem extends extended(CostCenterItem, {
  isAddonApplied: flag('IsAddOnApplied'),
  /** The labour time in hours. */
  estimatedTime: number('EstimatedTime'),
  /** Whether the pre-build is a service fee, which is taxed as labour and adds no labour time. */
  isServiceFee: flag('IsServiceFee'),
  prebuildItem: modelOf('PrebuildItem', CostCenterPrebuildStockItem),
}) {
  override resetSalesTaxCodeId(): void {
    this.salesTaxCodeId = this.prebuildItem.salesTaxCodeId;
  }

  /** The labour hours of the whole line, or of one unit. 0 if the price of the pre-build includes its labour. */
  getLabourTime(isOfUnit = false): number {
    const prebuild = this.prebuildItem;
    if (prebuild.flatRate || this.isServiceFee) return 0;
    const [time, isPriced] =
      this.isAddonApplied && prebuild.isAddonEnabled
        ? [prebuild.addonTime, prebuild.addonLabourDefaultsTicked]
        : [prebuild.time, prebuild.labourDefaultsTicked];
    return isPriced ? time * (isOfUnit ? 1 : this.qty) : 0;
  }

  /** What the labour of one unit sells at, when all labour lines of the cost centre have an equal share in it. */
  getLabourTimePrice(costCenter?: { labors: CostCenterLabourItem[] } | null): { priceExc: number; priceInc: number } {
    const labors = costCenter?.labors ?? [];
    const share = this.getLabourTime(true) / labors.length;
    return {
      priceExc: labors.reduce((sum, { sellPrice }) => sum + share * sellPrice, 0),
      priceInc: labors.reduce((sum, { sellPriceInc }) => sum + share * sellPriceInc, 0),
    };
  }
}
