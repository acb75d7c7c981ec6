import { model, number, text, uuid } from '../../base/store/model';

/** Sites are grouped in zones. */
export class Zone extends model({
  id: uuid(),
  name: text('Name'),
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
}) {}
