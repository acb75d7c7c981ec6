import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Uom } from './uom';

@Injectable({ providedIn: 'root' })
export class UomsService extends TableService<Uom> {
  readonly DB_KEY = 'Uoms';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Uom {
    return new Uom(record);
  }
}
