/*
 * Describes the table of labour rates and builds a LabourRate from a record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { LabourRate } from './labour-rate';

@Injectable({ providedIn: 'root' })
export class LabourRatesService extends TableService<LabourRate> {
  readonly DB_KEY = 'LabourRates';
  /**
   * Rows have both a numeric `tarVEXId` and a text `id`, neither of them indexed. The state column
   * is `isRemoved`, so a condition on `archived` written for catalogue items names no column here.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'isRemoved', type: 'int', isIndex: false },
    { colName: 'customerTemplate', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): LabourRate {
    return new LabourRate(record);
  }
}
