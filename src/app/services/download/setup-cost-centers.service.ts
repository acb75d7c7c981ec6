import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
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
}
