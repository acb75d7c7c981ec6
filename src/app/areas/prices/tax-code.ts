import { flag, model, number, text, uuid } from '../../base/store/model';

export class TaxCode extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('Name'),
  code: text('Code'),
  /** The rate in percent. */
  rate: number('Rate'),
  archived: flag('Archived'),
  isPartDefault: flag('IsPartIncomeDefault'),
  isLabourDefault: flag('IsLaborIncomeDefault'),
  type: text('Type', 'Single'),
}) {}
