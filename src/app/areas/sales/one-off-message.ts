import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { itemEntityOf } from './cost-center-item-entity';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { fieldsOfOneOff } from './sent-fields';

class OneOffEntity extends itemEntityOf('one-off', CostCenterOneOffItem, 'oneOffs') {}

export class OneOffPostMessage extends PostMessage(OneOffEntity) {
  override bodyOf(item: CostCenterOneOffItem): object {
    return fieldsOfOneOff(item);
  }
}

export class OneOffPatchMessage extends PatchMessage(OneOffEntity) {
  override bodyOf(item: CostCenterOneOffItem): object {
    return fieldsOfOneOff(item);
  }
}

export class OneOffDeleteMessage extends DeleteMessage(OneOffEntity) {}
