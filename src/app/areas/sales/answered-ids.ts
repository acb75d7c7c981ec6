import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { newCostCenter } from './cost-center-message';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { sentCostCenters } from './project-message';
import { SalesProject } from './sales-project';

/**
 * The server answers in the order of what it was sent. A cost centre that was changed since is made anew and the old one
 * deleted: gives these changes.
 */
export function takeIds(
  project: SalesProject,
  sent: ServerRecord,
  { Id, Sections = [] }: ServerRecord,
): MessageConfiguration[] {
  const changes: MessageConfiguration[] = [];
  project.tarVEXId = Id;
  for (const [at, section] of project.sections.entries()) {
    const { Id: sectionID = section.tarVEXId, CostCenters = [] }: ServerRecord = Sections[at] ?? {};
    section.tarVEXId = sectionID;
    const made: { body: string; tarVEXId: number }[] = (sent['Sections']?.[at]?.CostCenters ?? []).map(
      (body: object, place: number) => ({ body: JSON.stringify(body), tarVEXId: CostCenters[place]?.Id ?? 0 }),
    );
    for (const costCenter of sentCostCenters(project, section)) {
      const body = JSON.stringify(newCostCenter(costCenter, project));
      const same = made.findIndex(one => one.body === body);
      if (same < 0) changes.push({ entityObj: costCenter, projectObj: project });
      else Object.assign(costCenter, { sectionID, tarVEXId: made.splice(same, 1)[0].tarVEXId });
    }
    for (const { tarVEXId } of made) {
      const entityObj = Object.assign(new CostCenter(), { sectionID, tarVEXId });
      changes.push({ entityObj, projectObj: project, isDeleteMsg: true });
    }
  }
  return changes;
}

/**
 * No answer names the lines of what is new: they take their ids from the project as the server has it by now. Without them
 * a changed line would be charged twice.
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

/** The office may have changed a price since the phone downloaded it, and sells for its own. */
export function takePrices(project: SalesProject, known: SalesProject): void {
  const knownLines = known.getProjectCostCenters().flatMap(linesOf);
  for (const line of project.getProjectCostCenters().flatMap(linesOf)) {
    const same = knownLines.find(
      other => !!line.tarVEXId && other.tarVEXId === line.tarVEXId && contentOf(other) === contentOf(line),
    );
    if (!same) continue;
    line.setSellPrice(same.sellPrice);
    line.setSellPriceInc(same.sellPriceInc);
  }
}

/** Those that are written one by one. */
export const linesOf = ({ catalogs, prebuilds, oneOffs, labors }: CostCenter): CostCenterItem[] => [
  ...catalogs,
  ...prebuilds,
  ...oneOffs,
  ...labors,
];

/** What a line is made of. */
function contentOf(line: CostCenterItem): string {
  if (line instanceof CostCenterCatalogItem) return `catalogue ${line.stockItem.tarVEXId}`;
  if (line instanceof CostCenterPrebuildItem) return `pre-build ${line.prebuildItem.tarVEXId}`;
  if (line instanceof CostCenterLabourItem) return `labour ${line.laborTypeId}`;
  return line instanceof CostCenterOneOffItem ? line.description : '';
}
