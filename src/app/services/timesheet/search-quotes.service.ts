import { Injectable } from '@angular/core';
import { Quote } from '../projects/quote';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';

@Injectable({ providedIn: 'root' })
export class SearchQuotesService extends TableService<Quote> {
  readonly DB_KEY = 'SearchQuotes-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Quote {
    return new Quote(record);
  }
}
