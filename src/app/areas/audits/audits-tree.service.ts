/*
 * Keeps the nodes of the audit trees in one table, from which `AuditsService` rebuilds the tree of
 * a company.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { AuditTreeNode } from './audit-tree-node';

@Injectable({ providedIn: 'root' })
export class AuditsTreeService extends TableService<AuditTreeNode> {
  readonly DB_KEY = 'Audits-Tree';
  /**
   * Both the reading of a project's audits and the replacing of a company's stored nodes select by
   * `companyId`, so that column must stay.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'parent', type: 'int', isIndex: false },
    { colName: 'level', type: 'int', isIndex: false },
    { colName: 'type', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AuditTreeNode {
    return new AuditTreeNode(record);
  }
}
