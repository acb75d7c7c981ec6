import { ServerRecord } from '../../base/store/server-record';
import { CostCenterOwner, ProjectCostCenter, readCostCenter } from './project-cost-center';

/** A part of a job or quote. A plain record. */
export interface ProjectSection {
  tarVEXId: number;
  name: string;
  isVariation: boolean;
  costCenters: ProjectCostCenter[];
}

/** The membership that a job or quote sells to its customer. */
export interface ProjectMembership {
  tarVEXId: number;
  discount: number;
  name: string;
  invoiced: number;
  total?: number;
  totalInc?: number;
}

/** Reads what the server keeps by section id and, within a section, by cost centre id. */
export function readSections(
  sections: ServerRecord | null,
  project: CostCenterOwner,
): { sections: ProjectSection[]; membership?: ProjectMembership } {
  let membership: ProjectMembership | undefined;
  const read = entriesById(sections).map(([tarVEXId, { SectionName: name, IsSectionVariational, Departments }]) => {
    const costCenters: ProjectCostCenter[] = [];
    for (const [id, department] of entriesById(Departments))
      if (department.IsMembership) membership = readMembership(id, department);
      else costCenters.push(readCostCenter(id, department, { tarVEXId, name }, project));
    return { tarVEXId, name, isVariation: IsSectionVariational, costCenters };
  });
  return { sections: read, membership };
}

/** Ascending, as an object keeps whole numbers. The server sends a list where the ids happen to count from 0. */
const entriesById = (records: ServerRecord | null): [number, ServerRecord][] =>
  Object.entries(records ?? {}).map(([id, record]) => [Number(id), record]);

const readMembership = (
  tarVEXId: number,
  { Totals, DepartmentName, AlreadyInvoiced }: ServerRecord,
): ProjectMembership => ({
  tarVEXId,
  discount: Totals?.totalInc || 0,
  name: DepartmentName,
  invoiced: AlreadyInvoiced,
  total: Totals?.totals,
  totalInc: Totals?.totalInc,
});
