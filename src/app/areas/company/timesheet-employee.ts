import { flag, list, model, number, text } from '../../base/store/model';

/** A person that time can be recorded for, or that work can be assigned to. */
export class TimesheetEmployee extends model({
  tarVEXId: number('Id', null),
  name: text('Name'),
  isContractor: flag('IsContractor', null),
  assignedCompanies: list<number>('AssignedCompanies'),
  /** The ids of the `SetupCostCenter`s that the person may work in. */
  assignedCostCentreIds: list<number>('AssignedCostCentreIDs'),
  isSalesperson: flag('IsSalesperson').as('IsSalesperson', 'IsSalespersons'),
}) {}
