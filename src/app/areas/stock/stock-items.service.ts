import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { StockItem } from './stock-item';

/** The stock that is stored on this device. `StockItemService` has the items that the server lists. */
@Injectable({ providedIn: 'root' })
export class StockItemsService extends TableService<StockItem> {
  readonly DB_KEY = 'StockItems-Sevice';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'storageDeviceId', type: 'int', isIndex: true },
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: true },
    { colName: 'name', type: 'text', isIndex: false },
    { colName: 'partNo', type: 'text', isIndex: false },
    { colName: 'searchTerm', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];
  override readonly SERVER_KEYS = ['tarVEXId', 'storageDeviceId', 'companyId'];

  createObject(record: ServerRecord): StockItem {
    return new StockItem(record);
  }
}
