import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LogService } from '../../base/basics/log.service';
import { ApiMessage, RequestMethod } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MessageHandler } from '../../base/queue/message-handlers.service';
import { ServerRecord } from '../../base/store/server-record';

const ONE_PIXEL = 'R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

/**
 * The base of both services that handle messages about files. Later changes must name the key that the server gives a
 * file on arrival, even if they were queued before.
 */
export abstract class FileMessages implements MessageHandler {
  protected readonly messages = inject(ApiMessageDbService);
  private readonly logService = inject(LogService);
  private readonly translate = inject(TranslateService);

  /** The content as base64 text. */
  protected abstract read(file: ServerRecord): Promise<string | undefined>;

  async complete(message: ApiMessage): Promise<boolean> {
    if (message.isPostMessage() || message.getKey()) return true;
    // A file whose upload isn't queued any more will never arrive, and needs no new name and no deletion.
    if (!(await this.isQueued(message, 'post'))) {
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
    // An earlier try may have reached the server before the file was deleted here. The deletion needs the file's key,
    // which the server sends back whatever the content.
    if (await this.isQueued(message, 'delete')) return { ...body, Base64: ONE_PIXEL };
    throw new Error(
      this.translate.instant('The file {{name}} could not be read on this device.', { name: body['FileName'] }),
    );
  }

  private async isQueued({ entityId }: ApiMessage, apiType: RequestMethod): Promise<boolean> {
    return (await this.messages.getCount({ filters: { entityId, apiType } })) > 0;
  }

  async succeeded(message: ApiMessage, { TmpName }: ServerRecord): Promise<void> {
    message.setKey(TmpName);
  }

  async refused(_message: ApiMessage): Promise<void> {}
}

export const fileOf = (message: ApiMessage): ServerRecord => message.entity!.entityObj;
