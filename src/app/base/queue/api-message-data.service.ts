import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { Column } from '../store/table-types';
import { TableService } from '../store/table.service';

/** The picture that a message uploads. Its id is the local id of the record that is uploaded. */
interface ApiMessageData {
  id: string;
  record: { base64: string };
}

/**
 * Pictures that wait to be sent. They aren't stored in their messages, because the queue reads those again and again.
 */
@Injectable({ providedIn: 'root' })
export class ApiMessageDataService extends TableService<ApiMessageData> {
  readonly DB_KEY = 'APIMessagesData';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ApiMessageData {
    return record as ApiMessageData;
  }
}
