import { model, number, text } from '../../base/store/model';

/** The office's status of a whole job or quote. */
export class ProjectStatus extends model({
  tarVEXId: number('ID', null),
  name: text('Name'),
  color: text('Color'),
  companyId: number('CompanyID', null),
  displayOrder: number('DisplayOrder', null),
}) {}
