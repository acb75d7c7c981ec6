import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { itemEntityOf } from './cost-center-item-entity';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { fieldsOfItem } from './sent-fields';

class PrebuildItemEntity extends itemEntityOf('pre-build-item', CostCenterPrebuildItem, 'prebuilds') {}

export const newPrebuildItem = (item: CostCenterPrebuildItem) => ({
  PrebuildItem: item.prebuildItem.tarVEXId,
  ...fieldsOfItem(item),
});

export class PrebuildItemPostMessage extends PostMessage(PrebuildItemEntity) {
  override bodyOf(item: CostCenterPrebuildItem): object {
    return newPrebuildItem(item);
  }
}

export class PrebuildItemPatchMessage extends PatchMessage(PrebuildItemEntity) {
  override bodyOf(item: CostCenterPrebuildItem): object {
    return fieldsOfItem(item);
  }
}

export class PrebuildItemDeleteMessage extends DeleteMessage(PrebuildItemEntity) {}
