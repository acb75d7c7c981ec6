import { Injectable, inject } from '@angular/core';
import { DBConnectionService } from './db-connection.service';
import { KeyValueStorageService } from './key-value-storage.service';
import type { TableService } from './table.service';

/** The local store as a whole. */
@Injectable({ providedIn: 'root' })
export class LocalStoreService {
  /** The table services in use; each adds itself. */
  readonly tables = new Set<TableService<object, unknown>>();
  readonly connection = inject(DBConnectionService);
  readonly storage = inject(KeyValueStorageService);

  /** Empties every table but the named ones, and what their table services hold in memory. */
  async clear(except: readonly string[]): Promise<void> {
    const tables = [...this.tables].filter(table => !except.includes(table.DB_KEY));
    // What is still being written would otherwise come back.
    await Promise.all(tables.map(table => table.whenWritten()));
    const remains = (key: string) => except.includes(key);
    if (this.connection.isNative) await this.dropTables(remains);
    else await this.storage.remove((await this.storage.keys()).filter(key => !remains(key)));
    for (const table of tables) table.resetCachedData();
  }

  /** Those of the database file, whether or not a table service was ever used in this run. */
  private async dropTables(remains: (key: string) => boolean): Promise<void> {
    const db = this.connection.dbRef;
    if (!db) throw new Error('No DB Connection');
    const { values = [] } = await db.query(
      `SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT GLOB 'sqlite_*' AND name <> 'android_metadata'`,
    );
    const drops = values
      .filter(({ name }) => !remains(name))
      .map(({ name }) => ({ statement: `DROP TABLE "${name}"`, values: [] }));
    if (drops.length) await db.executeSet(drops);
  }
}
