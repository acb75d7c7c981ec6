import type { Answer } from '../../http.ts';
import { need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { addCostCentre, costCentreRoutes, newId, openProject, type Kind } from '../cost-centres.ts';
import { recordsOf } from '../list.ts';
import { projectRecord } from '../new-project.ts';
import { saveProject } from '../projects.ts';
import { nextId, SCHEDULE, type ServerRecord } from '../records.ts';
import { toSalesProject } from '../sales-project.ts';

export const salesRoutes: Routes = {
  /**
   * A technician's jobs and quotes of a day: those that he is booked for, and those that are assigned to him and due.
   */
  'GET runsheet': call => {
    const { tenant, query, user } = call;
    need(query, 'Date');
    const projects = (kind: Kind, type: number) =>
      recordsOf(call, tenant.state[kind])
        .filter(({ Id, Closed, Technician, DueDate }) => {
          const isBooked = tenant.state.schedules.some(
            ({ ProjectId, ScheduleType, EmployeeID, Date }) =>
              ProjectId === Id && ScheduleType === type && EmployeeID === user['Id'] && Date === query['Date'],
          );
          return !Closed && (isBooked || (Technician === user['Id'] && DueDate === query['Date']));
        })
        .map(project => priced(call, project));
    return ok({ Jobs: projects('jobs', SCHEDULE.job), Quotes: projects('quotes', SCHEDULE.quote) });
  },

  'POST quotes/:id/sections': call => {
    need(call.body, 'SectionName');
    const { SectionName } = call.body;
    const quote = openProject(call, 'quotes');
    const Id = newId(call);
    quote['Sections'][Id] = { SectionName, IsSectionVariational: false, Departments: {} };
    saveProject(call, quote);
    return ok({ Id, SectionName, IsVariation: false, CostCenters: [] });
  },

  /**
   * Turns a quote into a job. The job takes over all cost centres that aren't optional, with their schedules and
   * assets, and all files of the quote.
   */
  'POST quotes/:id/convert': call => {
    const { tenant, body } = call;
    const { attachments, attachmentFolders, customers, departmentAssets, jobs, schedules } = tenant.state;
    const quote = openProject(call, 'quotes');
    const customer = customers.find(({ Id }) => Id === quote['CustomerID']);
    const OrderNo = body['PONumber'] ?? quote['OrderNo'];
    if (customer?.['IsPONumberRequired'] && !OrderNo) throw new Refusal(422, 'The customer requires an order number.');
    const taken: ServerRecord = structuredClone(quote);
    const job = { ...taken, Id: nextId(jobs), IsQuote: false, OrderNo };
    const declined: number[] = [];
    for (const { Departments } of Object.values<ServerRecord>(taken['Sections']))
      for (const [id, { IsOptional }] of Object.entries<ServerRecord>(Departments)) {
        if (!IsOptional) continue;
        declined.push(Number(id));
        delete Departments[id];
      }
    for (const one of [...attachments, ...attachmentFolders])
      if (one['Type'] === 'quotes' && one['ID'] === quote['Id']) Object.assign(one, { Type: 'jobs', ID: job.Id });
    for (const place of departmentAssets)
      if (place['isQuote'] && place['ProjectId'] === quote['Id'] && !declined.includes(place['DepartmentId']))
        tenant.save(departmentAssets, { ...place, isQuote: 0, ProjectId: job.Id });
    const ofQuote = schedules.filter(
      ({ AssociatedId, ProjectId, ScheduleType }) =>
        ProjectId === quote['Id'] && ScheduleType === SCHEDULE.quote && !declined.includes(AssociatedId),
    );
    const Schedule = ofQuote.map(schedule =>
      tenant.save(schedules, { ...schedule, ProjectId: job.Id, ScheduleType: SCHEDULE.job }),
    );
    saveProject(call, { ...quote, Closed: true });
    saveProject(call, job);
    return ok(body['IsServiceModule'] ? { Job: job, Schedule } : priced(call, job));
  },

  'POST quotes/:id/forms/email': call => {
    openProject(call, 'quotes');
    const { To, FormId } = call.body;
    if (!To?.length || !call.tenant.state.quoteForms.some(({ Id }) => Id === FormId))
      return ok({ success: false, message: 'A recipient or the form is missing.' });
    return ok({ success: true, message: '' });
  },

  ...projectRoutes('jobs'),
  ...projectRoutes('quotes'),
};

function projectRoutes(kind: Kind): Routes {
  return {
    [`POST ${kind}`]: call => newProject(call, kind),
    [`GET ${kind}/:id`]: call => ok(priced(call, openProject(call, kind))),
    [`PATCH ${kind}/:id`]: call => {
      const { Description, Notes, ...more } = call.body;
      const project = openProject(call, kind);
      // Service calls the description `Notes`, and the notes `JobNotes`.
      const texts = { Notes: Description ?? project['Notes'], JobNotes: Notes ?? project['JobNotes'] };
      saveProject(call, { ...project, ...more, ...texts });
      return ok({ Id: project['Id'] });
    },
    ...costCentreRoutes(kind),
  };
}

function newProject(call: Call, kind: Kind): Answer {
  const { tenant, company, body } = call;
  need(body, 'CustomerId', 'SiteId', 'MembershipId');
  const { CustomerId, SiteId, Description = '', Notes = '', TechnicianId = 0, Sections = [], ...more } = body;
  const { customers, sites, memberships, employees } = tenant.state;
  const customer = customers.find(({ Id }) => Id === CustomerId);
  const site = sites.find(({ Id }) => Id === SiteId);
  if (!customer) throw new Refusal(422, 'Customer not found.', 51);
  if (!site) throw new Refusal(422, 'Site not found.', 52);
  if (more['MembershipId'] > 0 && !memberships.some(({ Id }) => Id === more['MembershipId']))
    throw new Refusal(422, 'Membership not found.', 53);

  const project = projectRecord(customer, site, {
    ...more,
    Id: nextId(tenant.state[kind]),
    CompanyId: company,
    IsQuote: kind === 'quotes',
    Notes: Description,
    JobNotes: Notes,
    Technician: TechnicianId,
    UserContractID: more['ContractId'] ?? 0,
    SalespersonName: employees.find(({ Id }) => Id === more['SalespersonId'])?.['Name'] ?? '',
  });
  const answer = Sections.map(({ Description, CostCenters }: ServerRecord) => {
    const Id = newId(call);
    const section = { SectionName: Description, IsSectionVariational: false, Departments: {} };
    project['Sections'][Id] = section;
    return {
      Id,
      CostCenters: CostCenters.map((one: ServerRecord) => ({ Id: addCostCentre(call, project, section, one) })),
    };
  });
  saveProject(call, project);
  // Adds the customer to the site, which may have been another customer's so far.
  tenant.save(sites, { ...site, ClientIds: [...new Set([...site['ClientIds'], CustomerId])] });
  tenant.save(customers, { ...customer, IsSitesAvailable: true });
  return ok({ Id: project['Id'], Sections: answer });
}

const priced = ({ tenant, query }: Call, project: ServerRecord): ServerRecord =>
  toSalesProject(tenant.state, project, query['loadAttachments'] === 'true');
