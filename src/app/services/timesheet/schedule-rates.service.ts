import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { ScheduleRate } from './schedule-rate';

@Injectable({ providedIn: 'root' })
export class ScheduleRatesService extends TableService<ScheduleRate> {
  readonly DB_KEY = 'ScheduleRates-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ScheduleRate {
    return new ScheduleRate(record);
  }
}
