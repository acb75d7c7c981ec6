import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { itemEntityOf } from './cost-center-item-entity';
import { CostCenterLabourItem } from './cost-center-labour-item';

class LabourItemEntity extends itemEntityOf('labour-item', CostCenterLabourItem, 'labors') {}

const changesOf = ({ isAutoCalculated, salesTaxCodeId, qty }: CostCenterLabourItem) => ({
  IsAutoCalculated: isAutoCalculated,
  SalesTaxCode: salesTaxCodeId,
  Total: { Qty: qty },
});

export const newLabourItem = (item: CostCenterLabourItem) => ({ LaborType: item.laborTypeId, ...changesOf(item) });

export class LabourItemPostMessage extends PostMessage(LabourItemEntity) {
  override bodyOf(item: CostCenterLabourItem): object {
    return newLabourItem(item);
  }
}

export class LabourItemPatchMessage extends PatchMessage(LabourItemEntity) {
  override bodyOf(item: CostCenterLabourItem): object {
    return changesOf(item);
  }
}

export class LabourItemDeleteMessage extends DeleteMessage(LabourItemEntity) {}
