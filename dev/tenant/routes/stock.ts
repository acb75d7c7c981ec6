import type { Routes } from '../call.ts';
import { browsedPage, isFound, list } from '../list.ts';
import type { ServerRecord } from '../records.ts';

export const stockRoutes: Routes = {
  'GET storageDevices': call => list(call, call.tenant.state.storageDevices, 'always'),

  /** All stock, or the page that a technician browses on one storage device. */
  'GET stock': call => {
    const { stock } = call.tenant.state;
    const { storageDeviceID, search } = call.query;
    if (storageDeviceID === undefined) return list(call, stock, 'SharedInventory');
    const isThere = (item: ServerRecord) => !storageDeviceID || item['StorageDeviceID'] === Number(storageDeviceID);
    return browsedPage(
      call,
      stock.filter(item => isThere(item) && isFound(item, search)),
    );
  },
};
