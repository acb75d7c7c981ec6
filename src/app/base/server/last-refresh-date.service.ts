import { Injectable, inject } from '@angular/core';
import { DateTimeService } from '../basics/date-time.service';
import { KeptObjectService } from '../store/kept-object.service';
import { ServerRecord } from '../store/server-record';

/** When each module was last downloaded, in local time. */
interface LastRefreshDates {
  salesRefreshDate?: string | null;
  timesheetRefreshDate?: string | null;
  serviceRefreshDate?: string | null;
  serviceFullSyncDate?: string | null;
  assetsLastRefreshDate?: string | null;
  stockLastRefreshDate?: string | null;
}

/** When each module was last downloaded. While this table is empty, nobody counts as logged in. */
@Injectable({ providedIn: 'root' })
export class LastRefreshDateService extends KeptObjectService<LastRefreshDates> {
  readonly DB_KEY = 'LastRefreshDate';

  private readonly dateTimeService = inject(DateTimeService);

  createObject(record: ServerRecord): LastRefreshDates {
    return record;
  }

  create(): LastRefreshDates {
    return {};
  }

  getLastRefreshDate(): Promise<LastRefreshDates | null> {
    return this.getIfReadable();
  }

  getFormattedLastSalesRefreshDate(): Promise<string | null> {
    return this.getFormatted('salesRefreshDate');
  }

  getFormattedLastTimesheetRefreshDate(): Promise<string | null> {
    return this.getFormatted('timesheetRefreshDate');
  }

  getFormattedLastServiceRefreshDate(): Promise<string | null> {
    return this.getFormatted('serviceRefreshDate');
  }

  getFormattedLastServiceFullSyncDate(): Promise<string | null> {
    return this.getFormatted('serviceFullSyncDate');
  }

  getFormattedLastAssetsRefreshDate(): Promise<string | null> {
    return this.getFormatted('assetsLastRefreshDate');
  }

  setSaleRefreshDate(date: string | null = this.getTimeStamp()): Promise<void> {
    return this.update({ salesRefreshDate: date });
  }

  setTimesheetRefreshDate(date: string | null = this.getTimeStamp()): Promise<void> {
    return this.update({ timesheetRefreshDate: date });
  }

  setServiceRefreshDate(date: string | null = this.getTimeStamp()): Promise<void> {
    return this.update({ serviceRefreshDate: date });
  }

  setServiceFullSyncDate(date: string | null = this.getTimeStamp()): Promise<void> {
    return this.update({ serviceFullSyncDate: date });
  }

  setAssetsRefreshDate(date: string | null = this.getTimeStamp()): Promise<void> {
    return this.update({ assetsLastRefreshDate: date });
  }

  setStockRefreshDate(date: string | null = this.getTimeStamp()): Promise<void> {
    return this.update({ stockLastRefreshDate: date });
  }

  getTimeWithoutZone(): string {
    return this.dateTimeService.format(undefined, 'YYYY-MM-DD HH:mm:ss');
  }

  /** The current time. Its time zone has hours alone, such as "+10". */
  getTimeStamp(): string {
    return this.dateTimeService.timeStamp().slice(0, -3);
  }

  /** The device's clock time, labelled GMT: the server takes such dates for its own local time. */
  private async getFormatted(module: keyof LastRefreshDates): Promise<string | null> {
    const date = (await this.getLastRefreshDate())?.[module];
    return date ? new Date(`${date.slice(0, 19).replace(' ', 'T')}Z`).toUTCString() : null;
  }
}
