/*
 * Describes the table of pricing tiers and builds a PricingTier from a record.
 */
import { Injectable } from '@angular/core';
import { ServerRecord } from '../store/server-record';
import { TableService } from '../store/table.service';
import { Column } from '../store/table-types';
import { PricingTier } from './pricing-tier';

@Injectable({ providedIn: 'root' })
export class PricingTiersService extends TableService<PricingTier> {
  readonly DB_KEY = 'PricingTiers';
  /**
   * The state column is `isArchived` here, but `archived` in the tables of tax codes and catalogue
   * items, so conditions can't be shared between them as they stand. None of the columns is
   * indexed.
   */
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'isDefault', type: 'int', isIndex: false },
    { colName: 'isArchived', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  createObject(record: ServerRecord): PricingTier {
    return new PricingTier(record);
  }
}
