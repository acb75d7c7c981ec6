import { list, local, model, number, text, uuid, value } from '../../base/store/model';

export type UploadStatus =
  /** The task is as the server has it. */
  | 'noChanges'
  | 'needUpload'
  | 'uploading'
  /** The last attempt failed, and another one follows. */
  | 'errorUpload'
  /** The last attempts failed, and the task waits for the user. */
  | 'ignore';

/** The fields of a task that a technician can change. */
export const EDITED_FIELDS = ['completedDate', 'description', 'notes', 'progress', 'status', 'statusID'] as const;

type EditedFields = Partial<Record<(typeof EDITED_FIELDS)[number], unknown>>;

/** The `projectType` of a task: whether it belongs to a job or to a quote. */
export const JOB_TYPE = 0;
export const QUOTE_TYPE = 1;

/** Something to do on a job or quote. Tasks go to the server on their own, not through the queue. */
export class Task extends model({
  id: uuid(),
  tarVEXId: number('TaskID', null),
  subject: text('Subject'),
  assignedEmpIDs: list<number>('AssignedEmployeeIDs'),
  /** The cost centre; 0 for a task of the whole project. */
  sectionDepartmentID: number('SectionDepartmentID', null),
  sectionName: text('SectionName'),
  startDate: text('StartDate'),
  dueDate: text('DueDate'),
  status: text('Status'),
  statusID: number('StatusID', null),
  priority: text('Priority'),
  customer: text('Customer'),
  site: text('Site'),
  estimatedHrs: value<number | string>('EstimatedHrs', ''),
  actualHrs: value<number | string>('ActualHrs', ''),
  projectID: number('ProjectNo', null),
  companyID: number('CompanyID').as('CompanyId'),
  notes: text('Notes'),
  description: text('Description'),
  completedDate: text('CompletedDate', null),
  /** The task to be done before this one. */
  prerequisiteID: number('ParentTaskID', null),
  /** How much is done, in percent. */
  progress: number('Progress', null),
  emailNotification: number('EmailNotification'),
  categoryId: number('CategoryId', null),
  projectType: number('Quote', null),
  uploadStatus: value<UploadStatus>('UploadStatus', 'noChanges'),
  /** The server's answer to the last attempt that failed. */
  errorMessage: local(''),
  /** The attempts that failed since the last change. */
  syncAttempts: local(0),
  lastModifiedDate: local<string | null>(null),
  /** 1 from a change on this device until the server has it. */
  draft: local<number>(),
  /** The edited fields as they were before the first change that the server lacks. */
  known: local<EditedFields>(),
  /** The names of the assigned technicians, as they are shown. */
  assignTechNames: local<string>(),
}) {}

export const editedFieldsOf = (task: Task): EditedFields =>
  Object.fromEntries(EDITED_FIELDS.map(field => [field, task[field]]));
