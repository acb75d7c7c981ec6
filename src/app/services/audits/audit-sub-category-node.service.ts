import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { AuditSubCategoryNode } from './audit-sub-category-node';

@Injectable({ providedIn: 'root' })
export class AuditSubCategoryNodeService extends TableService<AuditSubCategoryNode> {
  readonly DB_KEY = 'Audit-SubCategory-Nodes';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'mandatory', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AuditSubCategoryNode {
    return new AuditSubCategoryNode(record);
  }
}
