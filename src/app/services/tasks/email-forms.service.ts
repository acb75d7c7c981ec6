import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { EmailForm } from './email-form';

@Injectable({ providedIn: 'root' })
export class EmailFormsService extends TableService<EmailForm> {
  readonly DB_KEY = 'EmailForms';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: true },
    { colName: 'show', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): EmailForm {
    return new EmailForm(record);
  }
}
