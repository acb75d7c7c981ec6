import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ApiMessage } from '../queue/api-message';
import { ApiMessageDbService } from '../queue/api-message-db.service';
import { MessageHandler } from '../queue/message-handlers.service';
import { LogService } from '../shell/log.service';
import { ServerRecord } from '../store/server-record';

/**
 * What the messages about files have in common: the server gives a file its key when it arrives, and whatever is done to
 * the file later must name it so, even if that was queued before.
 */
export abstract class FileMessages implements MessageHandler {
  protected readonly messages = inject(ApiMessageDbService);
  private readonly logService = inject(LogService);
  private readonly translate = inject(TranslateService);

  /** The field of the records that holds the server's key. */
  protected abstract readonly KEY: string;

  /** The content as base64 text. */
  protected abstract read(file: ServerRecord): Promise<string | undefined>;

  async complete(message: ApiMessage): Promise<boolean> {
    if (message.isPostMessage() || fileOf(message)[this.KEY]) return true;
    const queued = await this.messages.get({ filters: { entityId: message.entityId } });
    // The upload may have ended since the message was read.
    const current = queued.find(({ id }) => id === message.id);
    const key = current && fileOf(current)[this.KEY];
    if (key) {
      this.giveKey(message, key);
      return true;
    }
    // A file that won't arrive any more needs no new name and no removal.
    if (!queued.some(other => other.isPostMessage())) {
      await this.messages.deleteById(message.id);
      await this.refused(message);
    }
    return false;
  }

  async load(message: ApiMessage): Promise<unknown> {
    if (!message.isPostMessage()) return undefined;
    const body = message.body as ServerRecord;
    const Base64 = await this.read(fileOf(message)).catch(error => this.logService.err('A file is unreadable.', error));
    if (Base64) return { ...body, Base64 };
    throw new Error(
      this.translate.instant('The file {{name}} could not be read on this device.', { name: body['FileName'] }),
    );
  }

  async succeeded(message: ApiMessage, { TmpName }: ServerRecord): Promise<void> {
    fileOf(message)[this.KEY] = TmpName || fileOf(message)[this.KEY];
    await this.tellKey(message);
  }

  async refused(_message: ApiMessage): Promise<void> {}

  /** Something may have been queued while the answer was written back. */
  removed(message: ApiMessage): Promise<unknown> {
    return this.tellKey(message);
  }

  private async tellKey(message: ApiMessage): Promise<void> {
    const key = fileOf(message)[this.KEY];
    if (!message.isPostMessage() || !key) return;
    await this.messages.changeStored({ filters: { entityId: message.entityId } }, other => this.giveKey(other, key));
  }

  private giveKey(message: ApiMessage, key: string): void {
    if (message.isPostMessage() || fileOf(message)[this.KEY]) return;
    fileOf(message)[this.KEY] = key;
    remake(message);
  }
}

export const fileOf = (message: ApiMessage): ServerRecord => message.entity!.entityObj;

/** Once its record knows more than when it was queued. */
export function remake(message: ApiMessage): void {
  message.url = message.entity!.getURL(!message.isPostMessage());
  message.mapBody();
}
