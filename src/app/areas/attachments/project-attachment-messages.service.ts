import { Injectable, inject } from '@angular/core';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDataService } from '../../base/queue/api-message-data.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { ServerRecord } from '../../base/store/server-record';
import { FileMessages, fileOf } from './file-messages';
import { ProjectAttachmentsService } from './project-attachments.service';

/**
 * Completes the messages about photos that older servers list with the job itself, and stores what has become of them.
 */
@Injectable({ providedIn: 'root' })
export class ProjectAttachmentMessagesService extends FileMessages {
  private readonly apiMessageDataService = inject(ApiMessageDataService);
  private readonly projectAttachmentsService = inject(ProjectAttachmentsService);

  constructor() {
    super();
    inject(MessageHandlersService).register(['attachment'], this);
  }

  protected async read({ id }: ServerRecord): Promise<string | undefined> {
    return (await this.apiMessageDataService.getById(id))?.record.base64;
  }

  override async succeeded(message: ApiMessage, answer: ServerRecord): Promise<void> {
    await super.succeeded(message, answer);
    const { id, tmpName } = fileOf(message);
    if (message.isPostMessage() && tmpName) await this.projectAttachmentsService.update({ tmpFileName: tmpName }, id);
  }

  async removed(message: ApiMessage): Promise<void> {
    if (message.isPostMessage()) await this.apiMessageDataService.deleteById(message.entityId);
  }
}
