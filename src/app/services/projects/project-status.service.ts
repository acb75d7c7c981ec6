/*
 * Builds a ProjectStatus from a record and, with no DB_STRUCTURE of its own, takes the columns
 * that TableService declares.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { ProjectStatus } from './project-status';

@Injectable({ providedIn: 'root' })
export class ProjectStatusService extends TableService<ProjectStatus> {
  readonly DB_KEY = 'ProjectStatuses-Sevice';

  createObject(record: ServerRecord): ProjectStatus {
    return new ProjectStatus(record);
  }
}
