import { flag, model, number, text } from '../../base/store/model';

/** A warehouse, a van or whatever else holds stock. */
export class StorageDevice extends model({
  tarVEXId: number('ID', null),
  name: text('Name'),
  isDefault: flag('IsDefault'),
  companyId: number('CompanyID', null),
}) {}
