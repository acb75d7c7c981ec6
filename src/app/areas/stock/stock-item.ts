import { flag, model, number, text, value } from '../../base/store/model';

/** What one storage device holds of a catalogue item. */
export class StockItem extends model({
  /** The server's id of the catalogue item. */
  tarVEXId: number('ID', null),
  name: text('Name'),
  partNo: text('PartNo'),
  inStock: value<number | ''>('InStock', ''),
  storageDeviceId: number('StorageDeviceID', null).as('StorageDeviceID'),
  isImageAvailable: flag('IsImageAvailable'),
  companyId: number('CompanyID', null),
  /** More words by which a search finds the item. */
  searchTerm: text('SearchTerm', null),
}) {}
