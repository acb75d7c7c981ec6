import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { CostCenterAsset } from './cost-center-asset';

@Injectable({ providedIn: 'root' })
export class CostCenterAssetsDBService extends TableService<CostCenterAsset> {
  readonly DB_KEY = 'CostCenterAssets';
  override readonly SKIP_COL_UPDATE = ['id', 'assetLocalID'];
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'assetLocalID', type: 'text', isIndex: false },
    { colName: 'assetID', type: 'int', isIndex: true },
    { colName: 'costcenterID', type: 'int', isIndex: true },
    { colName: 'projectID', type: 'int', isIndex: false },
    { colName: 'isQuote', type: 'int', isIndex: false },
    { colName: 'testResult', type: 'int', isIndex: false },
    { colName: 'assetTypeID', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'walkOrder', type: 'int', isIndex: false },
    { colName: 'fields', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'projectLastDate', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): CostCenterAsset {
    return new CostCenterAsset(record);
  }
}
