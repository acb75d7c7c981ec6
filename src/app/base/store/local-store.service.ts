import { Injectable, inject } from '@angular/core';
import { SQLiteDBConnection } from '@capacitor-community/sqlite';
import { DBConnectionService } from './db-connection.service';
import { KeyValueStorageService } from './key-value-storage.service';
import { IS_DRAFT } from './sql-lite-db.service';
import { Row } from './table-types';
import type { TableService } from './table.service';

/** All tables of this device: empties them, and tells whether they hold anything. */
@Injectable({ providedIn: 'root' })
export class LocalStoreService {
  /** The table services in use; each adds itself. */
  readonly tables = new Set<TableService<object, unknown>>();
  readonly connection = inject(DBConnectionService);
  readonly storage = inject(KeyValueStorageService);

  /** When the tables were last emptied, or `Infinity` meanwhile. Lists that were requested earlier aren't stored. */
  emptiedAt = 0;

  /** Empties every table but the named ones, and what their table services hold in memory. */
  clear(except: readonly string[], keepsDrafts = false): Promise<void> {
    this.emptiedAt = Infinity;
    return this.clearWhere(key => !except.includes(key), keepsDrafts).finally(
      () => (this.emptiedAt = performance.now()),
    );
  }

  /** Empties the named tables, except for their drafts. */
  clearOnly(names: readonly string[]): Promise<void> {
    return this.clearWhere(key => names.includes(key), true);
  }

  /** Whether one of the named tables holds anything, or any other table holds a draft. */
  async holds(names: readonly string[]): Promise<boolean> {
    if (!this.connection.isNative) {
      for (const name of await this.storage.keys()) {
        const rows = (await this.storage.get<Row[]>(name)) ?? [];
        if (names.includes(name) ? rows.length : rows.some(isDraft)) return true;
      }
      return false;
    }
    const db = this.getDb();
    const parts = (await this.getStoredTables(db)).flatMap(({ name, mayHoldDrafts }) => {
      if (names.includes(name)) return `EXISTS (SELECT 1 FROM "${name}")`;
      return mayHoldDrafts ? `EXISTS (SELECT 1 FROM "${name}" WHERE ${IS_DRAFT})` : [];
    });
    const { values = [] } = await db.query(`SELECT ${['0', ...parts].join(' OR ')} AS isFound`);
    return !!values[0]?.isFound;
  }

  private async clearWhere(isCleared: (key: string) => boolean, keepsDrafts: boolean): Promise<void> {
    const clearStore = () =>
      this.connection.isNative ? this.clearTables(isCleared, keepsDrafts) : this.clearEntries(isCleared, keepsDrafts);
    // Waits until none of these tables is being written, and lets no write begin until they are cleared. Otherwise a
    // write could bring deleted records back.
    const tables = [...this.tables].filter(({ DB_KEY }) => isCleared(DB_KEY));
    await tables.reduce((clear, table) => () => table.inTurn(clear), clearStore)();
  }

  private async clearEntries(isCleared: (key: string) => boolean, keepsDrafts: boolean): Promise<void> {
    const names = (await this.storage.keys()).filter(isCleared);
    if (!keepsDrafts) return this.storage.remove(names);
    for (const name of names) {
      const rows = (await this.storage.get<Row[]>(name)) ?? [];
      await this.storage.set(name, rows.filter(isDraft));
    }
  }

  private async clearTables(isCleared: (key: string) => boolean, keepsDrafts: boolean): Promise<void> {
    const db = this.getDb();
    const set = (await this.getStoredTables(db))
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
  /** All tables of the database file, including those whose services haven't been used since the app started. */
  private async getStoredTables(db: SQLiteDBConnection): Promise<{ name: string; mayHoldDrafts: number }[]> {
    const { values = [] } = await db.query(
      `SELECT name, EXISTS (SELECT 1 FROM pragma_table_info(tables.name) WHERE name = 'draft') AS mayHoldDrafts
      FROM sqlite_master AS tables WHERE type = 'table' AND name NOT GLOB 'sqlite_*' AND name <> 'android_metadata'`,
    );
    return values;
  }

  private getDb(): SQLiteDBConnection {
    if (!this.connection.dbRef) throw new Error('No DB Connection');
    return this.connection.dbRef;
  }
}

const isDraft = ({ draft }: Row) => Number(draft) === 1;
