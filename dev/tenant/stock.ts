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

/** What an order has brought. An item may be new where it lies. */
export function putIntoStock(tenant: Tenant, items: ServerRecord[]): void {
  const { catalogue, stock } = tenant.state;
  for (const { tarVEXId, storageId, qty } of items) {
    const known = stock.find(({ ID, StorageDeviceID }) => ID === tarVEXId && StorageDeviceID === Number(storageId));
    const { Name, PartNo, SearchTerm, CompanyId = 0 } = catalogue.find(({ Id }) => Id === tarVEXId) ?? {};
    const item = known ?? {
      ...{ ID: tarVEXId, Name, PartNo, SearchTerm, IsImageAvailable: false },
      ...{ InStock: 0, StorageDeviceID: Number(storageId), CompanyID: CompanyId },
    };
    if (!known) stock.push(item);
    add(item, 'InStock', qty);
    tenant.save([item], item);
  }
}
