import { Refusal, type Call } from './call.ts';
import type { ServerRecord } from './records.ts';
import { listParts } from './service-project.ts';

/** The state holds each job and quote once, as Service asks for it. */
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

/** Also after a change to its files, assets, materials or prices: its own record lists them, too. */
export function saveProject(call: Call, project: ServerRecord): void {
  listParts(call.tenant.state, project);
  call.tenant.save(projectsOf(call, project['IsQuote']), project);
}
