import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { StorageDevice } from './storage-device';
import { StorageDevicesService } from './storage-devices.service';

it('the storage devices stay in memory until a download brings others', async () => {
  TestBed.configureTestingModule({ providers: [withSqlite()] });
  const devices = TestBed.inject(StorageDevicesService);
  const download = (...ids: number[]) =>
    devices.updateAPIData(
      ids.map(ID => ({ ID, IsDefault: ID > 1, CompanyID: ID % 2 })),
      false,
      StorageDevice,
    );
  const find = async (filters?: Record<string, number | string | boolean>) =>
    (await devices.get({ filters })).map(({ tarVEXId }) => tarVEXId);

  expect(await find()).toEqual([]);
  await download(1, 2, 3);
  const reads = vi.spyOn(devices.dbService, 'select');
  expect(await find()).toEqual([1, 2, 3]);
  expect(await find({ isDefault: true, companyId: 1 })).toEqual([3]);
  expect(await find({ tarVEXId: '3' })).toEqual([]);
  expect(await devices.getBytarVEXId(2)).toMatchObject({ tarVEXId: 2 });
  expect(reads).toHaveBeenCalledOnce();

  await download(4);
  expect(await find()).toEqual([4]);
  reads.mockRejectedValue('The disk is gone');
  await devices.delete();
  expect(await find()).toEqual([]);
});
