import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column, Condition, QueryOptions, Row } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Attachment } from './attachment';

/** Finds the attachments with something that the server doesn't know yet: a photo, or a new name. */
const IS_UNSENT: Condition = {
  where: `uploading = 1 OR tempName = '' OR json_extract(record, '$.draft')`,
  value: [],
  test: ({ uploading, tempName, draft }) => !!uploading || !tempName || !!draft,
};

/**
 * Finds attachments that were added or renamed here, but are neither queued nor discarded. `uploading` alone doesn't
 * tell, because the server's lists set it, too. Only a change on this device sets the company.
 */
const isLeftBehind = (queued: string[]): Condition => ({
  where: `(json_extract(record, '$.draft') OR (uploading = 1 AND json_extract(record, '$.companyID') IS NOT NULL))
    AND uuID NOT IN (SELECT value FROM json_each(?))`,
  value: [JSON.stringify(queued)],
  test: ({ uploading, draft, companyID, uuID }) =>
    (!!draft || (!!uploading && Number.isInteger(companyID))) && !queued.includes(uuID),
});

/** The other rows of the same file. */
const copiesOf = ({ type, id, tempName, uuID }: Attachment) => ({
  filters: { type, id, tempName },
  whereClauseCond: [{ where: 'uuID <> ?', value: [uuID], test: (row: ServerRecord) => row['uuID'] !== uuID }],
});

/**
 * The files of jobs, sites, assets and others. Their `id` is that of the record that they belong to, `uuID` is their
 * own.
 */
@Injectable({ providedIn: 'root' })
export class AttachmentDBService extends TableService<Attachment> {
  readonly DB_KEY = 'Attachments';
  override readonly SKIP_COL_UPDATE = ['url'];
  /** The key of the file alone is not enough, because one file may belong to several records. */
  override readonly SERVER_KEYS = ['tempName', 'type', 'id'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'int', isIndex: true },
    { colName: 'tempName', type: 'text', isIndex: true },
    { colName: 'uuID', type: 'text', isIndex: true },
    { colName: 'type', type: 'text', isIndex: true },
    { colName: 'uploading', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
    // This column holds whole photos. It comes last, because SQLite would read through the photo to reach the next
    // column.
    { colName: 'url', type: 'text', isIndex: false },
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

  /** The attachments that still have to be queued. `queued` holds the `uuID` of each one that is. */
  getLeftBehind(queued: string[]): Promise<Attachment[]> {
    return this.get({ whereClauseCond: [isLeftBehind(queued)] });
  }

  /** The fields that the queue changes, by `uuID`. Leaves out the photos themselves. */
  async getUploads(uuIDs: string[]): Promise<Map<string, object>> {
    const rows = await this.dbService.select({ findIn: { uuID: uuIDs } }, ['uuID', 'id', 'tempName', 'uploading']);
    return new Map(rows.map(({ uuID, id, tempName, uploading }) => [uuID as string, { id, tempName, uploading }]));
  }

  updateIdOfAttachmentRecords(oldId: string, newId: number, type: string): Promise<unknown> {
    return this.changeStored({ filters: { id: oldId, type } }, attachment => attachment.setID(newId), ['uuID']);
  }

  /** Takes over what the server listed at `askedAt`. Attachments of `part` that the list lacks are deleted. */
  updateFromServer(listed: Attachment[], askedAt: number, part?: QueryOptions<Attachment>): Promise<void> {
    return this.storeDownload(async () => {
      const columns = ['uuID', ...this.SERVER_KEYS];
      const stored = new Map((await this.dbService.select({}, columns)).map(row => [this.keyOf(row), row]));
      const unsent = await this.dbService.select({ whereClauseCond: [IS_UNSENT] }, ['uuID']);
      const unsentIds = new Set(unsent.map(row => row['uuID']));
      const newer = new Set(this.getWrittenSince(askedAt));
      const isKept = ({ uuID, tempName }: ServerRecord) => unsentIds.has(uuID) || newer.has(tempName);

      const attachments = new Map(listed.map(attachment => [this.keyOf(attachment), attachment]));
      const changed: Attachment[] = [];
      const added: Attachment[] = [];
      for (const [key, attachment] of attachments) {
        const row = stored.get(key);
        if (row) attachment.uuID = row['uuID'] as string;
        if (!isKept(attachment)) (row ? changed : added).push(attachment);
      }
      const known = part ? await this.dbService.select(part as QueryOptions, columns) : [];
      const gone = known.filter(row => !attachments.has(this.keyOf(row)) && !isKept(row)).map(({ uuID }) => uuID);
      await this.dbService.write({
        rewrites: [{ rows: this.toRows(changed), keys: this.SERVER_KEYS }],
        inserts: this.toRows(added),
      });
      await this.dbService.remove({ findIn: { uuID: gone } });
    });
  }

  /**
   * Marks an attachment as no longer uploading, unless its new name still waits. `tempName` is the server's key, if the
   * answer had one.
   */
  endUpload(uuID: string, isRenameWaiting: boolean, tempName?: string): Promise<unknown> {
    return this.changeStored(
      { filters: { uuID } },
      async attachment => {
        attachment.uploading = Number(isRenameWaiting);
        attachment.tempName = tempName || attachment.tempName;
        // A download may have brought the same file meanwhile. That row is deleted in this turn, before another
        // download can bring it again.
        if (tempName) await this.dbService.remove(copiesOf(attachment));
      },
      ['uuID'],
    );
  }

  /**
   * Called when the server has deleted a file. Deletes the row that a download may have brought since, and keeps a
   * download that is under way from bringing one.
   */
  endDeletion(deleted: Attachment): Promise<void> {
    this.outdateLists([deleted]);
    return this.delete(copiesOf(deleted));
  }

  /** Stores a photo in its own column only, not in the record as well, because Android reads no row above 2 MB. */
  protected override toRows(attachments: Attachment[]): Row[] {
    const rows = super.toRows(attachments.map(attachment => ({ ...attachment, url: undefined })));
    return rows.map((row, index) => ({ ...row, url: attachments[index].url ?? null }));
  }
}
