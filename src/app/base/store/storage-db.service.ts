import { KeyValueStorageService } from './key-value-storage.service';
import { queryInMemory, matching, Reader } from './query-in-memory';
import { TableLayout } from './table-layout';
import { Changes, QueryOptions, Row, TableStore } from './table-types';

/** One table of a plain browser: all its rows are one entry of the key-value storage. */
export class StorageDbService implements TableStore {
  private readonly reader: Reader<Row> = {
    value: (row, column) => row[column] ?? null,
    expected: (column, value) => this.layout.toValue(column, value),
    record: row => this.layout.toCurrentRecord(row),
  };

  constructor(
    private readonly key: string,
    private readonly layout: TableLayout,
    private readonly storage: KeyValueStorageService,
  ) {}

  async select(options: QueryOptions): Promise<Row[]> {
    return queryInMemory(await this.rows(), options, this.reader);
  }

  async count(options: QueryOptions): Promise<number> {
    return (await this.select({ ...options, limit: undefined, offSet: undefined })).length;
  }

  async write({ insteadOfAll, removals = [], rewrites = [], inserts = [] }: Changes): Promise<void> {
    let rows = insteadOfAll ? [] : (await this.rows()).filter(({ id }) => !removals.includes(id as string));
    for (const { rows: changed, keys } of rewrites) {
      const keyOf = (row: Row) => JSON.stringify(keys.map(key => row[key]));
      // A row that lacks a key matches no other row, as in SQL.
      const known = changed.filter(row => keys.every(key => row[key] !== null));
      const changes = new Map(known.map(row => [keyOf(row), row]));
      rows = rows.map(row => this.rewritten(row, changes.get(keyOf(row)) ?? row));
    }
    await this.storage.set(this.key, [...rows, ...inserts]);
  }

  async set(changes: Row, options: QueryOptions): Promise<void> {
    const values = Object.entries(changes).map(([column, value]) => [column, this.layout.toValue(column, value)]);
    const matches = matching(options, this.reader);
    const rows = await this.rows();
    await this.storage.set(
      this.key,
      rows.map(row => (matches(row) ? { ...row, ...Object.fromEntries(values) } : row)),
    );
  }

  async remove(options: QueryOptions): Promise<void> {
    const matches = matching(options, this.reader);
    const rows = await this.rows();
    await this.storage.set(
      this.key,
      rows.filter(row => !matches(row)),
    );
  }

  drop(): Promise<void> {
    return this.storage.remove([this.key]);
  }

  /** A browser has no app version, so nothing there was stored by an older one. */
  async migrate(): Promise<void> {}

  async run(): Promise<undefined> {
    return undefined;
  }

  private async rows(): Promise<Row[]> {
    return (await this.storage.get<Row[]>(this.key)) ?? [];
  }

  private rewritten(old: Row, row: Row): Row {
    return { ...old, ...Object.fromEntries(this.layout.rewritten.map(column => [column, row[column]])) };
  }
}
