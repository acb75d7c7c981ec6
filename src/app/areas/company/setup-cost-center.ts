import { flag, model, number, text, uuid } from '../../base/store/model';

/** A cost centre as the back office sets it up; the cost centres of jobs and quotes refer to it. */
export class SetupCostCenter extends model({
  id: uuid(),
  name: text('Name'),
  tarVEXId: number('Id'),
  companyId: number('CompanyId'),
  archived: flag('Archived'),
  isMembership: flag('IsMembership'),
}) {}
