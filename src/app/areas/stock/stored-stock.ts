import { inject } from '@angular/core';
import Fuse from 'fuse.js';
import { ErrorService } from '../../base/basics/error.service';
import { ConfigService } from '../../base/server/config.service';
import { ItemGroup, ItemPage, ItemQuery, ItemSource } from '../../base/server/item-list';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { StockItem } from './stock-item';
import { StockItemsService } from './stock-items.service';
import { StorageDevicesService } from './storage-devices.service';

/** Of ten characters three may be wrong, wherever they stand. */
const MATCHING = {
  threshold: 0.3,
  ignoreLocation: true,
  // Short names are no better matches than long ones.
  ignoreFieldNorm: true,
  keys: [{ name: 'text', getFn: ({ name, partNo, searchTerm }: StockItem) => [name, partNo, searchTerm].join(' ') }],
};

/** What lies in the storage devices, as this device knows it. At the top a search goes through all of them. */
export class StoredStock implements ItemSource<StockItem> {
  readonly isQuick = true;
  readonly filtersGroups = true;

  private readonly configService = inject(ConfigService);
  private readonly errorService = inject(ErrorService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly stockItemsService = inject(StockItemsService);
  private readonly storageDevicesService = inject(StorageDevicesService);
  private readonly userService = inject(UserService);

  /** Those that the technician may take from, once they are read. */
  devices?: ItemGroup[];
  /** By the ids of several devices. */
  deviceNames: Record<string, string> = {};

  /** What was read last: a search goes through it with each letter. */
  private stock?: { deviceId?: number | string; items: StockItem[]; index: Fuse<StockItem> };

  constructor(private readonly companyId: number) {}

  async getGroups({ group }: ItemQuery<ItemGroup>): Promise<ItemGroup[]> {
    return group ? [] : (this.devices ??= await this.readDevices());
  }

  async getItems({ group, term }: ItemQuery<ItemGroup>): Promise<ItemPage<StockItem>> {
    if (!group && !term) return { items: [] };
    const { items, index } = await this.readStock(group?.tarVEXId);
    return { items: term ? index.search(term).map(({ item }) => item) : items };
  }

  private async readDevices(): Promise<ItemGroup[]> {
    const ownId = await this.getOnlyDevice();
    const filters = { ...(await this.ofCompany()), ...(ownId !== undefined && { tarVEXId: ownId }) };
    const devices = await this.storageDevicesService.get({ filters });
    if (devices.length > 1)
      this.deviceNames = Object.fromEntries(devices.map(({ tarVEXId, name }) => [tarVEXId, name]));
    return devices.map(({ tarVEXId, name }) => ({ tarVEXId: tarVEXId!, name }));
  }

  private async readStock(deviceId?: number | string): Promise<{ items: StockItem[]; index: Fuse<StockItem> }> {
    if (!this.stock || this.stock.deviceId !== deviceId) {
      const storageDeviceId = deviceId ?? (await this.getOnlyDevice());
      const filters = { ...(await this.ofCompany()), ...(storageDeviceId !== undefined && { storageDeviceId }) };
      try {
        const items = await this.stockItemsService.get({ filters });
        this.stock = { deviceId, items, index: new Fuse(items, MATCHING) };
      } catch (error) {
        this.errorService.throw(this.errorService.errors.stockPageStockItemsSearchGenericError, { error, filters });
        throw error;
      }
    }
    return this.stock;
  }

  /** Of a technician who may use no other. Where he has none, nothing is found. */
  private async getOnlyDevice(): Promise<number | undefined> {
    const { serviceGeneral } = await this.securityGroupService.getUserSecurityGroup();
    if (!serviceGeneral.storageDeviceAccess) return undefined;
    return (await this.userService.getStorageDevice())?.id ?? -1;
  }

  private async ofCompany(): Promise<{ companyId?: number }> {
    return (await this.configService.isSharedInventory()) ? {} : { companyId: this.companyId };
  }
}
