import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column, QueryOptions } from '../store/table-types';
import { StorageDevice } from './storage-device';

/** A handful of records, kept in memory. Filters compare their fields, not the columns. */
@Injectable({ providedIn: 'root' })
export class StorageDevicesService extends TableService<StorageDevice> {
  readonly DB_KEY = 'StorageDevices-Sevice';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  private kept?: Promise<StorageDevice[]>;

  createObject(record: ServerRecord): StorageDevice {
    return new StorageDevice(record);
  }

  override get(options: QueryOptions<StorageDevice> & { returnFirst: true }): Promise<StorageDevice | undefined>;
  override get(options?: QueryOptions<StorageDevice>): Promise<StorageDevice[]>;
  override async get({ filters = {}, returnFirst }: QueryOptions<StorageDevice> = {}): Promise<
    StorageDevice[] | StorageDevice | undefined
  > {
    const found = (await this.loadData()).filter((device: ServerRecord) =>
      Object.entries(filters).every(([field, value]) => device[field] === value),
    );
    return returnFirst ? found[0] : found;
  }

  override resetCachedData(): void {
    super.resetCachedData();
    this.kept = undefined;
  }

  /** An empty table is read again: its download may be under way. */
  private async loadData(): Promise<StorageDevice[]> {
    const reading = (this.kept ??= super.get());
    try {
      const devices = await reading;
      if (devices.length) return devices;
    } catch (error) {
      this.logService.err('loadData() super.get() in storage-device service', error);
    }
    if (this.kept === reading) this.kept = undefined;
    return [];
  }
}
