import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { withSqlite } from '../../../testing/local-store';
import { AssetType } from '../../areas/assets/asset-type';
import { AssetTypeDBService } from '../../areas/assets/asset-type-db.service';
import { NetworkService } from '../../base/device/network.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { AssetTypeNamePipe } from './asset-type-name.pipe';

it.each([
  ['offline', false, ['Pump', '', '']],
  ['online, where it downloads the missing ones once', true, ['Pump', 'Boiler', '']],
])('names the type of an asset %s', async (_, isOnline, names) => {
  const storeAssignedData = vi.fn(() => TestBed.inject(AssetTypeDBService).store([type(1, 'Pump'), type(2, 'Boiler')]));
  TestBed.configureTestingModule({
    providers: [
      AssetTypeNamePipe,
      withSqlite(),
      { provide: NetworkService, useValue: { isOnline$: of(isOnline) } },
      { provide: AssignedDataAPIService, useValue: { storeAssignedData } },
    ],
  });
  await TestBed.inject(AssetTypeDBService).store(type(1, 'Pump'));
  const pipe = TestBed.inject(AssetTypeNamePipe);
  expect(await Promise.all([1, 2, 3].map(id => pipe.transform(id, 0)))).toEqual(names);
  expect(storeAssignedData).toHaveBeenCalledTimes(Number(isOnline));
});

const type = (tarVEXId: number, name: string) => Object.assign(new AssetType(), { tarVEXId, name });
