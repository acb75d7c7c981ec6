import { flag, list, model, number, text } from '../../base/store/model';

/** A machine or vehicle that can be scheduled. */
export class Plant extends model({
  tarVEXId: number('Id', null),
  name: text('Name'),
  isSchedulable: flag('isSchedulable', null),
  assignedCostCentersIDs: list<number>('AssignedCostCentreIDs'),
  companyId: number('CompanyId'),
}) {}
