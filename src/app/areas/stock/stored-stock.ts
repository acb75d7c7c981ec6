import { inject } from '@angular/core';
import { environment } from '../../../environments/environment';
import { ErrorService } from '../../base/basics/error.service';
import { ConfigService } from '../../base/server/config.service';
import { ItemGroup, ItemPage, ItemQuery, ItemSource } from '../../base/server/item-list';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { StockItem } from './stock-item';
import { StockItemsService } from './stock-items.service';
import { StockSearchService } from './stock-search.service';
import { StorageDevicesService } from './storage-devices.service';

const A_PAGE = environment.INFINITE_SCROLLING_SIZE;

/**
 * The stock as this phone has stored it, grouped by storage device. At the top, a search covers all storage devices.
 */
export class StoredStock implements ItemSource<StockItem> {
  readonly isQuick = true;
  readonly filtersGroups = true;

  private readonly configService = inject(ConfigService);
  private readonly errorService = inject(ErrorService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly stockItemsService = inject(StockItemsService);
  private readonly stockSearch = inject(StockSearchService);
  private readonly storageDevicesService = inject(StorageDevicesService);
  private readonly userService = inject(UserService);

  /** The storage devices that the technician may take from, once they are read. */
  devices?: ItemGroup[];
  /** The names of the storage devices, by their ids. Empty if there is only one. */
  deviceNames: Record<string, string> = {};

  constructor(private readonly companyId: number) {}

  async getGroups({ group }: ItemQuery<ItemGroup>): Promise<ItemGroup[]> {
    return group ? [] : (this.devices ??= await this.readDevices());
  }

  /** Only the page that shows is read: a store room holds thousands of items. */
  async getItems({ group, term, from }: ItemQuery<ItemGroup>): Promise<ItemPage<StockItem>> {
    if (!group && !term) return { items: [] };
    const storageDeviceId = group?.tarVEXId ?? (await this.getOnlyDevice());
    const filters = { ...(await this.ofCompany()), ...(storageDeviceId !== undefined && { storageDeviceId }) };
    try {
      if (term) {
        const found = await this.stockSearch.find(term, filters);
        return { items: await this.stockSearch.read(found.slice(from, from + A_PAGE), filters), count: found.length };
      }
      const [items, count] = await Promise.all([
        this.stockItemsService.get({ filters, offSet: from, limit: A_PAGE }),
        this.stockItemsService.getCount({ filters }),
      ]);
      return { items, count };
    } catch (error) {
      this.errorService.throw(this.errorService.errors.stockPageStockItemsSearchGenericError, { error, filters });
      throw error;
    }
  }

  private async readDevices(): Promise<ItemGroup[]> {
    const ownId = await this.getOnlyDevice();
    const filters = { ...(await this.ofCompany()), ...(ownId !== undefined && { tarVEXId: ownId }) };
    const devices = await this.storageDevicesService.get({ filters });
    if (devices.length > 1)
      this.deviceNames = Object.fromEntries(devices.map(({ tarVEXId, name }) => [tarVEXId, name]));
    return devices.map(({ tarVEXId, name }) => ({ tarVEXId: tarVEXId!, name }));
  }

  /** The technician's own storage device, if he may use no other. If he has none, this is -1, and nothing is found. */
  private async getOnlyDevice(): Promise<number | undefined> {
    const { serviceGeneral } = await this.securityGroupService.getUserSecurityGroup();
    if (!serviceGeneral.storageDeviceAccess) return undefined;
    return (await this.userService.getStorageDevice())?.id ?? -1;
  }

  private async ofCompany(): Promise<{ companyId?: number }> {
    return (await this.configService.isSharedInventory()) ? {} : { companyId: this.companyId };
  }
}
