import type { Answer } from '../../http.ts';
import { done, need, ok, Refusal, type Call, type Routes } from '../call.ts';
import { foundPage, list, recordsOf } from '../list.ts';
import { nameOf, nextId, type ServerRecord } from '../records.ts';

export const customerRoutes: Routes = {
  'GET customers': call => list(call, call.tenant.state.customers, 'SharedCustomers'),
  'GET customers/companies/:id': call => customer(call, true),
  'GET customers/individuals/:id': call => customer(call, false),

  'POST customers/companies': call => newCustomer(call, true),
  'POST customers/individuals': call => newCustomer(call, false),

  'GET searchCustomers': call => {
    const { customers, settings } = call.tenant.state;
    const found = recordsOf(call, customers, 'SharedCustomers')
      .filter(({ Archived }) => !Archived)
      .flatMap(customer => {
        const { Id, IsCompany, Contracts = [] } = customer;
        const name = nameOf(customer);
        const person = { id: Id, customerID: Id, customerFullName: name, isCompany: IsCompany, isCustomer: true };
        const contracts = Contracts.map((contract: ServerRecord) => ({
          ...person,
          id: contract['id'],
          customerFullName: `${name} - ${contract['name']}`,
          isCustomer: false,
        }));
        return [person, ...(parseFloat(settings.mobileAPIVersion) >= 12 ? contracts : [])];
      });
    return search(call, found, 'customerFullName');
  },

  'GET sites': call => list(call, call.tenant.state.sites, 'SharedCustomers'),
  'GET sites/:id': call => one(call, call.tenant.state.sites, 2),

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

  'PATCH sites/:id': ({ tenant, params, body }) => {
    need(body, 'SiteNotes');
    const { sites, jobs, quotes } = tenant.state;
    const id = Number(params['id']);
    const site = sites.find(({ Id }) => Id === id);
    if (!site) throw new Refusal(422, 'Site not found.', 2);
    const { SiteNotes } = body;
    tenant.save(sites, { ...site, SiteNotes });
    for (const projects of [jobs, quotes])
      for (const project of projects) if (project['SiteID'] === id) tenant.save(projects, { ...project, SiteNotes });
    return done;
  },

  'GET searchSites': call => {
    need(call.query, 'clientID');
    const found = recordsOf(call, call.tenant.state.sites, 'SharedCustomers')
      .filter(({ ClientIds }) => ClientIds.includes(Number(call.query['clientID'])))
      .map(({ Id, Name }) => ({ id: Id, name: Name }));
    return search(call, found, 'name');
  },

  'GET projectContacts': ({ tenant, query }) => {
    need(query, 'projectID', 'isQuote', 'isAllContacts');
    const { jobs, quotes, customers, sites } = tenant.state;
    const project = byId(query['isQuote'] === 'true' ? quotes : jobs, query['projectID']);
    if (!project) throw new Refusal(404, 'There is no such job or quote.', 216);
    const contacts: ServerRecord[] = byId(customers, project['CustomerID'])?.['Contacts'] ?? [];
    const ofCustomer = contacts.flatMap(({ QuoteContacts }) => QuoteContacts).map(contact);
    if (query['isAllContacts'] !== 'true') return ok({ Contacts: ofCustomer });
    const { PrimaryContact: Name, WorkPhone: Phone, MobilePhone: Mobile, Email } = byId(sites, project['SiteID']) ?? {};
    return ok({
      Contacts: { CustomerContacts: ofCustomer, SiteContacts: Name ? [contact({ Name, Phone, Mobile, Email })] : [] },
    });
  },

  'GET siteWorkNotesHistory': ({ tenant, query }) => {
    need(query, 'siteId', 'loadPage');
    const visits = tenant.state.siteHistory.filter(({ SiteID }) => SiteID === Number(query['siteId']));
    return foundPage(visits, query['loadPage']);
  },

  'GET setup/memberships': call => list(call, call.tenant.state.memberships, 'SharedSetup'),
  'GET setup/scripts': call => list(call, call.tenant.state.scripts, 'SharedDefaults'),
  'GET setup/scriptsFields': call => list(call, call.tenant.state.scriptsFields, 'always'),
  'GET setup/quoteForms': call => list(call, call.tenant.state.quoteForms, 'SharedDefaults'),
};

const byId = (records: ServerRecord[], id: unknown) => records.find(({ Id }) => Id === Number(id));

const contact = ({ Name, Position = '', Phone, Mobile, Email }: ServerRecord) => ({
  Name,
  Position,
  Phone,
  Mobile,
  Email,
});

function customer(call: Call, isCompany: boolean): Answer {
  const customers = call.tenant.state.customers.filter(({ IsCompany }) => IsCompany === isCompany);
  return one(call, customers, 1);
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

function one(call: Call, records: ServerRecord[], code: number): Answer {
  const found = byId(recordsOf(call, records, 'SharedCustomers'), call.params['id']);
  if (!found) throw new Refusal(404, 'There is no such record.', code);
  return ok(found);
}

function search({ query }: Call, records: ServerRecord[], name: string): Answer {
  need(query, 'loadPage');
  const text = (query['search'] ?? '').toLowerCase();
  const found = records.filter(record => record[name].toLowerCase().includes(text));
  return foundPage(
    found.toSorted((a, b) => a[name].localeCompare(b[name])),
    query['loadPage'],
  );
}
