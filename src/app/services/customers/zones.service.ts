import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { Zone } from './zone';

@Injectable({ providedIn: 'root' })
export class ZonesService extends TableService<Zone> {
  readonly DB_KEY = 'Zones';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): Zone {
    return new Zone(record);
  }
}
