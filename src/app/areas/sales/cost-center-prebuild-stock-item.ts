import { extended, number } from '../../base/store/model';
import { Prebuild } from '../prices/prebuild';

/** The data of a pre-build that is stored with a line of a cost centre. */
export class CostCenterPrebuildStockItem extends extended(Prebuild, {
  regularSellPrice: number('RegularSellPrice'),
  regularSellPriceInc: number('RegularSellPriceInc'),
}) {}
