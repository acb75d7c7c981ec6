import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { Activity } from './activity';

@Injectable({ providedIn: 'root' })
export class ActivitiesService extends TableService<Activity> {
  readonly DB_KEY = 'Activities-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Activity {
    return new Activity(record);
  }
}
