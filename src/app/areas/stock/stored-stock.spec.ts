import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { ConfigService } from '../../base/server/config.service';
import { ItemList } from '../../base/server/item-list';
import { MobileSecurityGroup } from '../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { StockItem } from './stock-item';
import { StockItemsService } from './stock-items.service';
import { StorageDevice } from './storage-device';
import { StorageDevicesService } from './storage-devices.service';
import { StoredStock } from './stored-stock';

const DEPOT = 1;
const VAN = 2;
const OTHER = 3;

describe('the stock on this device', () => {
  const rights = new MobileSecurityGroup();
  const isSharedInventory = vi.fn();

  beforeEach(async () => {
    rights.serviceGeneral.storageDeviceAccess = 0;
    isSharedInventory.mockReset().mockResolvedValue(false);
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: ConfigService, useValue: { isSharedInventory } },
        { provide: MobileSecurityGroupService, useValue: { getUserSecurityGroup: async () => rights } },
      ],
    });
    const device = (ID: number, Name: string, CompanyID: number) => ({ ID, Name, CompanyID });
    const item = (ID: number, StorageDeviceID: number, Name: string, PartNo: string, CompanyID = 0) => ({
      ID,
      StorageDeviceID,
      Name,
      PartNo,
      CompanyID,
    });
    await TestBed.inject(StorageDevicesService).updateAPIData(
      [device(DEPOT, 'Depot', 0), device(VAN, 'Van 2', 0), device(OTHER, 'Gas store', 9)],
      false,
      StorageDevice,
    );
    await TestBed.inject(StockItemsService).updateAPIData(
      [
        item(41, DEPOT, 'Ball valve 20 mm', 'BV-20'),
        item(42, DEPOT, 'Pipe clip', ''),
        item(41, VAN, 'Ball valve 20 mm', 'BV-20'),
        item(43, VAN, 'Gate valve', 'GV 1'),
        item(44, OTHER, 'Gas valve', '', 9),
      ],
      false,
      StockItem,
    );
  });

  const open = async () => {
    const list = TestBed.runInInjectionContext(() => new ItemList(new StoredStock(0)));
    await list.refresh();
    const shown = () => [
      ...(list.isSearching ? [] : list.level.groups.map(({ name }) => name)),
      ...list.level.items.map(({ name, storageDeviceId }) => `${name} in ${storageDeviceId}`),
    ];
    return { list, shown };
  };

  it('is searched as a whole from three letters on, and in an open storage device from the first', async () => {
    const { list, shown } = await open();
    await list.search('va');
    expect(shown()).toEqual(['Depot', 'Van 2']);
    await list.search('val');
    expect(shown()).toEqual(['Ball valve 20 mm in 1', 'Ball valve 20 mm in 2', 'Gate valve in 2']);
    await list.search('');
    await list.open(list.level.groups[1]);
    expect(shown()).toEqual(['Ball valve 20 mm in 2', 'Gate valve in 2']);
    await list.search('g');
    expect(shown()).toEqual(['Gate valve in 2']);
    await list.leave();
    expect(shown()).toEqual(['Depot', 'Van 2']);
  });

  it.each([
    ['a slip or two in nine characters', 'piqe klip', ['Pipe clip in 1']],
    ['none in three', 'klp', []],
    ['blanks and hyphens as they are', 'bv-20', ['Ball valve 20 mm in 1', 'Ball valve 20 mm in 2']],
    ['the best match first', 'gate valve', ['Gate valve in 2', 'Ball valve 20 mm in 1', 'Ball valve 20 mm in 2']],
  ])('is found with %s', async (_, term, found) => {
    const { list, shown } = await open();
    await list.search(term);
    expect(shown()).toEqual(found);
  });

  it('comes page by page, and so does what a search finds', async () => {
    const names = Array.from({ length: 120 }, (_, at) => `Clip ${at + 100}`);
    const clips = names.map((Name, ID) => ({ ID: ID + 1, Name, StorageDeviceID: VAN, CompanyID: 0 }));
    await TestBed.inject(StockItemsService).updateAPIData(clips, false, StockItem);
    const { list, shown } = await open();
    await list.open(list.level.groups[1]);
    for (const term of ['', 'clip']) {
      await list.search(term);
      expect([shown().length, list.level.count]).toEqual([50, 120]);
      expect(await list.turnTo(100)).toBe(true);
      expect([shown().length, shown()[0], list.level.count]).toEqual([20, 'Clip 200 in 2', 120]);
    }
    vi.spyOn(list.source, 'getItems').mockRejectedValue(new Error('locked'));
    expect([await list.turnTo(50), shown()[0]]).toEqual([false, 'Clip 200 in 2']);
  });

  it('includes the stock of other companies if they share it', async () => {
    isSharedInventory.mockResolvedValue(true);
    const { list, shown } = await open();
    expect(shown()).toEqual(['Depot', 'Van 2', 'Gas store']);
    await list.search('gas valve');
    expect(shown()[0]).toBe('Gas valve in 3');
  });

  it.each([
    ['only his own storage device', { id: VAN }, ['Van 2'], ['Ball valve 20 mm in 2', 'Gate valve in 2']],
    ['nothing without one', undefined, [], []],
  ])('offers a technician with limited access %s', async (_, storageDevice, devices, found) => {
    rights.serviceGeneral.storageDeviceAccess = 1;
    await TestBed.inject(UserService).update({ storageDevice });
    const { list, shown } = await open();
    expect(shown()).toEqual(devices);
    await list.search('valve');
    expect(shown()).toEqual(found);
  });
});
