import { model, number } from '../../base/store/model';

/** Offers an audit on the cost centres of a department. */
export class AuditCategoryDepartment extends model({
  /** The audit's. */
  tarVEXId: number('Id', null).as('TarvexId'),
  departmentId: number('DepartmentId', null),
}) {}
