import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { TimesheetConfig } from './timesheet-config';

@Injectable({ providedIn: 'root' })
export class TimesheetConfigService extends TableService<TimesheetConfig> {
  readonly DB_KEY = 'TimeSheet-Config';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): TimesheetConfig {
    return new TimesheetConfig(record);
  }
}
