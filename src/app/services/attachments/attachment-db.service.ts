import { Injectable } from '@angular/core';
import { Attachment } from '../store/attachment';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';

@Injectable({ providedIn: 'root' })
export class AttachmentDBService extends TableService<Attachment> {
  readonly DB_KEY = 'Attachments';
  override readonly SKIP_COL_UPDATE = ['url'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'int', isIndex: true },
    { colName: 'tempName', type: 'text', isIndex: true },
    { colName: 'uuID', type: 'text', isIndex: true },
    { colName: 'url', type: 'text', isIndex: true },
    { colName: 'type', type: 'text', isIndex: true },
    { colName: 'uploading', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Attachment {
    return new Attachment(record);
  }
}
