import { extended, number } from '../../base/store/model';
import { Prebuild } from '../prices/prebuild';

/** What a line keeps of its pre-build. */
export class CostCenterPrebuildStockItem extends extended(Prebuild, {
  regularSellPrice: number('RegularSellPrice'),
  regularSellPriceInc: number('RegularSellPriceInc'),
}) {}
