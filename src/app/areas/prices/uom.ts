import { flag, model, number, text, uuid } from '../../base/store/model';

/** A unit of measure. */
export class Uom extends model({
  id: uuid(),
  name: text('Name'),
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  wholeNoOnly: flag('WholeNoOnly'),
}) {}
