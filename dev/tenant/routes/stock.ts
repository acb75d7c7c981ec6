import type { Routes } from '../call.ts';
import { list } from '../list.ts';
import { add, type ServerRecord } from '../sample/sample.ts';
import type { Tenant } from '../tenant.ts';
import { isFound, toPage } from './price-book.ts';

export const stockRoutes: Routes = {
  'GET storageDevices': call => list(call, call.tenant.state.storageDevices, 'always'),

  /** All of it, or what technicians browse on one device. */
  'GET stock': call => {
    const { stock } = call.tenant.state;
    const { storageDeviceID, search } = call.query;
    if (storageDeviceID === undefined) return list(call, stock, 'SharedInventory');
    const isThere = (item: ServerRecord) => !storageDeviceID || item['StorageDeviceID'] === Number(storageDeviceID);
    return toPage(
      call,
      stock.filter(item => isThere(item) && isFound(item, search)),
    );
  },
};

/** What a technician has used, as job cards report it. More than was there shows that somebody miscounted. */
export function takeFromStock(tenant: Tenant, materials: ServerRecord[]): void {
  for (const { ItemID, StorageID, Used } of materials) {
    const item = tenant.state.stock.find(
      ({ ID, StorageDeviceID }) => ID === ItemID && StorageDeviceID === Number(StorageID),
    );
    if (!item) continue;
    add(item, 'InStock', -Used);
    // Its id alone is that of the same item elsewhere, too.
    tenant.save([item], item);
  }
}
