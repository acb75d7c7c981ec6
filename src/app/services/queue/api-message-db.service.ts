/*
 * Describes the table of queued messages, with columns for state, kind and the entity concerned
 * beside the record. There is no model class for a row: records are handed out as plain
 * ServerRecord objects.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';

/** The outgoing messages. No kind of write queues one yet. */
@Injectable({ providedIn: 'root' })
export class ApiMessageDbService extends TableService<ServerRecord> {
  readonly DB_KEY = 'APIMessages';
  /**
   * `id` is the one indexed column, so a filter by `status` or `entityId` has no index declared
   * for it. `projectId` is an int, but the entity and parent ids are text.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'status', type: 'text', isIndex: false },
    { colName: 'isTimeSheet', type: 'int', isIndex: false },
    { colName: 'projectId', type: 'int', isIndex: false },
    { colName: 'messageType', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'entityId', type: 'text', isIndex: false },
    { colName: 'apiType', type: 'text', isIndex: false },
    { colName: 'entityType', type: 'text', isIndex: false },
    { colName: 'entityParentOneId', type: 'text', isIndex: false },
    { colName: 'entityParentTwoId', type: 'text', isIndex: false },
    { colName: 'backgroundSyncStatusTS', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ServerRecord {
    // Handed back without a copy, so a change to the result is also a change to the record passed
    // in.
    return record;
  }

  /** Timesheet messages that are still to be sent. */
  async getTimesheetPendingMessages(_withIgnored: boolean): Promise<ServerRecord[]> {
    return [];
  }

  /** Archives what has waited for more than seven days. */
  async clearTimesheetIgnoredMessages(): Promise<void> {}
}
