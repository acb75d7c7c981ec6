import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';

/** The outgoing messages. No kind of write queues one yet. */
@Injectable({ providedIn: 'root' })
export class ApiMessageDbService {
  /** Timesheet messages that are still to be sent. */
  async getTimesheetPendingMessages(_withIgnored: boolean): Promise<ServerRecord[]> {
    return [];
  }

  /** Archives what has waited for more than seven days. */
  async clearTimesheetIgnoredMessages(): Promise<void> {}
}
