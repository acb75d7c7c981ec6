import { Injectable } from '@angular/core';
import { ServerRecord } from './server-record';
import { SingleObjectTableService } from './table.service';

/** The page to return to after the end of the app, with what was not finished there. */
interface SavedPageState {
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

  /** Stores the state. If that fails, it is only logged, and the page goes on. */
  async keep(state: SavedPageState): Promise<void> {
    await this.store(state).catch(error => this.logService.err('The last page was not kept', error));
  }

  /** Deletes the state, so that the next start opens the user's own module again. */
  async forget(): Promise<void> {
    await this.delete().catch(error => this.logService.err('The last page was not forgotten', error));
  }
}
