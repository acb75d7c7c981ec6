import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { TaskCategory } from './task-category';

@Injectable({ providedIn: 'root' })
export class TaskCategoryDBService extends TableService<TaskCategory> {
  readonly DB_KEY = 'Task-Category';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'removed', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): TaskCategory {
    return new TaskCategory(record);
  }

  getTaskCategory(companyId: number, removed = 0): Promise<TaskCategory[]> {
    return this.get({ filters: { companyId, removed } });
  }
}
