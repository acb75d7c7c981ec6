import { MessageConfiguration } from '../../base/basics/message-configuration';
import { ApiMessage, DeleteMessage, PatchMessage, PostMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { UserService } from '../../base/server/user.service';
import { Attachment } from '../files/attachment';

class AttachmentEntity extends entityOf('attachments', Attachment) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    // The file's own key, because its `id` is that of the record that it belongs to.
    this.id = this.entityObj['uuID'] ?? '';
    // The photo itself stays in the attachment's row until it is sent.
    this.entityObj = new Attachment({ ...this.entityObj, url: undefined });
    this.tarVEXId = 0;
    this.companyId = this.entityObj['companyID'] ?? UserService.companyID;
  }

  override getKeyField(): string {
    return 'tempName';
  }
}

class AttachmentPostEntity extends AttachmentEntity {
  override getURL(): string {
    return `/attachments/?module=${this.entityObj['moduleName']}`;
  }
}

/** A new file of a record. Its content is read when the message is sent. */
export class AttachmentPostMessage extends PostMessage(AttachmentPostEntity) {
  override bodyOf({ id, type, name, folderID }: Attachment): object {
    return { ID: id, Type: type, FileName: name, Base64: '', AttachmentFolderId: folderID };
  }
}

class AttachmentPatchEntity extends AttachmentEntity {
  override getURL(): string {
    return `/attachments/multiple/?module=${this.entityObj['moduleName']}`;
  }
}

export class AttachmentPatchMessage extends PatchMessage(AttachmentPatchEntity) {
  override bodyOf({ id, type, name, tempName }: Attachment): object {
    return { ID: id, Type: type, FileName: name, TmpName: tempName };
  }

  override replaces(waiting: ApiMessage): boolean {
    return super.replaces(waiting) && !waiting.isPostMessage();
  }
}

class AttachmentDeleteEntity extends AttachmentEntity {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.tarVEXId = Number(this.entityObj['id']) || 0;
  }

  override getURL(): string {
    const { id, type, tempName, moduleName } = this.entityObj;
    return `/attachments/multiple/?ID=${id}&Type=${type}&TmpName=${encodeURIComponent(tempName)}&module=${moduleName}`;
  }
}

export class AttachmentDeleteMessage extends DeleteMessage(AttachmentDeleteEntity) {}
