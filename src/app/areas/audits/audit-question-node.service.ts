import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { AuditQuestionNode } from './audit-question-node';

@Injectable({ providedIn: 'root' })
export class AuditQuestionNodeService extends TableService<AuditQuestionNode> {
  readonly DB_KEY = 'Audit-Question-Nodes';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AuditQuestionNode {
    return new AuditQuestionNode(record);
  }
}
