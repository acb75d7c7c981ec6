import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LogService } from '../../base/basics/log.service';
import { FileSystemPluginService } from '../../base/device/file-system-plugin.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { ATTACHMENTS_FOLDER, Attachment } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { AttachmentFolder } from '../files/attachment-folder';
import { AttachmentFolderDBService } from '../files/attachment-folder-db.service';

/** What the server answers about the files of some records. */
export interface AttachmentLists {
  Attachments?: ServerRecord[];
  AttachmentFolders?: ServerRecord[];
  /** The ids of the records that the answer is about, by type. */
  AttachmentIds?: Record<string, number[]>;
}

/** Brings the server's lists of attachments together with what was changed here. */
@Injectable({ providedIn: 'root' })
export class AttachmentSaveApiDataService {
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly attachmentFolderDBService = inject(AttachmentFolderDBService);
  private readonly fileSystem = inject(FileSystemPluginService);
  private readonly logService = inject(LogService);

  /**
   * Takes over the lists of a whole module, as they were at `askedAt`. With `checkLocalData`, files that the lists lack
   * stay.
   */
  async updateAPIData(answers: AttachmentLists[], checkLocalData: boolean, askedAt: number): Promise<void> {
    const attachments = answers.flatMap(toAttachments);
    const part = checkLocalData ? undefined : {};
    if (attachments.length) await this.attachmentDBService.updateFromServer(attachments, askedAt, part);
    if (checkLocalData) {
      for (const answer of answers) await this.updateAttachmentFolders(answer);
      return;
    }
    const folders = answers.flatMap(({ AttachmentFolders = [] }) => AttachmentFolders);
    await this.attachmentFolderDBService.updateAPIData(folders, false, AttachmentFolder);
  }

  /**
   * Takes over the list of one record, as it was at `askedAt`, in place of `localRecords`. An answer that names no
   * records, as after a failure, removes nothing.
   */
  async handleUpdateAttachments(answer: AttachmentLists, localRecords: Attachment[], askedAt: number): Promise<void> {
    const isListed = ({ type, id }: Attachment) => answer.AttachmentIds?.[type]?.includes(id as number);
    const uuID = localRecords.filter(isListed).map(record => record.uuID);
    await this.attachmentDBService
      .updateFromServer(toAttachments(answer), askedAt, { findIn: { uuID } })
      .catch(error => this.logService.err('handleUpdateAttachments(), attachment-save-api-data.service ', error));
  }

  async updateAttachmentFolders(answer: AttachmentLists): Promise<void> {
    const folders = toFolders(answer);
    if (!folders.length) return;
    await this.attachmentFolderDBService
      .replaceFolders(folders, answer.AttachmentIds)
      .catch(error => this.logService.err('updatedAttachmentFolders(), attachment-save-api-data.service ', error));
  }

  /** The files of a record and of what it belongs to: the site of a job or quote, the type of an asset. */
  async getLocalAttachmentsFromDb(
    id: number | string,
    type: string,
    siteId: number,
    assetTypeId: number,
  ): Promise<Attachment[]> {
    const of = (ownerId: number | string, ownerType: string) =>
      this.attachmentDBService.getAttachmentByIDAndType(ownerId, ownerType);
    if (type === 'assets' || type === 'assetTypes')
      return [...(await of(id, 'assets')), ...(await of(assetTypeId, 'assetTypes'))];
    if (type === 'tasks' || type === 'assetTestResult') return of(id, type);
    return [...(await of(id, type)), ...(await of(siteId, 'sites'))];
  }

  /** Deletes the folder with the files. Called when the tables are emptied. */
  async deleteFileFolder(): Promise<void> {
    await firstValueFrom(this.fileSystem.rmdir$(ATTACHMENTS_FOLDER)).catch(error =>
      this.logService.err('deleteFileFolder() fileSystem.rmdir failed.', error),
    );
  }
}

const toAttachments = ({ Attachments = [] }: AttachmentLists) =>
  Attachments.map(record => fromServer(Attachment, record));
const toFolders = ({ AttachmentFolders = [] }: AttachmentLists) =>
  AttachmentFolders.map(record => fromServer(AttachmentFolder, record));
