import { flag, listOf, model, number, text, uuid } from '../../base/store/model';
import { ServerRecord } from '../../base/store/server-record';
import { CostCenter } from './cost-center';

export class ProjectSection extends model({
  id: uuid(),
  tarVEXId: number('Id'),
  name: text('SectionName'),
  displayOrder: number('DisplayOrder'),
  isVariation: flag('IsVariation'),
  costCenters: listOf('CostCenters', CostCenter),
}) {
  override mapAPIData(record?: ServerRecord): void {
    super.mapAPIData(record);
    for (const costCenter of this.costCenters) {
      costCenter.sectionName = this.name;
      costCenter.sectionID = this.tarVEXId;
    }
  }

  addCostCenter(costCenter: CostCenter): void {
    this.costCenters.push(costCenter);
  }
}
