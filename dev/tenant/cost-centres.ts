import { done, ok, Refusal, type Call, type Routes } from './call.ts';
import { costCentreRecord } from './new-project.ts';
import { saveProject } from './projects.ts';
import type { ServerRecord } from './records.ts';
import { toLine } from './sales-project.ts';

export type Kind = 'jobs' | 'quotes';

/**
 * For each list of priced lines: the field that names a line's item, the error code if there is no such item, and the
 * error code if a job has no such line.
 */
const LISTS = {
  catalogs: { item: 'StockItem', itemCode: 156, lineCode: 201 },
  oneOffs: { item: 'Description', itemCode: 158, lineCode: 202 },
  prebuilds: { item: 'PrebuildItem', itemCode: 154, lineCode: 203 },
  labors: { item: 'LaborType', itemCode: 152, lineCode: 204 },
};
type List = keyof typeof LISTS;

/** The routes for the cost centres of jobs or quotes, and for the priced lines on them. */
export function costCentreRoutes(kind: Kind): Routes {
  const costCentres = `${kind}/:id/sections/:section/costCenters`;
  const lines = (Object.keys(LISTS) as List[]).map(list =>
    lineRoutes(kind, `${costCentres}/:costCentre/${list}`, list),
  );
  return {
    [`POST ${costCentres}`]: call => {
      const project = openProject(call, kind);
      const Id = addCostCentre(call, project, openSection(call, project), call.body);
      saveProject(call, project);
      return ok({ Id });
    },
    [`PATCH ${costCentres}/:costCentre`]: call => {
      const { Name, Description, Type, CostCenter, ItemTaxCodeId, LabourTaxCodeId, IsResolve, ...more } = call.body;
      const project = openProject(call, kind);
      const costCentre = openCostCentre(call, project);
      const changes = {
        DepartmentID: CostCenter,
        DepartmentName: Name,
        DepartmentNotes: Description,
        IsOptional: Type && Type === 'Optional',
        ItemTaxRateID: ItemTaxCodeId,
        LabourTaxRateID: LabourTaxCodeId,
        IsLabourTimeMatched: IsResolve && true,
        // A cost centre has a fixed subtotal or a fixed total. Setting one clears the other.
        ...(more.SubTotal !== undefined && { TotalsInc: null }),
        ...(more.TotalsInc !== undefined && { SubTotal: null }),
      };
      const sent = Object.entries(changes).filter(([, value]) => value !== undefined);
      Object.assign(costCentre, more, Object.fromEntries(sent));
      if (IsResolve) billHoursWorked(call);
      saveProject(call, project);
      return IsResolve ? done : ok({ Id: Number(call.params['costCentre']) });
    },
    [`DELETE ${costCentres}/:costCentre`]: call => {
      const project = openProject(call, kind);
      openCostCentre(call, project);
      const { tenant, params } = call;
      delete openSection(call, project)['Departments'][params['costCentre']];
      tenant.state.salesLines = tenant.state.salesLines.filter(
        line => line.CostCentre !== Number(params['costCentre']),
      );
      saveProject(call, project);
      return done;
    },
    ...Object.assign({}, ...lines),
  };
}

function lineRoutes(kind: Kind, path: string, list: List): Routes {
  const change = (call: Call, id: number, body: ServerRecord) => {
    const line = openLine(call, kind, list, id);
    const project = openProject(call, kind);
    Object.assign(line, body);
    saveProject(call, project);
    return id;
  };
  const add = (call: Call, body: ServerRecord) => {
    const project = openProject(call, kind);
    openCostCentre(call, project);
    const line = newLine(call, Number(call.params['costCentre']), list, body);
    call.tenant.state.salesLines.push(line);
    saveProject(call, project);
    return line['Id'];
  };
  const all = (call: Call, work: (line: ServerRecord) => number) =>
    ok((call.body as ServerRecord[]).map(line => ({ Id: work(line) })));
  return {
    [`POST ${path}`]: call => ok({ Id: add(call, call.body) }),
    [`POST ${path}/multiple`]: call => all(call, line => add(call, line)),
    [`PATCH ${path}/multiple`]: call => all(call, ({ Id, ...line }) => change(call, Id, line)),
    [`PATCH ${path}/:line`]: call => ok({ Id: change(call, Number(call.params['line']), call.body) }),
    [`GET ${path}/:line`]: call =>
      ok(toLine(call.tenant.state, openLine(call, kind, list, Number(call.params['line'])))),
    [`DELETE ${path}/:line`]: call => {
      const line = openLine(call, kind, list, Number(call.params['line']));
      call.tenant.state.salesLines = call.tenant.state.salesLines.filter(other => other !== line);
      saveProject(call, openProject(call, kind));
      return ok({ message: 'Deleted' });
    },
  };
}

export function addCostCentre(call: Call, project: ServerRecord, section: ServerRecord, body: ServerRecord): number {
  const { costCentres, sites, salesLines } = call.tenant.state;
  const { CostCenter, Name, Description = '', Type, ItemTaxCodeId = 1, LabourTaxCodeId = 1, Memberships } = body;
  const setup = costCentres.find(({ Id }) => Id === CostCenter);
  if (!setup) throw new Refusal(422, 'Cost centre not found.', 102);
  const Id = newId(call);
  const { Catalogs = [], Prebuilds = [], OneOffs = [], Labors = [] } = body;
  const lists = { catalogs: Catalogs, prebuilds: Prebuilds, oneOffs: OneOffs, labors: Labors };
  const lines = Object.entries(lists).flatMap(([list, lines]) =>
    lines.map((line: ServerRecord) => newLine(call, Id, list as List, line)),
  );
  if (Memberships) lines.push({ Id: newId(call), CostCentre: Id, List: 'memberships', ...Memberships });
  salesLines.push(...lines);
  const site = sites.find(({ Id }) => Id === project['SiteID'])!;
  section['Departments'][Id] = costCentreRecord(site, {
    DepartmentID: CostCenter,
    DepartmentName: Name ?? setup['Name'],
    DepartmentNotes: Description,
    IsOptional: Type === 'Optional',
    IsMembership: !!Memberships,
    ItemTaxRateID: ItemTaxCodeId,
    LabourTaxRateID: LabourTaxCodeId,
  });
  return Id;
}

/** Bills the recorded hours of a cost centre instead of the labour that was billed so far. */
function billHoursWorked(call: Call): void {
  const { state } = call.tenant;
  const costCentre = Number(call.params['costCentre']);
  const days = state.schedules.filter(({ AssociatedId }) => AssociatedId === costCentre);
  const worked: ServerRecord[] = days.flatMap(({ Blocks }) => Blocks).filter(({ IsJobCard }) => IsJobCard);
  if (!worked.length) return;
  state.salesLines = state.salesLines.filter(({ CostCentre, List }) => CostCentre !== costCentre || List !== 'labors');
  const Qty = worked.reduce((sum, { Hours }) => sum + Hours, 0);
  state.salesLines.push(newLine(call, costCentre, 'labors', { LaborType: state.labourRates[0]['Id'], Total: { Qty } }));
}

function newLine(call: Call, CostCentre: number, List: List, body: ServerRecord): ServerRecord {
  const { catalogue, prebuilds, serviceFees, labourRates } = call.tenant.state;
  const { item, itemCode } = LISTS[List];
  const known = { catalogs: catalogue, prebuilds: [...prebuilds, ...serviceFees], labors: labourRates, oneOffs: null };
  const isKnown = known[List]?.some(({ Id }) => Id === body[item]) ?? !!body[item];
  if (!isKnown) throw new Refusal(422, `This ${item} does not exist.`, itemCode);
  return { Id: newId(call), CostCentre, List, ...body };
}

/** Finds the job or quote that an address of Sales names, or refuses with the error codes that only Sales has. */
export function openProject({ tenant, params }: Call, kind: Kind): ServerRecord {
  const project = tenant.state[kind].find(({ Id }) => Id === Number(params['id']));
  if (project) return project;
  throw kind === 'jobs' ? new Refusal(404, 'Job not found.', 211) : new Refusal(404, 'Quote not found.', 212);
}

function openSection({ params }: Call, project: ServerRecord): ServerRecord {
  const section = project['Sections'][params['section']];
  if (!section) throw new Refusal(422, 'Section not found.');
  return section;
}

function openCostCentre(call: Call, project: ServerRecord): ServerRecord {
  const costCentre = openSection(call, project)['Departments'][call.params['costCentre']];
  if (!costCentre) throw new Refusal(422, 'Cost centre not found.', project['IsQuote'] ? 210 : 209);
  return costCentre;
}

function openLine({ tenant, params }: Call, kind: Kind, list: List, id: number): ServerRecord {
  const line = tenant.state.salesLines.find(
    ({ Id, List, CostCentre }) => Id === id && List === list && CostCentre === Number(params['costCentre']),
  );
  // The four error codes for lines of quotes follow the four for lines of jobs.
  if (!line) throw new Refusal(422, 'Line not found.', LISTS[list].lineCode + (kind === 'quotes' ? 4 : 0));
  return line;
}

/** An id for a new section, cost centre or line of a job or quote. All of them share one sequence. */
export const newId = ({ tenant }: Call): number => ++tenant.state.lastId;
