import { Injectable, inject } from '@angular/core';
import { Attachment } from '../store/attachment';
import { AttachmentFolder } from '../store/attachment-folder';
import { ServerRecord } from '../store/server-record';
import { AttachmentDBService } from './attachment-db.service';
import { AttachmentFolderDBService } from './attachment-folder-db.service';

/** Brings the server's lists of attachments together with what was changed here. */
@Injectable({ providedIn: 'root' })
export class AttachmentSaveApiDataService {
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly attachmentFolderDBService = inject(AttachmentFolderDBService);

  async updateAPIData(answers: ServerRecord[], checkLocalData: boolean): Promise<void> {
    const list = (name: string) => answers.flatMap(answer => answer[name] ?? []);
    await this.attachmentDBService.updateAPIData(list('Attachments'), checkLocalData, Attachment);
    await this.attachmentFolderDBService.updateAPIData(list('AttachmentFolders'), checkLocalData, AttachmentFolder);
  }
}
