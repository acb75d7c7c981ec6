import type { Answer } from '../../http.ts';
import { need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { recordsOf } from '../list.ts';
import { projectRecord } from '../sample/jobs.ts';
import type { ServerRecord } from '../sample/sample.ts';
import { toSalesProject } from '../sales-project.ts';
import { addCostCentre, costCentreRoutes, findProject, newId, saveProject, type Kind } from './cost-centres.ts';

export const salesRoutes: Routes = {
  'POST customers/companies': call => newCustomer(call, true),
  'POST customers/individuals': call => newCustomer(call, false),

  'POST sites': ({ tenant, company, body }) => {
    need(body, 'Name', 'Address');
    const { Name, Zone = 0, Address } = body;
    const site = tenant.save(tenant.state.sites, {
      Id: nextId(tenant.state.sites),
      CompanyId: company,
      Name,
      ClientIds: [],
      ZoneId: Zone,
      WorkPhone: '',
      MobilePhone: '',
      PrimaryContact: '',
      Email: '',
      SiteContracts: [],
      SiteNotes: '',
      Address,
      BillingAddress: Address,
      PartTaxCodeId: 1,
      LabourTaxCodeId: 1,
    });
    return ok({ Id: site['Id'] });
  },

  /** The day's work of a technician: what is booked, and what is due and his. */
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
        .map(project => toSalesProject(call, project));
    return ok({ Jobs: projects('jobs', 3), Quotes: projects('quotes', 2) });
  },

  'POST quotes/:id/sections': call => {
    need(call.body, 'SectionName');
    const { SectionName } = call.body;
    const quote = findProject(call, 'quotes');
    const Id = newId(call);
    quote['Sections'][Id] = { SectionName, IsSectionVariational: false, Departments: {} };
    saveProject(call, quote);
    return ok({ Id, SectionName, IsVariation: false, CostCenters: [] });
  },

  /** The job takes over the cost centres of the quote. */
  'POST quotes/:id/convert': call => {
    const { tenant, body } = call;
    const { customers, jobs, schedules } = tenant.state;
    const quote = findProject(call, 'quotes');
    const customer = customers.find(({ Id }) => Id === quote['CustomerID']);
    const OrderNo = body['PONumber'] ?? quote['OrderNo'];
    if (customer?.['IsPONumberRequired'] && !OrderNo) throw new Refusal(422, 'The customer requires an order number.');
    const job = { ...structuredClone(quote), Id: nextId(jobs), IsQuote: false, OrderNo };
    saveProject(call, job);
    saveProject(call, { ...quote, Closed: true });
    const ofQuote = schedules.filter(({ ProjectId, ScheduleType }) => ProjectId === quote['Id'] && ScheduleType === 2);
    const Schedule = ofQuote.map(schedule =>
      tenant.save(schedules, { ...schedule, ProjectId: job.Id, ScheduleType: 3 }),
    );
    return ok(body['IsServiceModule'] ? { Job: job, Schedule } : toSalesProject(call, job));
  },

  ...projectRoutes('jobs'),
  ...projectRoutes('quotes'),
};

function projectRoutes(kind: Kind): Routes {
  return {
    [`POST ${kind}`]: call => newProject(call, kind),
    [`GET ${kind}/:id`]: call => ok(toSalesProject(call, findProject(call, kind))),
    [`PATCH ${kind}/:id`]: call => {
      const { Description, Notes, ...more } = call.body;
      const project = findProject(call, kind);
      // Service calls the description notes, and the notes those of the job.
      const texts = { Notes: Description ?? project['Notes'], JobNotes: Notes ?? project['JobNotes'] };
      saveProject(call, { ...project, ...more, ...texts });
      return ok({ Id: project['Id'] });
    },
    ...costCentreRoutes(kind),
  };
}

function newCustomer({ tenant, company, body }: Call, IsCompany: boolean): Answer {
  need(body, ...(IsCompany ? ['CompanyName'] : ['GivenName', 'FamilyName']), 'Address');
  const customer = tenant.save(tenant.state.customers, {
    Id: nextId(tenant.state.customers),
    CompanyId: company,
    IsCompany,
    IsSitesAvailable: false,
    Email: '',
    Phone: '',
    AltPhone: '',
    Mobile: '',
    Archived: false,
    PartTaxCodeId: 1,
    LabourTaxCodeId: 1,
    Contracts: [],
    ActiveMembership: null,
    LabourRates: [],
    PricingTiers: [],
    Contacts: [],
    ...body,
  });
  return ok({ Id: customer['Id'] });
}

function newProject(call: Call, kind: Kind): Answer {
  const { tenant, company, body } = call;
  need(body, 'CustomerId', 'SiteId', 'MembershipId');
  const { CustomerId, SiteId, Description = '', Notes = '', TechnicianId = 0, Sections = [], ...more } = body;
  const { customers, sites, memberships } = tenant.state;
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
  // From now on the site is one of the customer's.
  tenant.save(sites, { ...site, ClientIds: [...new Set([...site['ClientIds'], CustomerId])] });
  tenant.save(customers, { ...customer, IsSitesAvailable: true });
  return ok({ Id: project['Id'], Sections: answer });
}

const nextId = (records: ServerRecord[]): number => Math.max(...records.map(({ Id }) => Id)) + 1;
