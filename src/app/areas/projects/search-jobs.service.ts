import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Job } from './job';

/** The jobs that a search finds without a signal. Those that the technician works on are in `JobsService`. */
@Injectable({ providedIn: 'root' })
export class SearchJobsService extends TableService<Job> {
  readonly DB_KEY = 'SearchJobs-TimeSheet';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'siteId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Job {
    return new Job(record);
  }

  /** Stores found jobs for later searches. A failure is only logged, because the technician can work on without it. */
  async saveProjectIfNotExists(projects: Job[]): Promise<void> {
    await this.storeMissing(projects).catch(error => this.logService.err('saveProjectIfNotExists()', error));
  }
}
