import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { AssetType } from './asset-type';

@Injectable({ providedIn: 'root' })
export class AssetTypeDBService extends TableService<AssetType> {
  readonly DB_KEY = 'Asset-Types';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'name', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): AssetType {
    return new AssetType(record);
  }
}
