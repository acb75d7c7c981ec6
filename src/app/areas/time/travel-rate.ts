import { flag, model, number, text } from '../../base/store/model';

export class TravelRate extends model({
  tarVEXId: number('ID', null),
  name: text('Name'),
  companyId: number('CompanyID'),
  isDefault: flag('IsDefault', null),
}) {}
