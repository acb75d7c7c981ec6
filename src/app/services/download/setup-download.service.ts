import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { SingleObjectTableService } from '../store/table.service';

/** Which modules were downloaded since the login. */
export interface DownloadFlags {
  isSalesDownloaded?: boolean;
  isTimesheetDownloaded?: boolean;
  isServiceDownloaded?: boolean;
  isAssetsDataDownloaded?: boolean;
  isStockDataDownloaded?: boolean;
}

@Injectable({ providedIn: 'root' })
export class SetupDownloadService extends SingleObjectTableService<DownloadFlags> {
  readonly DB_KEY = 'DownloadSetup';

  createObject(record: ServerRecord): DownloadFlags {
    return record;
  }
}
