/*
 * Describes the table of units and builds a Uom from a record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { Uom } from './uom';

@Injectable({ providedIn: 'root' })
export class UomsService extends TableService<Uom> {
  readonly DB_KEY = 'Uoms';
  /**
   * There is no column for an archived state, so rows can be narrowed by `tarVEXId` or
   * `companyId`, not by state.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Uom {
    return new Uom(record);
  }
}
