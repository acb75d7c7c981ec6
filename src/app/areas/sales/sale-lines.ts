import { CostCenter } from './cost-center';
import { CostCenterCatalogItem } from './cost-center-catalog-item';
import { CostCenterItem } from './cost-center-item';
import { CostCenterLabourItem } from './cost-center-labour-item';
import { CostCenterOneOffItem } from './cost-center-one-off-item';
import { CostCenterPrebuildItem } from './cost-center-prebuild-item';
import { LINE_LISTS } from './known-sale';

/** The lines of an option that are written one by one: all but memberships. */
export const linesOf = (option: CostCenter): CostCenterItem[] =>
  LINE_LISTS.flatMap((list): CostCenterItem[] => option[list]);

/**
 * The item, labour rate or text that a line is for, to compare it with other lines. Its quantity and price don't count.
 */
export function contentOf(line: CostCenterItem): string {
  if (line instanceof CostCenterCatalogItem) return `catalogue ${line.stockItem.tarVEXId}`;
  if (line instanceof CostCenterPrebuildItem) return `pre-build ${line.prebuildItem.tarVEXId}`;
  if (line instanceof CostCenterLabourItem) return `labour ${line.laborTypeId}`;
  return line instanceof CostCenterOneOffItem ? line.description : '';
}
