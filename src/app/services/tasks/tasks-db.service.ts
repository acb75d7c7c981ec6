import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { Task } from './task';

@Injectable({ providedIn: 'root' })
export class TasksDBService extends TableService<Task> {
  readonly DB_KEY = 'Tasks';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'projectID', type: 'int', isIndex: true },
    { colName: 'sectionDepartmentID', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: true },
    { colName: 'uploadStatus', type: 'text', isIndex: false },
    { colName: 'lastModifiedDate', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Task {
    return new Task(record);
  }
}
