import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { Site } from './site';

@Injectable({ providedIn: 'root' })
export class SitesService extends TableService<Site> {
  readonly DB_KEY = 'Sites';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'newCustomerId', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'clientIds', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Site {
    return new Site(record);
  }
}
