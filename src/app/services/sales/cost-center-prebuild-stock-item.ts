import { Prebuild } from '../price-book/prebuild';
import { extended, number } from '../store/model';

/** What a line keeps of its pre-build. */
export class CostCenterPrebuildStockItem extends extended(Prebuild, {
  regularSellPrice: number('RegularSellPrice'),
  regularSellPriceInc: number('RegularSellPriceInc'),
}) {}
