import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column, Row } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { AttachmentFolder } from './attachment-folder';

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

  getAttachmentFoldersByID(id: number | string, type: string): Promise<AttachmentFolder[]> {
    return this.get({ filters: { id, type } });
  }

  /**
   * Replaces the folders of some records: those that the given folders belong to, and those in `ownerIds`, which has
   * their ids by type.
   */
  replaceFolders(folders: AttachmentFolder[], ownerIds: Record<string, number[]> = {}): Promise<void> {
    const isReplaced = ({ type, id }: Row) =>
      ownerIds[type as string]?.includes(id as number) ||
      folders.some(folder => folder.type === type && folder.id === id);
    return this.inTurn(async () => {
      const others = (await this.dbService.select({})).filter(row => !isReplaced(row));
      await this.dbService.write({ insteadOfAll: true, inserts: [...others, ...this.toRows(folders)] });
    });
  }
}
