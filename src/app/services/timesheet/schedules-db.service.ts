import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { Schedule } from './schedule';

@Injectable({ providedIn: 'root' })
export class SchedulesDbService extends TableService<Schedule> {
  readonly DB_KEY = 'Schedules-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'date', type: 'text', isIndex: false },
    { colName: 'projectId', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'associatedId', type: 'int', isIndex: true },
    { colName: 'scheduleType', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  override readonly SERVER_KEYS = ['tarVEXId', 'scheduleType'];

  createObject(record: ServerRecord): Schedule {
    return new Schedule(record);
  }

  override getIsDraft(): boolean {
    return true;
  }
}
