import { Injectable } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { withSqlite } from '../../../testing/local-store';
import { DeviceKeyService } from '../device/device-key.service';
import { ServerRecord } from '../store/server-record';
import { SingleObjectTableService } from '../store/table.service';
import { OAuthDBAdapterService } from './oauth-db-adapter.service';
import { OAuthTokenDbService } from './oauth-token-db.service';

const EMPTY = { tokenType: '', accessToken: '', refreshToken: '', expiresAt: 0 };

@Injectable({ providedIn: 'root' })
class OlderTable extends SingleObjectTableService<ServerRecord> {
  readonly DB_KEY = 'OAuthToken';
  createObject = (record: ServerRecord) => record;
}

let table: OAuthTokenDbService;
let hasKey: boolean;

beforeEach(() => {
  hasKey = true;
  const deviceKeyService: Pick<DeviceKeyService, 'encrypt' | 'decrypt'> = {
    encrypt: async text => btoa(text),
    decrypt: async text => (hasKey ? atob(text) : undefined),
  };
  TestBed.configureTestingModule({
    providers: [withSqlite(), { provide: DeviceKeyService, useValue: deviceKeyService }],
  });
  table = TestBed.inject(OAuthTokenDbService);
});

const stored = () => table.getValues('record');

it('gives and keeps an empty record before any login', async () => {
  expect(await table.get()).toEqual(EMPTY);
  expect(await stored()).toHaveLength(1);
});

it('changes the given fields of the record alone, and stores nothing in the clear', async () => {
  await table.update({ accessToken: 'secret', refreshToken: 'first', password: 'secret' });
  await table.update({ refreshToken: 'second' });
  expect(await table.get()).toEqual({ ...EMPTY, accessToken: 'secret', refreshToken: 'second' });
  expect(String(await stored())).not.toContain('secret');
});

it('reads the plain record of an older version', async () => {
  const record = { ...EMPTY, accessToken: 'old' };
  await TestBed.inject(OlderTable).store(record);
  expect(await table.get()).toEqual(record);
});

it('gives an empty record when the key of the device is gone', async () => {
  await table.store({ ...EMPTY, accessToken: 'old' });
  hasKey = false;
  expect(await table.get()).toEqual(EMPTY);
});

it('tells a removed token from an empty one', async () => {
  const adapter = TestBed.inject(OAuthDBAdapterService);
  const read = () => firstValueFrom(adapter.get$('accessToken')).catch(error => error);
  expect(await read()).toBe('');
  await firstValueFrom(adapter.remove$('accessToken'));
  expect(await read()).toBe('e-007-007-006');
  await firstValueFrom(adapter.update$({ accessToken: 'new' }));
  expect(await read()).toBe('new');
});
