import { inDays, nameOf, TASK_STATUSES, type ServerRecord } from '../records.ts';
import { PRIYA, SAM } from './company.ts';
import { JOBS, QUOTES, type Work } from './work.ts';

const PENDING = 2;
const CLOSED = 8;

/** The tasks at jobs and quotes: what is to be done besides the work itself. */
export function sampleTasks({ customers }: { customers: ServerRecord[] }) {
  const task = (TaskID: number, work: Work, Subject: string, more: ServerRecord = {}): ServerRecord => {
    const StatusID = more['StatusID'] ?? PENDING;
    const customer = customers[work.customer];
    return {
      TaskID,
      Subject,
      AssignedEmployeeIDs: [SAM],
      SectionDepartmentID: 0,
      SectionName: '',
      StartDate: inDays(work.day),
      DueDate: inDays(work.day),
      StatusID,
      Status: TASK_STATUSES[StatusID],
      Priority: 'Medium',
      Customer: nameOf(customer),
      Site: '',
      EstimatedHrs: '',
      ActualHrs: '',
      ProjectNo: work.id,
      CompanyID: customer['CompanyId'],
      Notes: '',
      Description: '',
      CompletedDate: null,
      ParentTaskID: null,
      Progress: 0,
      EmailNotification: 0,
      CategoryId: null,
      Quote: Number(QUOTES.includes(work)),
      ...more,
    };
  };
  const jobOf = (id: number) => JOBS.find(job => job.id === id)!;
  return {
    tasks: [
      task(401, jobOf(1004), 'Photograph the old relief valve', { CategoryId: 1, Priority: 'High' }),
      task(402, jobOf(1005), 'Get the basement key from the manager', {
        Progress: 100,
        StatusID: CLOSED,
        CompletedDate: inDays(0),
      }),
      task(403, jobOf(1005), 'Fill in the backflow test report', {
        ParentTaskID: 402,
        SectionDepartmentID: 10052,
        SectionName: 'Main',
        AssignedEmployeeIDs: [PRIYA, SAM],
        CategoryId: 2,
        Description: 'One form for each valve.',
      }),
      task(404, QUOTES[0], 'Measure the balcony', { CategoryId: 1 }),
    ],
    taskCategories: [
      { taskCategoryId: 1, categoryName: 'On site', companyId: 0, removed: 0 },
      { taskCategoryId: 2, categoryName: 'Paperwork', companyId: 0, removed: 0 },
      { taskCategoryId: 3, categoryName: 'Warranty', companyId: 0, removed: 1 },
    ] as ServerRecord[],
  };
}
