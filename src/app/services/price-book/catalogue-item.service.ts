/*
 * Describes the table of catalogue items, with search and filter columns beside the record, and
 * builds a CatalogueItem from a record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { CatalogueItem } from './catalogue-item';

@Injectable({ providedIn: 'root' })
export class CatalogueItemService extends TableService<CatalogueItem> {
  readonly DB_KEY = 'CatalogueItems';
  /**
   * Apart from `record`, the columns bear the field names of CatalogueItem, not the server's:
   * ParentGroupId is `parentGroupTarVEXId` here. `partName` has no server name, as the item joins
   * it itself.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: true },
    { colName: 'parentGroupTarVEXId', type: 'int', isIndex: true },
    { colName: 'partName', type: 'text', isIndex: false },
    { colName: 'searchTerm', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): CatalogueItem {
    return new CatalogueItem(record);
  }
}
