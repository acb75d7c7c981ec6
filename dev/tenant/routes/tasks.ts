import { done, need, ok, Refusal, type Routes } from '../call.ts';
import { list } from '../list.ts';
import { findProject } from '../projects.ts';
import { nextId, TASK_STATUSES, type ServerRecord } from '../records.ts';

export const taskRoutes: Routes = {
  /** The tasks of a job or quote, or those of the technician. */
  'GET tasks': call => {
    const { tenant, query, user } = call;
    const isAsked = query['jobID']
      ? ofProject(query['jobID'], query['quote'] === 'true')
      : ({ AssignedEmployeeIDs }: ServerRecord) => AssignedEmployeeIDs.includes(user['Id']);
    return list(call, tenant.state.tasks.filter(isAsked));
  },

  'POST tasks': call => {
    const { tenant, company, user, body } = call;
    need(body, 'ProjectNo', 'Subject', 'StartDate', 'DueDate', 'StatusID');
    const { ProjectType, CategoryID, ...fields } = body;
    const { tasks } = tenant.state;
    const project = findProject(call, body['ProjectNo'], !!ProjectType);
    const TaskID = nextId(tasks);
    tenant.save(tasks, {
      ...fields,
      TaskID,
      Quote: ProjectType,
      CategoryId: CategoryID,
      CompanyID: company,
      Status: TASK_STATUSES[body['StatusID']],
      Customer: project['CustomerName'],
      Priority: 'Medium',
      Progress: 0,
      CreatedBy: user['Id'],
    });
    return ok({ TaskID });
  },

  'PATCH tasks/:id': ({ tenant, params, body }) => {
    const { tasks } = tenant.state;
    const task = tasks.find(({ TaskID }) => TaskID === Number(params['id']));
    if (!task) throw new Refusal(404, 'There is no such task.', 218);
    const changed = { ...task, ...body };
    tenant.save(tasks, { ...changed, Status: TASK_STATUSES[changed.StatusID] });
    return done;
  },

  'GET taskcategory': call => list(call, call.tenant.state.taskCategories, 'SharedDefaults'),
};

/** A job and a quote may share a number. */
const ofProject =
  (id: string, isQuote: boolean) =>
  ({ ProjectNo, Quote }: ServerRecord) =>
    ProjectNo === Number(id) && !!Quote === isQuote;
