import type { SQLInputValue } from 'node:sqlite';
import { Provider } from '@angular/core';
import { CapacitorSQLitePlugin, SQLiteConnection, SQLiteDBConnection } from '@capacitor-community/sqlite';
import { SqlitePlugin } from '../../dev/phone/sqlite';
import { DBConnectionService, SQLITE } from '../app/base/store/db-connection.service';
import { KeyValueStorageService } from '../app/base/store/key-value-storage.service';

/** The local store of a phone: its SQLite plugin over a database in memory, opened already. */
export function withSqlite(plugin = new SqlitePlugin()): Provider[] {
  const sqlite = plugin as unknown as CapacitorSQLitePlugin;
  return [
    { provide: SQLITE, useValue: new SQLiteConnection(sqlite) },
    {
      provide: DBConnectionService,
      useFactory: () => {
        plugin.createConnection({ database: 'MobileDB' });
        plugin.open({ database: 'MobileDB' });
        const dbRef = Object.assign(new SQLiteDBConnection('MobileDB', false, sqlite), {
          // `query` and `executeSet` replace the plugin's own functions. With those, zone.js would report every
          // failure, even if the store handles it.
          query: async (statement: string, values: SQLInputValue[] = []) =>
            plugin.query({ database: 'MobileDB', statement, values }),
          executeSet: async (set: { statement: string; values: SQLInputValue[] }[]) =>
            plugin.executeSet({ database: 'MobileDB', set }),
        });
        return Object.assign(new DBConnectionService(), { isNative: true, dbRef });
      },
    },
  ];
}

/** The local store of a plain browser, kept in memory. */
export function withKeyValueStorage(): Provider[] {
  const entries = new Map<string, unknown>();
  const storage: Omit<KeyValueStorageService, 'store' | 'kept'> = {
    get: async <T>(key: string) => structuredClone(entries.get(key)) as T | undefined,
    set: async (key, value) => void entries.set(key, structuredClone(value)),
    keys: async () => [...entries.keys()],
    remove: async names => names.forEach(name => entries.delete(name)),
  };
  return [{ provide: KeyValueStorageService, useValue: storage }];
}
