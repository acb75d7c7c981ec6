import { inject } from '@angular/core';
import { environment } from '../../../environments/environment';
import { ConfigService } from '../../base/server/config.service';
import { ItemPage, ItemQuery, ItemSource, pageOf } from '../../base/server/item-list';
import { ServerRecord } from '../../base/store/server-record';
import { sortedBy } from '../../base/store/sorted-by';
import { ResultPage, Value } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { CatalogueGroup } from './catalogue-group';
import { CatalogueItem } from './catalogue-item';
import { PrebuildItem } from './prebuild-item';

/** A table of items that can be searched as a whole. */
type ItemTable<Item extends object> = TableService<Item> & {
  search(text: string, companyId: number, page?: ResultPage): Promise<Item[]>;
};

/** The catalogue or the pre-builds as this device holds them, by their groups. */
export class StoredItems<Item extends CatalogueItem | PrebuildItem> implements ItemSource<Item, CatalogueGroup> {
  readonly isQuick = true;

  private readonly configService = inject(ConfigService);

  private groups?: CatalogueGroup[];
  /** Of the group that was read last. */
  private level?: { id: number; records: ServerRecord[] };

  constructor(
    private readonly groupTable: TableService<CatalogueGroup>,
    private readonly itemTable: ItemTable<Item>,
    private readonly companyId: number,
  ) {}

  async getGroups({ group }: ItemQuery<CatalogueGroup>): Promise<CatalogueGroup[]> {
    this.groups ??= sortedBy(await this.groupTable.get({ filters: await this.getFilters() }), [
      'displayOrder',
      'name',
      'tarVEXId',
    ]);
    const id = group?.tarVEXId ?? 0;
    return this.groups.filter(({ parentTarVEXId }) => parentTarVEXId === id);
  }

  /** A search at the top finds whatever the table holds, in a group only what lies right there. */
  async getItems({ group, term, from }: ItemQuery<CatalogueGroup>): Promise<ItemPage<Item>> {
    if (!term || group) {
      const records = await this.getLevel(group?.tarVEXId ?? 0);
      const page = pageOf(term ? records.filter(record => isFound(record, term.toLowerCase())) : records, from);
      return { ...page, items: page.items.map(record => this.itemTable.createObject(record)) };
    }
    const size = environment.INFINITE_SCROLLING_SIZE;
    const found = await this.itemTable.search(term, this.companyId, { offSet: from, limit: size + 1 });
    return { items: found.slice(0, size), hasMore: found.length > size };
  }

  /** Thousands of items take long to make: only those that show are more than their records. */
  private async getLevel(id: number): Promise<ServerRecord[]> {
    if (this.level?.id !== id) {
      const filters = { ...(await this.getFilters()), parentGroupTarVEXId: id };
      const records = await this.itemTable.getRecordsBySqlQuery({ filters });
      // Service fees have a list of their own.
      const listed = records.filter(({ isServiceFee }) => !isServiceFee);
      this.level = { id, records: sortedBy(listed, ['displayOrder', 'name']) };
    }
    return this.level.records;
  }

  private async getFilters(): Promise<Record<string, Value>> {
    const isShared = await this.configService.isSharedCatalog();
    return { archived: false, ...(!isShared && { companyId: this.companyId }) };
  }
}

const isFound = ({ name, partNo, searchTerm = '' }: ServerRecord, text: string): boolean =>
  [name, partNo, searchTerm].some(part => part.toLowerCase().includes(text));
