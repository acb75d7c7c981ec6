import { Injectable } from '@angular/core';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column, QueryOptions } from '../../base/store/table-types';
import { StorageDevice } from './storage-device';

/**
 * The storage devices, which are kept in memory. Filters therefore compare the fields of the devices, not the columns
 * of the table.
 */
@Injectable({ providedIn: 'root' })
export class StorageDevicesService extends KeptTableService<StorageDevice> {
  readonly DB_KEY = 'StorageDevices-Sevice';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): StorageDevice {
    return new StorageDevice(record);
  }

  override get(options: QueryOptions<StorageDevice> & { returnFirst: true }): Promise<StorageDevice | undefined>;
  override get(options?: QueryOptions<StorageDevice>): Promise<StorageDevice[]>;
  override async get(options: QueryOptions<StorageDevice> = {}): Promise<StorageDevice[] | StorageDevice | undefined> {
    const filters = Object.entries(options.filters ?? {});
    const devices: ServerRecord[] = await this.loadData();
    const found = devices.filter(device => filters.every(([field, value]) => device[field] === value));
    return (options.returnFirst ? found[0] : found) as StorageDevice[] | StorageDevice | undefined;
  }
}
