/*
 * Describes the table of prebuild items and builds a PrebuildItem from a record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { PrebuildItem } from './prebuild-item';

@Injectable({ providedIn: 'root' })
export class PrebuildItemService extends TableService<PrebuildItem> {
  readonly DB_KEY = 'PrebuildItems';
  /**
   * Id, service fee, archived state and parent group are indexed; a search by `partName` or
   * `companyId` has no index declared for it. `isServiceFee` is a text column, while `archived` is
   * an int.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'partName', type: 'text', isIndex: false },
    { colName: 'isServiceFee', type: 'text', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: true },
    { colName: 'parentGroupTarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): PrebuildItem {
    return new PrebuildItem(record);
  }
}
