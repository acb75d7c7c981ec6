/*
 * Describes the table of tax codes and builds a TaxCode from a record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { TaxCode } from './tax-code';

@Injectable({ providedIn: 'root' })
export class TaxCodeService extends TableService<TaxCode> {
  readonly DB_KEY = 'TaxCodes';
  /**
   * Parts and labour have a default column each, so the default code of one can differ from that
   * of the other. A lookup of the default has to say which of the two it means.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: false },
    { colName: 'isPartDefault', type: 'int', isIndex: false },
    { colName: 'isLabourDefault', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): TaxCode {
    return new TaxCode(record);
  }
}
