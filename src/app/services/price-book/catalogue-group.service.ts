/*
 * Describes the table of catalogue groups and builds each group from a server record, marking it
 * as a catalogue one on the way.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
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
    // `type` comes after the spread, so it replaces a `type` already in the record, and the copy
    // leaves the caller's record as it was.
    return new CatalogueGroup({ ...record, type: 'catalogue' });
  }
}
