import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { FileSystemPluginService } from '../../base/device/file-system-plugin.service';
import { ApiMessage } from '../../base/queue/api-message';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { ServerRecord } from '../../base/store/server-record';
import { AssetDBService } from '../assets/asset-db.service';
import { CostCenterAssetsDBService } from '../assets/costcenter-assets-db.service';
import { Attachment } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { FileService } from '../files/file.service';
import { FileMessages, fileOf } from './file-messages';

/**
 * Completes the messages about attachments, and stores what has become of them. `ProjectAttachmentMessagesService` does
 * the same for photos that older servers list with the job.
 */
@Injectable({ providedIn: 'root' })
export class AttachmentMessagesService extends FileMessages {
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly fileService = inject(FileService);
  private readonly fileSystem = inject(FileSystemPluginService);

  /** The tables of the records that technicians can make offline, and take photos of before the server knows them. */
  private readonly owners: Record<string, AssetDBService | CostCenterAssetsDBService> = {
    assets: inject(AssetDBService),
    assetTestResult: inject(CostCenterAssetsDBService),
  };

  constructor() {
    super();
    inject(MessageHandlersService).register(['attachments'], this);
  }

  override async complete(message: ApiMessage): Promise<boolean> {
    return (await this.updateTarvexIdForAPIMessage(message)) && super.complete(message);
  }

  private async updateTarvexIdForAPIMessage(message: ApiMessage): Promise<boolean> {
    const file = fileOf(message);
    const { id, type } = file;
    if (!(type in this.owners) || !Number.isNaN(Number(id))) return true;
    const [tarVEXId] = await this.owners[type].getTarvexIds({ filters: { id } });
    if (!tarVEXId) return false;
    file['id'] = tarVEXId;
    message.remake();
    await this.attachmentDBService.updateIdOfAttachmentRecords(id, tarVEXId, type);
    return true;
  }

  /** A photo from the camera is stored in its row, one from the gallery as a file. */
  protected async read({ uuID }: ServerRecord): Promise<string> {
    const url = await this.getURL(uuID);
    return isDataURL(url) ? url.slice(url.indexOf(',') + 1) : firstValueFrom(this.fileSystem.readFile$(url));
  }

  override async succeeded(message: ApiMessage, answer: ServerRecord): Promise<void> {
    await super.succeeded(message, answer);
    const file = fileOf(message) as Attachment;
    if (message.isDeleteMessage()) return this.attachmentDBService.endDeletion(file);
    await this.endUpload(message, file.tempName);
    if (message.isPostMessage() && file.tempName) await this.keepFile(file);
  }

  /** Keeps a copy of a photo from the gallery, because the device may delete the original. */
  private async keepFile({ name, tempName, uuID }: Attachment): Promise<void> {
    const url = await this.getURL(uuID);
    if (url && !isDataURL(url)) await this.fileService.copyFiles(name, tempName, url);
  }

  /** A photo that was refused or discarded stays on the device. It only stops counting as uploading. */
  override refused(message: ApiMessage): Promise<void> {
    return this.endUpload(message);
  }

  private async endUpload({ id, entityId, entity }: ApiMessage, tempName?: string): Promise<void> {
    const renames = await this.messages.getIds({ filters: { entityId, apiType: 'patch' } });
    const isRenameWaiting = renames.some(other => other !== id);
    await this.attachmentDBService.endUpload(entity!.entityObj['uuID'], isRenameWaiting, tempName);
  }

  private async getURL(uuID: string): Promise<string> {
    const [url] = await this.attachmentDBService.getValues('url', { filters: { uuID } });
    return this.fileService.locate((url as string | null) ?? '');
  }
}

const isDataURL = (url: string) => url.startsWith('data:');
