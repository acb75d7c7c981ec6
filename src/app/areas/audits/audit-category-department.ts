import { model, number } from '../../base/store/model';

/**
 * Says that an audit is done on cost centres of one kind: those that are based on the same cost centre of the company's
 * setup.
 */
export class AuditCategoryDepartment extends model({
  /** The id of the audit. */
  tarVEXId: number('Id', null).as('TarvexId'),
  departmentId: number('DepartmentId', null),
}) {}
