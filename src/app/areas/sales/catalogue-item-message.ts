import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { itemEntityOf } from './cost-center-item-entity';

class CatalogueItemEntity extends itemEntityOf('catalogue-item', CostCenterCatalogItem, 'catalogs') {}

const changesOf = ({ qty, isAddonApplied }: CostCenterCatalogItem) => ({
  Total: { Qty: qty },
  IsAddOnApplied: isAddonApplied,
});

export const newCatalogueItem = (item: CostCenterCatalogItem) => ({
  StockItem: item.stockItem.tarVEXId,
  ...changesOf(item),
});

export class CatalogueItemPostMessage extends PostMessage(CatalogueItemEntity) {
  override bodyOf(item: CostCenterCatalogItem): object {
    return newCatalogueItem(item);
  }
}

export class CatalogueItemPatchMessage extends PatchMessage(CatalogueItemEntity) {
  override bodyOf(item: CostCenterCatalogItem): object {
    return changesOf(item);
  }
}

export class CatalogueItemDeleteMessage extends DeleteMessage(CatalogueItemEntity) {}
