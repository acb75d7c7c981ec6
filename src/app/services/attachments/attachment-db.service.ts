import { Injectable } from '@angular/core';
import { Attachment } from '../store/attachment';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column, Condition, Row } from '../store/table-types';

/** What the server doesn't know yet: a photo, or another name. */
const IS_UNSENT: Condition = {
  where: `uploading = 1 OR tempName = '' OR json_extract(record, '$.draft')`,
  value: [],
  test: ({ uploading, tempName, draft }) => !!uploading || !tempName || !!draft,
};

/** The other rows of the same file. */
const copiesOf = ({ type, id, tempName, uuID }: Attachment) => ({
  filters: { type, id, tempName },
  whereClauseCond: [{ where: 'uuID <> ?', value: [uuID], test: (row: ServerRecord) => row['uuID'] !== uuID }],
});

/** The files of jobs, sites, assets and others. Their `id` is that of the record they hang on, `uuID` is their own. */
@Injectable({ providedIn: 'root' })
export class AttachmentDBService extends TableService<Attachment> {
  readonly DB_KEY = 'Attachments';
  override readonly SKIP_COL_UPDATE = ['url'];
  /** One file may hang on several records. */
  override readonly SERVER_KEYS = ['type', 'id', 'tempName'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'int', isIndex: true },
    { colName: 'tempName', type: 'text', isIndex: true },
    { colName: 'uuID', type: 'text', isIndex: true },
    // It holds whole photos.
    { colName: 'url', type: 'text', isIndex: false },
    { colName: 'type', type: 'text', isIndex: true },
    { colName: 'uploading', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Attachment {
    return new Attachment(record);
  }

  getAttachmentByIDAndType(id: number | string, type: string): Promise<Attachment[]> {
    return this.get({ filters: { id, type } });
  }

  getAttachmentCount(id: number | string, type: string): Promise<number> {
    return this.getCount({ filters: { id, type } });
  }

  /** When the record that they hang on gets its server id. */
  updateIdOfAttachmentRecords(oldId: string, newId: number, type: string): Promise<unknown> {
    return this.changeStored({ filters: { id: oldId, type } }, attachment => attachment.setID(newId), ['uuID']);
  }

  /** Those that the server has: of these a list that it sends from now on may lack some. */
  async getSentIds(): Promise<string[]> {
    const isSent: Condition = { where: "tempName <> ''", value: [], test: ({ tempName }) => !!tempName };
    return (await this.getValues('uuID', { whereClauseCond: [isSent] })) as string[];
  }

  /** Takes over what the server lists; of those that were sent before it was asked, the ones that it lacks go. */
  updateFromServer(listed: Attachment[], sentIds: string[]): Promise<void> {
    return this.storeDownload(async () => {
      const stored = await this.dbService.select({}, ['uuID', ...this.SERVER_KEYS]);
      const storedIds = new Map(stored.map(row => [this.keyOf(row), row['uuID'] as string]));
      const unsent = await this.dbService.select({ whereClauseCond: [IS_UNSENT] }, ['uuID']);
      const unsentIds = new Set(unsent.map(row => row['uuID']));

      const attachments = [...new Map(listed.map(attachment => [this.keyOf(attachment), attachment])).values()];
      for (const attachment of attachments) attachment.uuID = storedIds.get(this.keyOf(attachment)) ?? attachment.uuID;
      const listedIds = new Set(attachments.map(({ uuID }) => uuID));
      const isStored = (attachment: Attachment) => storedIds.has(this.keyOf(attachment));
      const changed = attachments.filter(attachment => isStored(attachment) && !unsentIds.has(attachment.uuID));
      await this.dbService.write({
        rewrites: [{ rows: this.toRows(changed), keys: this.SERVER_KEYS }],
        inserts: this.toRows(attachments.filter(attachment => !isStored(attachment))),
      });
      const gone = sentIds.filter(uuID => !listedIds.has(uuID) && !unsentIds.has(uuID));
      await this.dbService.remove({ findIn: { uuID: gone } });
    });
  }

  /** The server's key is what an answer tells, if it does. */
  endUpload(uuID: string, isRenameWaiting: boolean, tempName?: string): Promise<unknown> {
    return this.changeStored(
      { filters: { uuID } },
      async attachment => {
        attachment.uploading = Number(isRenameWaiting);
        attachment.tempName = tempName || attachment.tempName;
        // In the same turn: a download may have brought it meanwhile.
        if (tempName) await this.dbService.remove(copiesOf(attachment));
      },
      ['uuID'],
    );
  }

  deleteCopies(deleted: Attachment): Promise<void> {
    return this.delete(copiesOf(deleted));
  }

  /** A photo stands in its column alone, for Android reads no row above 2 MB. */
  protected override toRows(attachments: Attachment[]): Row[] {
    const rows = super.toRows(attachments.map(attachment => ({ ...attachment, url: undefined })));
    return rows.map((row, index) => ({ ...row, url: attachments[index].url ?? null }));
  }
}
