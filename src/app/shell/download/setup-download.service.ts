/*
 * Keeps the record of which modules are on the device, so that a run for the default module can
 * leave them out. AssignedDataService works on a copy of the flags and stores it at the end of a
 * successful run.
 */
import { Injectable } from '@angular/core';
import { KeptObjectService } from '../../base/store/kept-object.service';
import { ServerRecord } from '../../base/store/server-record';

/** Which modules were downloaded since the login. */
export interface DownloadFlags {
  isSalesDownloaded?: boolean;
  isTimesheetDownloaded?: boolean;
  isServiceDownloaded?: boolean;
  isAssetsDataDownloaded?: boolean;
  isStockDataDownloaded?: boolean;
}

@Injectable({ providedIn: 'root' })
export class SetupDownloadService extends KeptObjectService<DownloadFlags> {
  readonly DB_KEY = 'DownloadSetup';

  createObject(record: ServerRecord): DownloadFlags {
    return record;
  }

  /**
   * An empty record counts every module as missing, since an absent flag is undefined.
   */
  create(): DownloadFlags {
    return {};
  }

  /**
   * Callers should treat undefined like false: the flag or a readable record is absent.
   */
  async getIsSalesDownloaded(): Promise<boolean | undefined> {
    return (await this.getIfReadable())?.isSalesDownloaded;
  }

  async getIsTimesheetDownloaded(): Promise<boolean | undefined> {
    return (await this.getIfReadable())?.isTimesheetDownloaded;
  }

  async getIsServiceDownloaded(): Promise<boolean | undefined> {
    return (await this.getIfReadable())?.isServiceDownloaded;
  }

  async getIsAssetsDataDownloaded(): Promise<boolean | undefined> {
    return (await this.getIfReadable())?.isAssetsDataDownloaded;
  }
}
