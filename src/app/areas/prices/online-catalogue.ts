import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToastService } from '../../base/basics/toast.service';
import { NetworkService } from '../../base/device/network.service';
import { ItemGroup, ItemPage, ItemQuery, ItemSource } from '../../base/server/item-list';
import { ServerRecord } from '../../base/store/server-record';
import { CatalogItemApiService } from './catalog-item-api.service';

const A_PAGE = 60;
/** The number of levels on which there are groups. */
export const DEEPEST = 4;

export const pageAfter = (from: number): number => Math.floor(from / A_PAGE) + 1;

/**
 * Makes a page of a list from the rows of the server. Each row also says how many results there are in all, as a number
 * or as a list with that number.
 */
export const onlinePage = <Item>(rows: ServerRecord[], items: Item[]): ItemPage<Item> => ({
  items,
  hasMore: rows.length === A_PAGE,
  total: Number([rows[0]?.['totalCount'] ?? 0].flat()[0]),
});

/** The catalogue on the server: the items of each group, or what a search finds in the open group. */
export class OnlineCatalogue<Item> implements ItemSource<Item> {
  private readonly api = inject(CatalogItemApiService);
  private readonly networkService = inject(NetworkService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  constructor(
    private readonly companyId: number,
    private readonly toItem: (row: ServerRecord) => Item,
    /** Whether to load whole items, with their prices. */
    private readonly isWhole = false,
  ) {}

  isReachable(): Promise<boolean> {
    return this.networkService.ensureOnline();
  }

  async getGroups({ group, level }: ItemQuery<ItemGroup>) {
    if (level >= DEEPEST) return [];
    return (await this.api.downloadGroups(level, this.companyId, Number(group?.tarVEXId ?? 0))) as ItemGroup[] | null;
  }

  async getItems({ group, term, from }: ItemQuery<ItemGroup>) {
    const groupId = Number(group?.tarVEXId ?? 0) || '';
    const rows = await this.api.downloadItems(groupId, pageAfter(from), this.companyId, term, this.isWhole);
    if (!Array.isArray(rows)) return rows;
    if (from && !rows.length)
      void this.toastService.presentToast(this.translate.instant('No more catalogs available.'));
    return onlinePage(rows, rows.map(this.toItem));
  }
}
