import { ServerRecord } from '../../base/store/server-record';
import { newCostCenter } from './cost-center-message';
import { PROJECT, fieldsWithoutPictures, recordsOf } from './known-sale';
import { sentCostCenters } from './project-message';
import { contentOf, linesOf } from './sale-lines';
import { SalesProject } from './sales-project';

/**
 * Takes over the server ids of a new project. The answer lists cost centres in the order in which they were sent. One
 * that was changed meanwhile gets no id: it is created again, and the first one deleted. Returns the local ids of the
 * others.
 */
export function takeIds(project: SalesProject, sent: ServerRecord, { Id, Sections = [] }: ServerRecord): string[] {
  const taken: string[] = [];
  const [{ fields }] = recordsOf(project);
  const sentFields = Object.fromEntries(Object.keys(fields).map(name => [name, sent[name] ?? '']));
  project.tarVEXId = Id;
  project.known = { [PROJECT]: { kind: 'project', tarVEXId: Id, fields: fieldsWithoutPictures(sentFields) } };
  for (const [at, section] of project.sections.entries()) {
    const { Id: sectionID = section.tarVEXId, CostCenters = [] }: ServerRecord = Sections[at] ?? {};
    section.tarVEXId = sectionID;
    const made: { body: string; tarVEXId: number }[] = (sent['Sections']?.[at]?.CostCenters ?? []).map(
      (body: object, place: number) => ({ body: JSON.stringify(body), tarVEXId: CostCenters[place]?.Id ?? 0 }),
    );
    for (const costCenter of sentCostCenters(project, section)) {
      const body = JSON.stringify(newCostCenter(costCenter, project));
      const same = made.findIndex(one => one.body === body);
      if (same < 0) continue;
      Object.assign(costCenter, { sectionID, tarVEXId: made.splice(same, 1)[0].tarVEXId });
      taken.push(costCenter.id);
    }
    for (const { tarVEXId } of made)
      project.known[crypto.randomUUID()] = { kind: 'cost-center', tarVEXId, section: sectionID, fields: {} };
  }
  return taken;
}

/**
 * Takes the server ids of new lines from `known`, the server's copy, because the answer to a creation doesn't name
 * lines. Without its id, a changed line would be created again and charged twice.
 */
export function takeLineIds(project: SalesProject, known: SalesProject): void {
  const knownCostCenters = known.getProjectCostCenters();
  for (const costCenter of project.getProjectCostCenters()) {
    const same = costCenter.tarVEXId && knownCostCenters.find(({ tarVEXId }) => tarVEXId === costCenter.tarVEXId);
    if (!same) continue;
    const lines = linesOf(costCenter);
    const free = linesOf(same).filter(({ tarVEXId }) => !lines.some(line => line.tarVEXId === tarVEXId));
    for (const line of lines.filter(({ tarVEXId }) => !tarVEXId)) {
      const at = free.findIndex(other => contentOf(other) === contentOf(line));
      if (at >= 0) line.tarVEXId = free.splice(at, 1)[0].tarVEXId;
    }
  }
}
