import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { AuditQuestionOption } from './audit-question-option';

@Injectable({ providedIn: 'root' })
export class AuditQuestionOptionService extends TableService<AuditQuestionOption> {
  readonly DB_KEY = 'Audits-Question-Option';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AuditQuestionOption {
    return new AuditQuestionOption(record);
  }
}
