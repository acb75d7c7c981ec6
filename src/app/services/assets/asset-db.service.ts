import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { Asset } from './asset';

@Injectable({ providedIn: 'root' })
export class AssetDBService extends TableService<Asset> {
  readonly DB_KEY = 'Assets';
  override readonly SKIP_COL_UPDATE = ['id'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'locationID', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'assetTypeID', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'walkOrder', type: 'int', isIndex: false },
    { colName: 'lastTestDate', type: 'text', isIndex: false },
    { colName: 'fields', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Asset {
    return new Asset(record);
  }
}
