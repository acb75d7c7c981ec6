import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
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
