import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { ScriptField } from './script-field';

@Injectable({ providedIn: 'root' })
export class ScriptsFieldsService extends TableService<ScriptField> {
  readonly DB_KEY = 'ScriptsFields';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ScriptField {
    return new ScriptField(record);
  }
}
