import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LogService } from '../../base/basics/log.service';
import { FileOpenerService } from '../../base/device/file-opener.service';
import { FileSystemPluginService } from '../../base/device/file-system-plugin.service';
import { PhotoViewerService } from '../../base/device/photo-viewer.service';
import { Attachment } from '../files/attachment';
import { AttachmentDBService } from '../files/attachment-db.service';
import { FileService } from '../files/file.service';
import { AttachmentsAPIService } from './attachments-api.service';

/**
 * Whether the file opens in the device's viewer for its type instead of the photo viewer. Photos that were taken here
 * have only a file extension as their type.
 */
export const isDocument = ({ fileType }: Attachment): boolean =>
  fileType.includes('/') && !fileType.startsWith('image/');

/** The files of attachments on the device. */
@Injectable({ providedIn: 'root' })
export class AttachmentFilesService {
  private readonly attachmentDBService = inject(AttachmentDBService);
  private readonly attachmentsAPIService = inject(AttachmentsAPIService);
  private readonly fileOpener = inject(FileOpenerService);
  private readonly fileService = inject(FileService);
  private readonly fileSystem = inject(FileSystemPluginService);
  private readonly logService = inject(LogService);
  private readonly photoViewer = inject(PhotoViewerService);

  /** The attachments of a record, sorted by name. Those whose files are on the device have their address as `url`. */
  async getAttachments(ids: (number | string)[], type: string): Promise<Attachment[]> {
    const attachments = await this.attachmentDBService.get({ filters: { type }, findIn: { id: ids } });
    if (!this.attachmentDBService.isBrowser) await Promise.all(attachments.map(attachment => this.addURL(attachment)));
    return attachments.sort((first, second) => first.name.localeCompare(second.name));
  }

  /** Finds the file on the device. An uploaded photo may still lie only at its first address. */
  private async addURL(attachment: Attachment): Promise<void> {
    const { tempName, name, url } = attachment;
    const path = this.attachmentsAPIService.getDestinationURL(tempName, name);
    const uploaded = tempName ? await this.find(path) : undefined;
    attachment.url = uploaded ?? (url && (await this.fileService.locate(url)));
  }

  private async find(path: string): Promise<string | undefined> {
    try {
      return await firstValueFrom(this.fileSystem.checkAndGetFile$(path));
    } catch (error) {
      this.logService.log('addURL() fileSystem.checkAndGetFile$ failed.', error);
      return undefined;
    }
  }

  async open(attachment: Attachment): Promise<void> {
    const url = attachment.url!;
    if (isDocument(attachment)) await firstValueFrom(this.fileOpener.open$(url));
    else await firstValueFrom(this.photoViewer.showPhotoInViewer(url));
  }
}
