import { DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { itemEntityOf } from './cost-center-item-entity';
import { fieldsOfItem } from './sent-fields';

class CatalogueItemEntity extends itemEntityOf('catalogue-item', CostCenterCatalogItem, 'catalogs') {}

export const newCatalogueItem = (item: CostCenterCatalogItem) => ({
  StockItem: item.stockItem.tarVEXId,
  ...fieldsOfItem(item),
});

export class CatalogueItemPostMessage extends PostMessage(CatalogueItemEntity) {
  override bodyOf(item: CostCenterCatalogItem): object {
    return newCatalogueItem(item);
  }
}

export class CatalogueItemPatchMessage extends PatchMessage(CatalogueItemEntity) {
  override bodyOf(item: CostCenterCatalogItem): object {
    return fieldsOfItem(item);
  }
}

export class CatalogueItemDeleteMessage extends DeleteMessage(CatalogueItemEntity) {}
