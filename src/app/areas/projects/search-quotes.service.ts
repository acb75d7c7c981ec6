import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Quote } from './quote';

/**
 * The quotes that a search finds on this device: in Timesheet always, in Service without a signal. Those that the
 * technician works on are in `QuotesService`.
 */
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
