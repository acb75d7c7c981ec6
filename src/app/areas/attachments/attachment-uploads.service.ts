import { Injectable, inject } from '@angular/core';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { Attachment } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { AttachmentsAPIService } from './attachments-api.service';
import { fileOf } from './file-messages';

/** Whether an attachment is new or was renamed, and no message about that is queued yet. */
export const isChanged = ({ draft, uploading, tempName }: Attachment): boolean => !uploading && (!!draft || !tempName);

/** Queues new and renamed attachments, and says how far their upload has come. */
@Injectable({ providedIn: 'root' })
export class AttachmentUploadsService {
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly attachmentsAPIService = inject(AttachmentsAPIService);
  private readonly messages = inject(ApiMessageDbService);

  /**
   * Queues the attachments that are new or were renamed. Fails if some can't be queued, and those still count as
   * changed.
   */
  submit(attachments: Attachment[]): Promise<void> {
    return this.queue(attachments.filter(isChanged));
  }

  /** Queues what the app had no time to queue before it was closed. Discarded files stay on the device only. */
  async resume(): Promise<void> {
    const messages = await this.messages.get({ filters: { entityType: 'attachments' } });
    await this.queue(await this.attachmentDBService.getLeftBehind(messages.map(message => fileOf(message)['uuID'])));
  }

  private async queue(changed: Attachment[]): Promise<void> {
    if (!changed.length) return;
    const renamed = changed.filter(({ tempName }) => tempName);
    let unqueued = changed;
    try {
      await this.mark(changed, 1);
      await this.attachmentsAPIService.upload(changed.filter(({ tempName }) => !tempName));
      unqueued = renamed;
      await this.attachmentsAPIService.update(renamed);
    } catch (error) {
      await this.mark(unqueued, 0).catch(() => undefined);
      throw error;
    }
  }

  private mark(attachments: Attachment[], uploading: number): Promise<void> {
    for (const attachment of attachments) Object.assign(attachment, { uploading, draft: !uploading });
    return this.attachmentDBService.updateRecordByKey(attachments, 'uuID');
  }

  /**
   * Updates attachments with the state of their upload. Gives the reasons why some uploads wait for the technician, by
   * `uuID`.
   */
  async update(attachments: Attachment[]): Promise<Map<string, string>> {
    const stored = await this.attachmentDBService.getUploads(attachments.map(({ uuID }) => uuID));
    for (const attachment of attachments) Object.assign(attachment, stored.get(attachment.uuID));
    const failed = (await this.messages.getFailedMessages()).filter(message => !message.isPending());
    return new Map(failed.map(({ entityId, errMsg }) => [entityId, errMsg]));
  }
}
