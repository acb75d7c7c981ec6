import { inject } from '@angular/core';
import { NetworkService } from '../../base/device/network.service';
import { ItemGroup, ItemQuery, ItemSource } from '../../base/server/item-list';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { DEEPEST, onlinePage, pageAfter } from '../prices/online-catalogue';
import { ITEM_TYPE_CATALOGUE, ITEM_TYPE_PREBUILD, ITEM_TYPE_SERVICE_FEE, ITEM_TYPE_STOCK } from '../projects/item-type';
import { OnlineItem } from './online-item';
import { StockItem } from './stock-item';
import { OnlineList, StockItemService } from './stock-item.service';

/** The items that the server lists, from the price book or from stock, with what is chosen of each. */
export class OnlineItems implements ItemSource<OnlineItem> {
  readonly keepsLevels = true;

  private readonly networkService = inject(NetworkService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly stockItemService = inject(StockItemService);
  private readonly userService = inject(UserService);

  /**
   * All service fees, once they are loaded. The server sends them as a single page, so a search in them needs no
   * network.
   */
  private serviceFees?: OnlineItem[];

  constructor(private readonly list: OnlineList) {}

  async isReachable(): Promise<boolean> {
    return !!this.serviceFees || this.networkService.ensureOnline();
  }

  async getGroups({ group, level }: ItemQuery<ItemGroup>) {
    const { type } = this.list;
    const hasNone = type === ITEM_TYPE_SERVICE_FEE || (type === ITEM_TYPE_STOCK && level > 0) || level >= DEEPEST;
    if (hasNone || this.stockItemService.isFromPO) return [];
    const rows = await this.stockItemService.downloadGroups(this.list, level, Number(group?.tarVEXId ?? 0));
    if (!Array.isArray(rows)) return rows;
    const groups = rows.map(row => this.toGroup(row));
    return type === ITEM_TYPE_STOCK ? this.ownDevices(groups) : groups;
  }

  async getItems({ group, level, term, from }: ItemQuery<ItemGroup>) {
    const { type } = this.list;
    if (type === ITEM_TYPE_SERVICE_FEE) return this.getServiceFees(term);
    // Pre-builds and stock have only groups at the top. A search covers what is in these groups.
    if (!level && !term && (type === ITEM_TYPE_PREBUILD || type === ITEM_TYPE_STOCK)) return { items: [] };
    const groupId = Number(group?.tarVEXId ?? 0);
    const rows = await this.stockItemService.downloadItems(this.list, groupId, pageAfter(from), term);
    return Array.isArray(rows) ? onlinePage(rows, this.toItems(rows)) : rows;
  }

  private async getServiceFees(term: string) {
    if (!this.serviceFees) {
      const rows = await this.stockItemService.downloadItems(this.list);
      if (!Array.isArray(rows)) return rows;
      this.serviceFees = this.toItems(rows);
    }
    const items = this.serviceFees.filter(({ name }) => name.toLowerCase().includes(term.toLowerCase()));
    return { items, total: items.length };
  }

  private toItems(rows: ServerRecord[]): OnlineItem[] {
    const { type } = this.list;
    return this.stockItemService.hold(
      rows.map(row =>
        type === ITEM_TYPE_STOCK ? fromServer(StockItem, row) : this.stockItemService.convertDataToItemObj(type, row),
      ),
    );
  }

  private toGroup(row: ServerRecord): ItemGroup {
    const { type } = this.list;
    if (type === ITEM_TYPE_CATALOGUE) return { tarVEXId: row['tarVEXId'], name: row['name'] };
    return { tarVEXId: type === ITEM_TYPE_STOCK ? row['ID'] : row['Id'], name: row['Name'] };
  }

  /** Leaves only the technician's own storage device, if he may use no other. */
  private async ownDevices(devices: ItemGroup[]): Promise<ItemGroup[]> {
    const { serviceGeneral } = await this.securityGroupService.getUserSecurityGroup();
    const own = await this.userService.getStorageDevice();
    return serviceGeneral.storageDeviceAccess && own?.id
      ? devices.filter(({ tarVEXId }) => tarVEXId === own.id)
      : devices;
  }
}
