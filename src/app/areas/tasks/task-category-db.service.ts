/*
 * Tells `TableService` how task categories are stored and how a record becomes a `TaskCategory`,
 * and adds a lookup by company.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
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

  /**
   * Both filters go into the query. Without a second argument, company 5 is looked up with
   * `companyId` 5 and `removed` 0.
   */
  getTaskCategory(companyId: number, removed = 0): Promise<TaskCategory[]> {
    return this.get({ filters: { companyId, removed } });
  }
}
