import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { PricingTier } from './pricing-tier';

@Injectable({ providedIn: 'root' })
export class PricingTiersService extends TableService<PricingTier> {
  readonly DB_KEY = 'PricingTiers';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'isDefault', type: 'int', isIndex: false },
    { colName: 'isArchived', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  private readonly configService = inject(ConfigService);

  createObject(record: ServerRecord): PricingTier {
    return new PricingTier(record);
  }

  /** The default tiers of a company, or those of all companies if they share the catalogue. */
  async getDefaultPricingTiers(companyId?: number): Promise<PricingTier[]> {
    const isEveryones = !companyId || (await this.configService.isSharedCatalog());
    return this.get({ filters: { isDefault: true, isArchived: false, ...(!isEveryones && { companyId }) } });
  }
}
