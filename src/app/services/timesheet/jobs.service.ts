import { Injectable } from '@angular/core';
import { Job } from '../projects/job';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';

@Injectable({ providedIn: 'root' })
export class JobsService extends TableService<Job> {
  readonly DB_KEY = 'Jobs-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'dueDate', type: 'string', isIndex: false },
    { colName: 'siteId', type: 'int', isIndex: false },
  ];

  createObject(record: ServerRecord): Job {
    return new Job(record);
  }

  override getIsDraft(): boolean {
    return true;
  }
}
