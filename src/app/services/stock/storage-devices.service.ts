import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { StorageDevice } from './storage-device';

@Injectable({ providedIn: 'root' })
export class StorageDevicesService extends TableService<StorageDevice> {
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
}
