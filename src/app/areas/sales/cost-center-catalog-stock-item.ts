import { flag, model, modelOf, number, text } from '../../base/store/model';
import { ItemAttachments } from '../prices/item-attachments';

/** The data of a catalogue item that is stored with a line of a cost centre. */
export class CostCenterCatalogStockItem extends model({
  tarVEXId: number('Id'),
  favourite: flag('Favourite'),
  name: text('Name'),
  partNo: text('PartNo'),
  uomTarvexId: number('UOMId').as('UOMId'),
  /** The labour time for one unit, in hours. */
  estimatedTime: number('EstimatedTime'),
  /** Whether the pricing tier of the project offers the item with its add-on. */
  isAddonEnabled: flag('IsAddOnEnabled'),
  salesTaxCodeId: number('SalesTaxCodeId'),
  attachments: modelOf('Attachments', ItemAttachments),
}) {}
