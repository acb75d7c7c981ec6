import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { CatalogueGroup } from './catalogue-group';

@Injectable({ providedIn: 'root' })
export class CatalogueGroupService extends TableService<CatalogueGroup> {
  readonly DB_KEY = 'CatalogueGroups';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): CatalogueGroup {
    return new CatalogueGroup({ ...record, type: 'catalogue' });
  }
}
