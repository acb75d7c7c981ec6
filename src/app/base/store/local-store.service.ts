import { Injectable, inject } from '@angular/core';
import { DBConnectionService } from './db-connection.service';
import { KeyValueStorageService } from './key-value-storage.service';
import { IS_DRAFT } from './sql-lite-db.service';
import type { TableService } from './table.service';
import { Row } from './table-types';

/** The local store as a whole. */
@Injectable({ providedIn: 'root' })
export class LocalStoreService {
  /** The table services in use; each adds itself. */
  readonly tables = new Set<TableService<object, unknown>>();
  readonly connection = inject(DBConnectionService);
  readonly storage = inject(KeyValueStorageService);

  /** Empties every table but the named ones, and what their table services hold in memory. */
  clear(except: readonly string[], keepsDrafts = false): Promise<void> {
    return this.clearWhere(key => !except.includes(key), keepsDrafts);
  }

  /** Empties the named tables, but for drafts. */
  clearOnly(names: readonly string[]): Promise<void> {
    return this.clearWhere(key => names.includes(key), true);
  }

  private async clearWhere(isCleared: (key: string) => boolean, keepsDrafts: boolean): Promise<void> {
    const clearStore = () =>
      this.connection.isNative ? this.clearTables(isCleared, keepsDrafts) : this.clearEntries(isCleared, keepsDrafts);
    // In the turn of every table: what is still being written, or starts meanwhile, would otherwise bring things back.
    const tables = [...this.tables].filter(({ DB_KEY }) => isCleared(DB_KEY));
    await tables.reduce((clear, table) => () => table.inTurn(clear), clearStore)();
  }

  private async clearEntries(isCleared: (key: string) => boolean, keepsDrafts: boolean): Promise<void> {
    const names = (await this.storage.keys()).filter(isCleared);
    if (!keepsDrafts) return this.storage.remove(names);
    for (const name of names) {
      const rows = (await this.storage.get<Row[]>(name)) ?? [];
      const drafts = rows.filter(({ draft }) => Number(draft) === 1);
      await this.storage.set(name, drafts);
    }
  }

  /** Those of the database file, whether or not a table service was ever used in this run. */
  private async clearTables(isCleared: (key: string) => boolean, keepsDrafts: boolean): Promise<void> {
    const db = this.connection.dbRef;
    if (!db) throw new Error('No DB Connection');
    const { values = [] } = await db.query(
      `SELECT name, EXISTS (SELECT 1 FROM pragma_table_info(tables.name) WHERE name = 'draft') AS mayHoldDrafts
      FROM sqlite_master AS tables WHERE type = 'table' AND name NOT GLOB 'sqlite_*' AND name <> 'android_metadata'`,
    );
    const set = values
      .filter(({ name }) => isCleared(name))
      .map(({ name, mayHoldDrafts }) => ({
        statement:
          keepsDrafts && mayHoldDrafts
            ? `DELETE FROM "${name}" WHERE (${IS_DRAFT}) IS NOT TRUE`
            : `DROP TABLE "${name}"`,
        values: [],
      }));
    if (set.length) await db.executeSet(set);
  }
}
