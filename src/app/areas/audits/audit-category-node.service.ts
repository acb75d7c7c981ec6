import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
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

  /** The audits before the work, or those after it. None if they can't be read. */
  async getPrePostAudits(isBefore: boolean): Promise<AuditCategoryNode[]> {
    try {
      return await this.get({ filters: isBefore ? { before: 1 } : { after: 1 } });
    } catch (error) {
      this.logService.err('getPrePostAudits() super.get() in audit-category-nodes service ', error);
      return [];
    }
  }
}
