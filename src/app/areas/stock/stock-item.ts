import { flag, model, number, text, value } from '../../base/store/model';

/** What one storage device holds of a catalogue item. */
export class StockItem extends model({
  /** The catalogue item's. */
  tarVEXId: number('ID', null),
  name: text('Name'),
  partNo: text('PartNo'),
  inStock: value<number | ''>('InStock', ''),
  storageDeviceId: number('StorageDeviceID', null).as('StorageDeviceID'),
  isImageAvailable: flag('IsImageAvailable'),
  companyId: number('CompanyID', null),
  /** The text it was found by. */
  searchTerm: text('SearchTerm', null),
}) {}
