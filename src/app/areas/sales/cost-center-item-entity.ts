import { EntityType } from '../../base/basics/entity-type';
import { entityOf } from '../../base/queue/message-entity';
import { ModelClass } from '../../base/store/table-types';
import { CostCenter } from './cost-center';
import { CostCenterItem } from './cost-center-item';
import type { LineList } from './known-sale';
import { SalesProject } from './sales-project';

/**
 * Makes the message entity for one kind of line. `list` is the name of its list in a cost centre, and also in the
 * server's address.
 */
export function itemEntityOf<T extends CostCenterItem>(type: EntityType, itemClass: ModelClass<T>, list: LineList) {
  return class extends entityOf(type, itemClass) {
    /**
     * The line's address on the server. Empty if the project lacks the cost centre, or the cost centre lacks the line.
     * Only labour and new lines may be missing from the cost centre.
     */
    override getURL(withId: boolean): string {
      const { projectObj: project, costCenterObj } = this;
      if (!(project instanceof SalesProject && costCenterObj instanceof CostCenter)) return '';
      const isOwn = ({ id }: CostCenter) => id === costCenterObj.id;
      const section = project.sections.find(({ costCenters }) => costCenters.some(isOwn));
      const costCenter = section?.costCenters.find(isOwn);
      if (!section || !costCenter) return '';
      if (withId && list !== 'labors' && !costCenter[list].some(({ id }) => id === this.id)) return '';
      const kind = project.isQuote ? 'quotes' : 'jobs';
      const [projectId, sectionId, costCenterId] = [project, section, costCenter].map(({ tarVEXId }) => tarVEXId || '');
      const path = `/${kind}/${projectId}/sections/${sectionId}/costCenters/${costCenterId}/${list}`;
      return `${path}/${withId ? this.tarVEXId : ''}?module=${this.entityObj['moduleName']}`;
    }
  };
}
