import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { itemEntityOf } from './cost-center-item-entity';
import { CostCenterOneOffItem } from './cost-center-one-off-item';

class OneOffEntity extends itemEntityOf('one-off', CostCenterOneOffItem, 'oneOffs') {}

export const wholeOneOff = ({ isMaterial, description, sellPrice, salesTaxCodeId, qty }: CostCenterOneOffItem) => ({
  Type: isMaterial ? 'Material' : 'Labour',
  Description: description,
  SellPrice: sellPrice,
  SalesTaxCode: salesTaxCodeId,
  Total: { Qty: qty },
});

export class OneOffPostMessage extends PostMessage(OneOffEntity) {
  override bodyOf(item: CostCenterOneOffItem): object {
    return wholeOneOff(item);
  }
}

export class OneOffPatchMessage extends PatchMessage(OneOffEntity) {
  override bodyOf(item: CostCenterOneOffItem): object {
    return wholeOneOff(item);
  }
}

export class OneOffDeleteMessage extends DeleteMessage(OneOffEntity) {}
