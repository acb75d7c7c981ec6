import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { SingleObjectTableService } from '../../base/store/table.service';

/** A job card or quote card with changes that are not saved yet, as plain records. */
interface RunningProject {
  /** The card's day. */
  date: string;
  /** The job or quote. */
  projectInfo: ServerRecord;
  schedule: ServerRecord;
  scheduleBlockID: string | null;
}

/** Keeps the open card for the case that the app is closed. */
@Injectable({ providedIn: 'root' })
export class RunningProjectService extends SingleObjectTableService<RunningProject> {
  readonly DB_KEY = 'Running-Project';
  /** The card is being opened again. */
  loadingRunningProject = false;

  createObject(record: ServerRecord): RunningProject {
    return record as RunningProject;
  }
}
