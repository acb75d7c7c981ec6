import { Injectable } from '@angular/core';
import { AttachmentFolder } from '../store/attachment-folder';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';

@Injectable({ providedIn: 'root' })
export class AttachmentFolderDBService extends TableService<AttachmentFolder> {
  readonly DB_KEY = 'Attachment-Folders';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'int', isIndex: true },
    { colName: 'folderID', type: 'int', isIndex: true },
    { colName: 'type', type: 'text', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AttachmentFolder {
    return new AttachmentFolder(record);
  }
}
