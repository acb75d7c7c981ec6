import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { containing } from '../../base/store/containing';
import { ServerRecord } from '../../base/store/server-record';
import { Column, QueryOptions } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { CatalogueItem } from './catalogue-item';
import { CatalogueItemWithImagesService } from './catalogue-item-with-images.service';
import { Pictured } from './item-images-table';

@Injectable({ providedIn: 'root' })
export class CatalogueItemService extends TableService<CatalogueItem> {
  readonly DB_KEY = 'CatalogueItems';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'archived', type: 'int', isIndex: true },
    { colName: 'parentGroupTarVEXId', type: 'int', isIndex: true },
    { colName: 'partName', type: 'text', isIndex: false },
    { colName: 'searchTerm', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  private readonly configService = inject(ConfigService);
  private readonly images = inject(CatalogueItemWithImagesService);

  createObject(record: ServerRecord): CatalogueItem {
    return new CatalogueItem(record);
  }

  setImage(item: Pictured): Promise<void> {
    return this.images.setImage(item);
  }

  /** Finds what a company may still sell. Without a text, that is everything. */
  async search(text: string, companyId: number, more: QueryOptions<CatalogueItem> = {}): Promise<CatalogueItem[]> {
    const isShared = await this.configService.isSharedCatalog();
    return this.get({
      ...more,
      filters: { ...more.filters, archived: false, ...(!isShared && { companyId }) },
      whereClauseCond: [
        ...(text ? [containing(['partName', 'searchTerm'], text)] : []),
        ...(more.whereClauseCond ?? []),
      ],
    });
  }
}
