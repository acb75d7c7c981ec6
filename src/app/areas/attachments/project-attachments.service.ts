import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { PhotoWithBase64 } from '../../base/device/camera-plugin.service';
import { FileOpenerService } from '../../base/device/file-opener.service';
import { FileSystemPluginService } from '../../base/device/file-system-plugin.service';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { asFileName } from '../files/file.service';
import type { ListedAttachment, ListedFolder } from '../projects/listed-attachment';

/** The device's copy of a file that is listed with a job. */
interface ImageEntry {
  id: string;
  fileName: string;
  /** "jobs" for a photo that was added here, otherwise the media type. */
  type: string;
  image: PhotoWithBase64;
  /** The server's key, null until it is known. */
  tmpFileName: string | null;
  canModify: boolean;
}

/** A file in the list of a job, with its picture once that is read. */
export interface AttachmentRow extends ListedAttachment {
  downloading: boolean;
  downloaded?: boolean;
  image?: PhotoWithBase64;
}

/** The files that older servers list with the job itself, as far as they are on the device. */
@Injectable({ providedIn: 'root' })
export class ProjectAttachmentsService extends TableService<ImageEntry> {
  private readonly fileOpener = inject(FileOpenerService);
  private readonly fileSystem = inject(FileSystemPluginService);

  readonly DB_KEY = 'ProjectAttachments';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tmpFileName', type: 'text', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): ImageEntry {
    return record as ImageEntry;
  }

  getCurrentFolders(folders: ListedFolder[], parentFolderId: number | null): ListedFolder[] {
    const current = folders.filter(folder => folder.parentFolderId === parentFolderId);
    return sortedBy(current, ['folderId']);
  }

  /** The files of a folder. Their pictures follow as soon as they are read. */
  getCurrentAttachments(entries: ListedAttachment[], folderId: number | null): AttachmentRow[] {
    const rows = entries.filter(entry => entry.folderId === folderId).map(entry => ({ ...entry, downloading: true }));
    void this.addAttachment(rows);
    return rows;
  }

  async addAttachment(rows: AttachmentRow[]): Promise<void> {
    await this.checkIsDownloaded(rows);
    for (const row of rows) await this.loadImageFromDB(row);
  }

  async checkIsDownloaded(rows: AttachmentRow[]): Promise<void> {
    const ids = rows.flatMap(({ id }) => id ?? []);
    const stored = await this.getIds({ findIn: { id: ids } }).catch((error): string[] => {
      this.logService.err('checkIsDownloaded()', error);
      return [];
    });
    for (const row of rows) row.downloading = stored.includes(row.id ?? '');
  }

  async loadImageFromDB(row: AttachmentRow): Promise<void> {
    const { id = '', tmpFileName } = row;
    const filters: Record<string, string> = tmpFileName ? { tmpFileName } : { id };
    try {
      const stored = row.downloaded ? undefined : await this.get({ filters, returnFirst: true });
      if (stored) Object.assign(row, { id: stored.id, image: stored.image, downloaded: true, fileType: stored.type });
    } catch (error) {
      this.logService.err('loadImageFromDB()', error);
    }
    row.downloading = false;
  }

  /** The entry of a photo that was just taken. */
  createAttachment(image: PhotoWithBase64): ImageEntry {
    const id = crypto.randomUUID();
    return { id, fileName: image.imageName, type: 'jobs', image, tmpFileName: null, canModify: true };
  }

  async createAndOpenPDF(base64: string, fileName: string): Promise<void> {
    try {
      const { uri } = await firstValueFrom(this.fileSystem.writeFile$(asFileName(fileName), base64, 'Documents'));
      this.openPDFFile(uri);
    } catch (error) {
      this.logService.err(`createAndOpenPDF() fileSystem.writeFile fileName: ${fileName}`, error);
    }
  }

  openPDFFile(uri: string): void {
    this.fileOpener.open$(uri).subscribe({
      error: error => this.logService.err(`openPDFFile() fileOpener.open fileURL: ${uri}`, error),
    });
  }
}
