import { flag, model, modelOf, number, text } from '../../base/store/model';
import { ItemAttachments } from '../prices/item-attachments';

/** What a line keeps of its catalogue item. */
export class CostCenterCatalogStockItem extends model({
  tarVEXId: number('Id'),
  favourite: flag('Favourite'),
  name: text('Name'),
  partNo: text('PartNo'),
  uomTarvexId: number('UOMId').as('UOMId'),
  /** Hours for one unit. */
  estimatedTime: number('EstimatedTime'),
  /** In the pricing tier of the project. */
  isAddonEnabled: flag('IsAddOnEnabled'),
  salesTaxCodeId: number('SalesTaxCodeId'),
  attachments: modelOf('Attachments', ItemAttachments),
}) {}
