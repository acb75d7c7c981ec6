import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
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
