/*
 * Binds sales projects to the table `Projects`. The inherited table service does the storing; this
 * class supplies the key, the columns and the way back from a record to a `SalesProject`.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { SalesProject } from './sales-project';

@Injectable({ providedIn: 'root' })
export class ProjectsService extends TableService<SalesProject> {
  readonly DB_KEY = 'Projects';
  /**
   * Only the local `id` is indexed, so a search by `tarVEXId` has no index to use.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'isQuote', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  /**
   * Two keys together, so that a job 120 and a quote 120 count as different projects.
   */
  override readonly SERVER_KEYS = ['tarVEXId', 'isQuote'];

  createObject(record: ServerRecord): SalesProject {
    return new SalesProject(record);
  }

  /**
   * Answers for the table as a whole, without looking at a project's own `draft` field.
   */
  override getIsDraft(): boolean {
    return true;
  }
}
