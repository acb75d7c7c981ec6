import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { StockItem } from './stock-item';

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
