import { inject } from '@angular/core';
import { environment } from '../../../environments/environment';
import { ConfigService } from '../../base/server/config.service';
import { ItemPage, ItemQuery, ItemSource } from '../../base/server/item-list';
import { fieldOrder } from '../../base/store/query-in-memory';
import { sortedBy } from '../../base/store/sorted-by';
import { Condition, QueryOptions } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { CatalogueGroup } from './catalogue-group';

/** A table with a search that covers the items of all groups. */
interface ItemTable<Item> {
  search(text: string, companyId: number, more?: QueryOptions<Item>): Promise<Item[]>;
}

const A_PAGE = environment.INFINITE_SCROLLING_SIZE;
const ORDER = fieldOrder('displayOrder', 'name');

/** The catalogue or the pre-builds as this device holds them, by their groups. Each page is read when it comes into view. */
export class StoredItems<Item> implements ItemSource<Item, CatalogueGroup> {
  readonly isQuick = true;

  private readonly configService = inject(ConfigService);

  private groups?: CatalogueGroup[];

  /** `listed` limits which items show in a group. A search at the top finds the others, too. */
  constructor(
    private readonly groupTable: TableService<CatalogueGroup>,
    private readonly itemTable: ItemTable<Item>,
    private readonly companyId: number,
    private readonly listed: Condition[] = [],
  ) {}

  async getGroups({ group }: ItemQuery<CatalogueGroup>): Promise<CatalogueGroup[]> {
    this.groups ??= await this.readGroups();
    const id = group?.tarVEXId ?? 0;
    return this.groups.filter(({ parentTarVEXId }) => parentTarVEXId === id);
  }

  /** A search at the top covers the whole table, a search in a group only the items directly in it. */
  async getItems({ group, term, from }: ItemQuery<CatalogueGroup>): Promise<ItemPage<Item>> {
    const level = {
      filters: { parentGroupTarVEXId: group?.tarVEXId ?? 0 },
      whereClauseCond: this.listed,
      orderBy: ORDER,
    };
    const found = await this.itemTable.search(term, this.companyId, {
      ...((group || !term) && level),
      offSet: from,
      limit: A_PAGE + 1,
    });
    return { items: found.slice(0, A_PAGE), hasMore: found.length > A_PAGE };
  }

  private async readGroups(): Promise<CatalogueGroup[]> {
    const isShared = await this.configService.isSharedCatalog();
    const { companyId } = this;
    const groups = await this.groupTable.get({ filters: { archived: false, ...(!isShared && { companyId }) } });
    return sortedBy(groups, ['displayOrder', 'name', 'tarVEXId']);
  }
}
