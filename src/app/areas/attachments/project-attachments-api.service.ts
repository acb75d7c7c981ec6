import { Injectable, inject } from '@angular/core';
import { ApiMessageDataService } from '../../base/queue/api-message-data.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { UserService } from '../../base/server/user.service';
import { ProjectAttachment } from '../projects/project-attachment';

/** Queues changes to the files of a job, for older servers. Fails if they can't be queued. */
@Injectable({ providedIn: 'root' })
export class ProjectAttachmentsApiService {
  private readonly apiMessageDataService = inject(ApiMessageDataService);
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly userService = inject(UserService);

  /** Queues new photos. Their content waits in a table of its own, apart from the messages. */
  async createAttachmentMessages(photos: ProjectAttachment[]): Promise<void> {
    const moduleName = await this.getModuleName();
    await this.apiMessageDataService.store(
      photos.map(({ id, image }) => ({ id, record: { base64: image!.base64 } })),
      true,
    );
    await this.apiMessageService.createPostMessage(
      photos.map(photo => ({
        entityObj: Object.assign(ProjectAttachment.copyObjectWithoutBase64(photo), { moduleName }),
      })),
    );
  }

  /** Queues the new name of a file that is on the server, or its deletion. */
  async createAttachmentPatchDeleteMessage(attachment: ProjectAttachment): Promise<void> {
    const configuration = { entityObj: Object.assign(attachment, { moduleName: await this.getModuleName() }) };
    if (attachment.isPatch) await this.apiMessageService.createPatchMessage(configuration);
    else if (attachment.isDelete) await this.apiMessageService.createDeleteMessage(configuration);
  }

  private async getModuleName(): Promise<string> {
    return (await this.userService.getCurrentModuleName()) ?? '';
  }
}
