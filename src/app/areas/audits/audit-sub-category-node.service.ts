/*
 * Keeps the folders of audit questions in a table of their own, where `createObject` turns a
 * server record into the model that readers get.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { AuditSubCategoryNode } from './audit-sub-category-node';

@Injectable({ providedIn: 'root' })
export class AuditSubCategoryNodeService extends TableService<AuditSubCategoryNode> {
  readonly DB_KEY = 'Audit-SubCategory-Nodes';
  /**
   * `AuditsService` looks the folders up by `tarVEXId`, so that column must stay.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'mandatory', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AuditSubCategoryNode {
    return new AuditSubCategoryNode(record);
  }
}
