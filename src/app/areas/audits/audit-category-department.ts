import { model, number } from '../../base/store/model';

/** Offers an audit on the cost centres that are based on one cost centre of the company's setup. */
export class AuditCategoryDepartment extends model({
  /** The id of the audit. */
  tarVEXId: number('Id', null).as('TarvexId'),
  departmentId: number('DepartmentId', null),
}) {}
