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
    const isCleared = (key: string) => !except.includes(key);
    const clearStore = () => (this.connection.isNative ? this.dropTables(isCleared) : this.removeEntries(isCleared));
    // In the turn of every table: what is still being written, or starts meanwhile, would otherwise bring things back.
    const tables = [...this.tables].filter(({ DB_KEY }) => isCleared(DB_KEY));
    await tables.reduce((clear, table) => () => table.inTurn(clear), clearStore)();
  }

  private async removeEntries(isCleared: (key: string) => boolean): Promise<void> {
    await this.storage.remove((await this.storage.keys()).filter(isCleared));
  }

  /** Those of the database file, whether or not a table service was ever used in this run. */
  private async dropTables(isCleared: (key: string) => boolean): Promise<void> {
    const db = this.connection.dbRef;
    if (!db) throw new Error('No DB Connection');
    const { values = [] } = await db.query(
      `SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT GLOB 'sqlite_*' AND name <> 'android_metadata'`,
    );
    const drops = values
      .filter(({ name }) => isCleared(name))
      .map(({ name }) => ({ statement: `DROP TABLE "${name}"`, values: [] }));
    if (drops.length) await db.executeSet(drops);
  }
}
