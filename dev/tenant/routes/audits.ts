import { need, ok, type Routes } from '../call.ts';
import { isNews, recordsOf } from '../list.ts';
import { findCostCentre, findProject, saveProject } from '../projects.ts';
import type { ServerRecord } from '../records.ts';

export const auditRoutes: Routes = {
  /** All audits, or none if nothing has changed since the last download. */
  'GET audits': call => {
    const groups = recordsOf(call, call.tenant.state.audits, 'SharedDefaults');
    return ok(toLists(groups.some(group => isNews(call, group)) ? groups : []));
  },

  'POST audits': call => {
    const { tenant, user, body } = call;
    need(body, 'JobID', 'DepartmentSectionId', 'JSACompletions');
    const { JobID, DepartmentSectionId, IsQuote } = body;
    const project = findProject(call, JobID, IsQuote);
    findCostCentre(project, DepartmentSectionId);
    const [completion] = body['JSACompletions'];
    need(completion, 'Audit', 'AuditType', 'BeforeAfter', 'Date', 'Categories', 'Status', 'Results');

    tenant.state.auditCompletions.push(body);
    const done = completion['Categories'].map((auditId: number) => ({
      auditId,
      beforeAfter: completion['BeforeAfter'],
      date: completion['Date'],
      departmentSectionID: DepartmentSectionId,
      employeeId: user['Id'],
      parentGroupId: completion['AuditType'],
      status: completion['Status'],
    }));
    project['Audits'].push(...done);
    saveProject(call, project);
    return ok({ success: true });
  },
};

/** The audits as the app receives them: one tree of all nodes, and one list of details for each kind of node. */
function toLists(groups: ServerRecord[]) {
  const lists = {
    AuditsTree: [] as ServerRecord[],
    AuditCategoryNodes: [] as ServerRecord[],
    AuditCategoryDepartments: [] as ServerRecord[],
    AuditSubCategoryNodes: [] as ServerRecord[],
    AuditQuestionNodes: [] as ServerRecord[],
    AuditQuestionOptions: [] as ServerRecord[],
  };
  let bound = 0;

  const add = (node: ServerRecord, parent: ServerRecord, Position: number, Subfolders: number[]) => {
    const { Id, Title, AuditType = null, Content = [], Departments = [], Options = [], ...details } = node;
    const { CompanyId = parent['CompanyId'] } = node;
    const Level = parent['Level'] + 1;
    const Type = 'Options' in node ? 'question' : Level > 2 ? 'subcategory' : 'category';
    const place = { Parent: parent['Id'], Position, Level, Left: ++bound, Right: 0 };
    const entry = { Id, ...place, Type, Title, CompanyId, AuditType };
    lists.AuditsTree.push(entry);
    if (Level === 2) {
      lists.AuditCategoryNodes.push({ Id, ...details });
      lists.AuditCategoryDepartments.push(...Departments.map((DepartmentId: number) => ({ Id, DepartmentId })));
    }
    if (Type === 'subcategory') lists.AuditSubCategoryNodes.push({ Id, ...details, Subfolders });
    if (Type === 'question') lists.AuditQuestionNodes.push({ Id, ...details, Subfolders });
    lists.AuditQuestionOptions.push(...Options.map((option: ServerRecord) => ({ Id, ...option })));

    // A question lists the folders around it, the innermost first.
    const folders = Type === 'subcategory' ? [Id, ...Subfolders] : Subfolders;
    for (const [at, child] of Content.entries()) add(child, entry, at, folders);
    entry.Right = ++bound;
  };
  for (const [at, group] of groups.entries()) add(group, { Id: 0, Level: 0 }, at, []);
  return lists;
}
