import { list, model, number, text } from '../../base/store/model';

/** How often an audit must be done, and by whom. */
export const AuditJobRequirement = { NotRequired: 0, OncePerJob: 1, OncePerCC: 2, OncePerDay: 3 } as const;
export const AuditEmployeeRequirement = { AllEmployee: 0, AtLeastOneEmployee: 1 } as const;

/** When an audit of the tree is asked for. */
export class AuditCategoryNode extends model({
  tarVEXId: number('Id', null).as('TarvexId'),
  /** 1 before the work, and likewise `after`. */
  before: number('Before', null),
  after: number('After', null),
  jobRequirement: number('JobRequirement', null),
  employeeRequirement: number('EmployeeRequirement', null),
  description: text('Description'),
  subFolders: list<number>('AuditSubFolders').as('AuditSubfolders'),
  /** The questions right below the audit that bring the questions below them. */
  parentingQuestions: list<number>('AuditParentingQuestions').as('ParentingQestions'),
}) {}
