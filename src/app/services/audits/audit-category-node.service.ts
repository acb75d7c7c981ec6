import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { AuditCategoryNode } from './audit-category-node';

@Injectable({ providedIn: 'root' })
export class AuditCategoryNodeService extends TableService<AuditCategoryNode> {
  readonly DB_KEY = 'Audits-Category-Nodes';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'after', type: 'int', isIndex: false },
    { colName: 'before', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AuditCategoryNode {
    return new AuditCategoryNode(record);
  }
}
