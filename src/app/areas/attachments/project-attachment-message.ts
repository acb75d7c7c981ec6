import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { ProjectOfMessage, entityOf } from '../../base/queue/message-entity';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectAttachment } from '../projects/project-attachment';

class ProjectAttachmentEntity extends entityOf('attachment', ProjectAttachment) {
  /** The message counts as work on the job, so that a refresh leaves the job alone while its photos wait. */
  override getProject(): ProjectOfMessage {
    const { projectId, isQuote } = this.entityObj;
    return { projectId, messageType: isQuote ? 'Quote' : 'Job' };
  }

  override getKeyField(): string {
    return 'tmpName';
  }

  /** Keeps the module of a stored message, which the model doesn't restore. */
  override restore(stored: ServerRecord): ProjectAttachment {
    return Object.assign(super.restore(stored), { moduleName: stored['moduleName'] });
  }
}

class ProjectAttachmentPostEntity extends ProjectAttachmentEntity {
  override getURL(): string {
    return `/attachments/?module=${this.entityObj['moduleName']}`;
  }
}

/** A photo of a job. The picture itself waits in a table of its own. */
export class ProjectAttachmentPostMessage extends PostMessage(ProjectAttachmentPostEntity) {
  override bodyOf({ projectId, isQuote, name, attachementFolderId }: ProjectAttachment): object {
    return {
      ProjectId: projectId,
      IsQuote: isQuote,
      FileName: name,
      Base64: '',
      AttachmentFolderId: attachementFolderId,
    };
  }
}

class ProjectAttachmentPatchEntity extends ProjectAttachmentEntity {
  override getURL(): string {
    return `/attachments/multiple/?module=${this.entityObj['moduleName']}`;
  }
}

export class ProjectAttachmentPatchMessage extends PatchMessage(ProjectAttachmentPatchEntity) {
  override bodyOf({ projectId, isQuote, name, tmpName }: ProjectAttachment): object {
    return { ProjectId: projectId, IsQuote: isQuote, FileName: name, TmpName: tmpName };
  }

  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) && !waiting.isPostMessage();
  }
}

class ProjectAttachmentDeleteEntity extends ProjectAttachmentEntity {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.tarVEXId = this.entityObj['projectId'] ?? 0;
  }

  override getURL(): string {
    const { projectId, tmpName, moduleName } = this.entityObj;
    const key = encodeURIComponent(tmpName);
    return `/attachments/multiple/?ProjectId=${projectId}&IsQuote=false&TmpName=${key}&module=${moduleName}`;
  }
}

export class ProjectAttachmentDeleteMessage extends DeleteMessage(ProjectAttachmentDeleteEntity) {}
