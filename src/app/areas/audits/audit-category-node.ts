import { list, model, number, text } from '../../base/store/model';

/** How often an audit must be done, and by whom. */
export const AuditJobRequirement = { NotRequired: 0, OncePerJob: 1, OncePerCC: 2, OncePerDay: 3 } as const;
export const AuditEmployeeRequirement = { AllEmployee: 0, AtLeastOneEmployee: 1 } as const;

/** When an audit of the tree must be done, and by whom. */
export class AuditCategoryNode extends model({
  tarVEXId: number('Id', null).as('TarvexId'),
  /** 1 if the audit is done before the work. `after` says the same for after the work. */
  before: number('Before', null),
  after: number('After', null),
  jobRequirement: number('JobRequirement', null),
  employeeRequirement: number('EmployeeRequirement', null),
  description: text('Description'),
  subFolders: list<number>('AuditSubFolders').as('AuditSubfolders'),
  /**
   * The ids of the questions at the top of the audit whose sub-questions follow them. Other sub-questions are not
   * asked.
   */
  parentingQuestions: list<number>('AuditParentingQuestions').as('ParentingQestions'),
}) {}
