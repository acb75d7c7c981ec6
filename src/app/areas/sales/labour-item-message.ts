import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { itemEntityOf } from './cost-center-item-entity';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { fieldsOfLabour } from './sent-fields';

class LabourItemEntity extends itemEntityOf('labour-item', CostCenterLabourItem, 'labors') {}

export const newLabourItem = (item: CostCenterLabourItem) => ({ LaborType: item.laborTypeId, ...fieldsOfLabour(item) });

export class LabourItemPostMessage extends PostMessage(LabourItemEntity) {
  override bodyOf(item: CostCenterLabourItem): object {
    return newLabourItem(item);
  }
}

export class LabourItemPatchMessage extends PatchMessage(LabourItemEntity) {
  override bodyOf(item: CostCenterLabourItem): object {
    return fieldsOfLabour(item);
  }
}

export class LabourItemDeleteMessage extends DeleteMessage(LabourItemEntity) {}
