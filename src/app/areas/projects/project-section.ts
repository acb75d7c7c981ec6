import { ServerRecord } from '../../base/store/server-record';
import { CostCenterOwner, ProjectCostCenter, readCostCenter } from './project-cost-center';

/** A part of a job or quote that holds cost centres. This is a plain record, not a model. */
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

/**
 * Reads the sections of a project and their cost centres, which the server sends by their ids. A membership among the
 * cost centres is given separately.
 */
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

/**
 * The records with their ids in ascending order, because an object lists whole-number keys that way. If the ids happen
 * to count from 0, the server sends a list instead.
 */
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
