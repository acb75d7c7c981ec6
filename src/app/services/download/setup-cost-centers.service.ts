import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';

/** A cost centre as the back office sets it up; the cost centres of jobs and quotes refer to it. */
export interface SetupCostCenter {
  id: string;
  name: string;
  tarVEXId: number;
  companyId: number;
  archived: boolean;
  isMembership: boolean;
}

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
    return record as SetupCostCenter;
  }
}
