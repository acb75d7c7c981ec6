import { Injectable } from '@angular/core';
import { ServerRecord } from './server-record';
import { SingleObjectTableService } from './table.service';

/** The page to return to after the user was handed over to another app. */
export interface SavedPageState {
  lastPage: string;
  lastAction: string;
  navParams: Record<string, unknown>;
}

@Injectable({ providedIn: 'root' })
export class StateManagementService extends SingleObjectTableService<SavedPageState> {
  readonly DB_KEY = 'State-Management';

  createObject(record: ServerRecord): SavedPageState {
    return record as SavedPageState;
  }
}
