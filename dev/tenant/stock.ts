import { add, type ServerRecord } from './records.ts';
import type { Tenant } from './tenant.ts';

/**
 * Takes from the stock what a job card reports as used. The stock may fall below zero, which shows that somebody has
 * miscounted.
 */
export function takeFromStock(tenant: Tenant, materials: ServerRecord[]): void {
  for (const { ItemID, StorageID, Used } of materials) {
    const item = tenant.state.stock.find(
      ({ ID, StorageDeviceID }) => ID === ItemID && StorageDeviceID === Number(StorageID),
    );
    if (!item) continue;
    add(item, 'InStock', -Used);
    // Saves only this record, because the same item on another storage device has the same id.
    tenant.save([item], item);
  }
}

/** Adds the goods of a received order to the stock. A storage device gets a record for an item that is new there. */
export function putIntoStock(tenant: Tenant, items: ServerRecord[]): void {
  const { catalogue, stock } = tenant.state;
  for (const { tarVEXId, storageId, qty } of items) {
    const known = stock.find(({ ID, StorageDeviceID }) => ID === tarVEXId && StorageDeviceID === Number(storageId));
    const { Name, PartNo, SearchTerm, CompanyId = 0 } = catalogue.find(({ Id }) => Id === tarVEXId) ?? {};
    const item = known ?? {
      ID: tarVEXId,
      Name,
      PartNo,
      SearchTerm,
      IsImageAvailable: false,
      InStock: 0,
      StorageDeviceID: Number(storageId),
      CompanyID: CompanyId,
    };
    if (!known) stock.push(item);
    add(item, 'InStock', qty);
    tenant.save([item], item);
  }
}
