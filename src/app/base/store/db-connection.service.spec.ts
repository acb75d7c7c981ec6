import { TestBed } from '@angular/core/testing';
import { CapacitorSQLitePlugin, SQLiteConnection } from '@capacitor-community/sqlite';
import { firstValueFrom } from 'rxjs';
import { SqlitePlugin } from '../../../../dev/phone/sqlite';
import { onPhone } from '../../../testing/phone';
import { DBConnectionService, SQLITE } from './db-connection.service';

describe('the connection', () => {
  const service = (plugin: SqlitePlugin) => {
    TestBed.resetTestingModule();
    const sqlite = new SQLiteConnection(plugin as unknown as CapacitorSQLitePlugin);
    TestBed.configureTestingModule({ providers: [{ provide: SQLITE, useValue: sqlite }] });
    return TestBed.inject(DBConnectionService);
  };

  it('opens once, and again after the web view was loaded anew', async () => {
    onPhone();
    const plugin = new SqlitePlugin();
    const first = service(plugin);
    await firstValueFrom(first.migrateOlderStore$());
    const connection = await firstValueFrom(first.connectdb$());
    expect(first.dbRef).toBe(connection);
    expect(await firstValueFrom(first.connectdb$())).toBe(connection);

    const reloaded = await firstValueFrom(service(plugin).connectdb$());
    expect(await reloaded.query('SELECT 1 AS one')).toEqual({ values: [{ one: 1 }] });
  });

  it('is not there in a plain browser', async () => {
    const browser = service(new SqlitePlugin());
    await expect(firstValueFrom(browser.connectdb$())).rejects.toThrow('NotNativePlatform - Sqlite.connectdb$');
    expect(browser.dbRef).toBeUndefined();
  });
});
