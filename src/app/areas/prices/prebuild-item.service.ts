import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { containing } from '../../base/store/containing';
import { ServerRecord } from '../../base/store/server-record';
import { Column, Condition, QueryOptions } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Pictured } from './item-images-table';
import { PrebuildItem } from './prebuild-item';
import { PrebuildItemWithImagesService } from './prebuild-item-with-images.service';

/**
 * Leaves out service fees, which have a list of their own. A stored record that lacks `isServiceFee` is no service fee.
 */
export const NO_SERVICE_FEE: Condition = {
  where: "COALESCE(isServiceFee, '0') NOT IN ('1', 'true')",
  value: [],
  test: ({ isServiceFee }) => !isServiceFee,
};

@Injectable({ providedIn: 'root' })
export class PrebuildItemService extends TableService<PrebuildItem> {
  readonly DB_KEY = 'PrebuildItems';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'partName', type: 'text', isIndex: false },
    { colName: 'isServiceFee', type: 'text', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: true },
    { colName: 'parentGroupTarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  private readonly configService = inject(ConfigService);
  private readonly images = inject(PrebuildItemWithImagesService);

  createObject(record: ServerRecord): PrebuildItem {
    return new PrebuildItem(record);
  }

  setImage(item: Pictured): Promise<void> {
    return this.images.setImage(item);
  }

  /** Finds what a company may still sell. Without a text, that is everything. */
  async search(text: string, companyId: number, more: QueryOptions<PrebuildItem> = {}): Promise<PrebuildItem[]> {
    const isShared = await this.configService.isSharedCatalog();
    return this.get({
      ...more,
      filters: { ...more.filters, archived: false, ...(!isShared && { companyId }) },
      whereClauseCond: [...(text ? [containing(['partName'], text)] : []), ...(more.whereClauseCond ?? [])],
    });
  }

  async getServiceFees(companyId: number): Promise<PrebuildItem[]> {
    const isShared = await this.configService.isSharedDefaults();
    const filters = { archived: false, isServiceFee: true, ...(!isShared && { companyId }) };
    return this.get({ filters, sortBy: ['displayOrder', 'name'] });
  }

  /** The service fee that new customers of a company get, or 0. */
  async getDefaultServiceFee(companyId: number): Promise<number> {
    const isShared = await this.configService.isSharedDefaults();
    const fees = await this.get({ filters: { isServiceFee: true, companyId: isShared ? 0 : companyId } });
    return fees.find(({ defaultServiceFee }) => defaultServiceFee)?.defaultServiceFee ?? 0;
  }
}
