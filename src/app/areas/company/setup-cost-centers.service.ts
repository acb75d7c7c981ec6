import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { SetupCostCenter } from './setup-cost-center';

@Injectable({ providedIn: 'root' })
export class SetupCostCentersService extends TableService<SetupCostCenter> {
  readonly DB_KEY = 'SetupCostCenters';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): SetupCostCenter {
    return new SetupCostCenter(record);
  }

  /**
   * The cost centres that new work of a company may use. `companyId` is what `SetupService.getSelectedCompanyId` gives,
   * because companies may share their setup.
   */
  async getSetupCostCenters(companyId: number, costCenters?: SetupCostCenter[]): Promise<SetupCostCenter[]> {
    return (costCenters ?? (await this.getIfReadable())).filter(
      costCenter => costCenter.companyId === companyId && !costCenter.archived && !costCenter.isMembership,
    );
  }

  getCostCenterTitle(costCenters: SetupCostCenter[], tarVEXId: number): string {
    return this.getCostCentreData(costCenters, tarVEXId)?.name ?? '';
  }

  getCostCentreData(costCenters: SetupCostCenter[], tarVEXId: number): SetupCostCenter | null {
    return costCenters.find(costCenter => costCenter.tarVEXId === tarVEXId) ?? null;
  }

  getIfReadable(): Promise<SetupCostCenter[]> {
    return this.get().catch(error => {
      this.logService.err("The company's cost centres can't be read", error);
      return [];
    });
  }
}
