import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LogService } from '../../base/basics/log.service';
import { FileSystemPluginService } from '../../base/device/file-system-plugin.service';
import { CommonService } from '../../base/server/common.service';
import { ATTACHMENTS_FOLDER } from './attachment';

const KEPT_COPY = new RegExp(`^file:.*/(${ATTACHMENTS_FOLDER}/[^/]+/[^/]+)$`);

/** Where the attachments lie on the device. */
@Injectable({ providedIn: 'root' })
export class FileService {
  private readonly commonService = inject(CommonService);
  private readonly fileSystem = inject(FileSystemPluginService);
  private readonly logService = inject(LogService);

  /** Copies a file into the folder that a download with this temporary name would use. */
  async copyFiles(name: string, temporaryName: string, localUrl: string, isTimeFolder = false): Promise<string> {
    const fileName = temporaryName.split('.')[0] + this.commonService.getFileExtension(name);
    const folder = isTimeFolder ? String(Date.now()) : temporaryName;
    const folderEnd = localUrl.lastIndexOf('/') + 1;
    try {
      const source = localUrl.slice(0, folderEnd) + decodeURIComponent(localUrl.slice(folderEnd));
      const target = await this.getDestinationURL(folder, fileName);
      return (await firstValueFrom(this.fileSystem.copy$(source, target))).uri;
    } catch (error) {
      this.logService.err('copyFiles() fileSystem.copy$ failed.', error);
      throw false;
    }
  }

  /** The current address of a file in the app's own folder, which every update of the app moves on an iPhone. */
  async locate(url: string): Promise<string> {
    const path = KEPT_COPY.exec(url)?.[1];
    return path ? firstValueFrom(this.fileSystem.checkAndGetFile$(path)).catch(() => url) : url;
  }

  async getDestinationURL(folder: string, fileName: string): Promise<string> {
    const directory = `${ATTACHMENTS_FOLDER}/${asFileName(folder)}`;
    await this.createDir(directory);
    return `${directory}/${asFileName(fileName)}`;
  }

  async createDir(path: string): Promise<true> {
    try {
      await firstValueFrom(this.fileSystem.mkdir$(path));
    } catch (error) {
      this.logService.err('createDir() fileSystem.mkdir$ failed.', error);
    }
    return true;
  }
}

/** Makes a text of the server usable as a file name that can't lead out of its folder. */
export const asFileName = (text: string): string => text.replace(/[/\\]|^\.\.?$/g, '_');
