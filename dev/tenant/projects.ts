import { Refusal, type Call } from './call.ts';
import type { ServerRecord } from './records.ts';
import { listParts } from './service-project.ts';

/** The tenant's jobs or quotes. They are stored in the form in which Service receives them. */
export const projectsOf = ({ tenant }: Call, isQuote: boolean) => (isQuote ? tenant.state.quotes : tenant.state.jobs);

export function findProject(call: Call, id: number, isQuote: boolean): ServerRecord {
  const project = projectsOf(call, isQuote).find(({ Id }) => Id === id);
  if (!project) throw new Refusal(422, 'This job or quote does not exist.', 216);
  return project;
}

export function findCostCentre(project: ServerRecord, id: number): { section: ServerRecord; costCentre: ServerRecord } {
  const sections: ServerRecord[] = Object.values(project['Sections']);
  const section = sections.find(({ Departments }) => Departments[id]);
  if (!section) throw new Refusal(422, 'This cost centre does not exist.', 102);
  return { section, costCentre: section['Departments'][id] };
}

/**
 * Saves a job or quote. This is needed after a change to its files, assets, materials or prices, too, because its
 * record lists them.
 */
export function saveProject(call: Call, project: ServerRecord): void {
  listParts(call.tenant.state, project);
  call.tenant.save(projectsOf(call, project['IsQuote']), project);
}
