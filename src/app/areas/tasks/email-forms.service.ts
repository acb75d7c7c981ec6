/*
 * Tells `TableService` how email forms are stored: the key of their table, its columns, and how a
 * record becomes an `EmailForm`. Three of the columns are indexed, and `record` is a text column
 * without an index.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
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
