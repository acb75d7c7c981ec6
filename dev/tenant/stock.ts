import { add, type ServerRecord } from './records.ts';
import type { Tenant } from './tenant.ts';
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
