import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { injectLazily } from '../shell/inject-lazily';
import { LogService } from '../shell/log.service';
import { LocalStoreService } from './local-store.service';
import { queryInMemory } from './query-in-memory';
import { ServerRecord } from './server-record';
import { sortedBy } from './sorted-by';
import { SqlLiteDbService } from './sql-lite-db.service';
import { StorageDbService } from './storage-db.service';
import { TableLayout } from './table-layout';
import { Column, ModelClass, QueryOptions, Row, TableStore, Value } from './table-types';

/**
 * One table of the local store. A table service names its table and its columns and says how a stored record becomes
 * an object again; the storage variant behind it is SQLite on a phone and the key-value storage in a plain browser.
 */
export abstract class TableService<T extends object, All = T[]> {
  abstract readonly DB_KEY: string;
  readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];
  readonly BLOCK_SIZE: number = 1000;
  readonly IS_SINGLE_OBJECT: boolean = false;
  /** Columns that updates never rewrite; reading takes them from the row, not from the record. */
  readonly SKIP_COL_UPDATE: string[] = [];
  isDataLoaded = false;

  private readonly localStore = inject(LocalStoreService);
  private readonly log = inject(LogService);
  // The translations are loaded by requests, whose tokens are in a table.
  private readonly translations = injectLazily(() => TranslateService);
  private lastWrite: Promise<unknown> = Promise.resolve();
  private tableLayout?: TableLayout;
  private tableStore?: TableStore;

  constructor() {
    this.localStore.tables.add(this);
  }

  abstract createObject(record: ServerRecord): T;

  /** Whether the table keeps drafts that a download must not overwrite. */
  getIsDraft(): boolean {
    return false;
  }

  /** The server ids of records with messages that are still to be sent. */
  async getApiTarvexIds(): Promise<number[] | null> {
    return null;
  }

  /** Called after every write: what is held in memory is read again. */
  resetCachedData(): void {
    this.isDataLoaded = false;
  }

  /** There is no SQL in a plain browser. */
  get isBrowser(): boolean {
    return !this.localStore.connection.isNative;
  }

  get dbService(): TableStore {
    return (this.tableStore ??= this.createDBInfra());
  }

  get(options: QueryOptions<T> & { returnFirst: true }): Promise<T | undefined>;
  get(options?: QueryOptions<T>): Promise<All>;
  async get(options: QueryOptions<T> = {}): Promise<All | T | T[] | null | undefined> {
    const { sortBy, returnFirst } = options;
    const isSorted = !!sortBy && !options.orderBy && !options.addRowNumColumn;
    const records = await this.getRecordsBySqlQuery(returnFirst && !isSorted ? { limit: 1, ...options } : options);
    const objects = records.map(record => this.createObject(record));
    const result = isSorted ? sortedBy(objects, sortBy) : objects;
    if (this.IS_SINGLE_OBJECT) return result[0] ?? null;
    return returnFirst ? result[0] : result;
  }

  getById(id: string): Promise<T | undefined> {
    return this.get({ filters: { id }, returnFirst: true });
  }

  getBytarVEXId(tarVEXId: number): Promise<T | undefined> {
    return this.get({ filters: { tarVEXId }, returnFirst: true });
  }

  getCount(options: QueryOptions<T> = {}): Promise<number> {
    return this.dbService.count(options as QueryOptions);
  }

  getTarvexIds(options?: QueryOptions<T>): Promise<number[]> {
    return this.getValues('tarVEXId', options) as Promise<number[]>;
  }

  getIds(options?: QueryOptions<T>): Promise<string[]> {
    return this.getValues('id', options) as Promise<string[]>;
  }

  /** A column of what a statement of the calling code yields; in a browser that column of the whole table. */
  async getColumn(statement: string, column: string, values: Value[] = []): Promise<Value[]> {
    const rows = await this.dbService.run(statement, values);
    if (rows) return rows.map(row => row[column]);
    return [...new Set(await this.getValues(column))].filter(Boolean);
  }

  async getValues(column: string, options: QueryOptions<T> = {}): Promise<Value[]> {
    const limit = options.offSet === undefined ? options.limit : undefined;
    const rows = await this.dbService.select({ ...(options as QueryOptions), limit }, [column]);
    return rows.map(row => row[column]);
  }

  /** The rows that a statement of the calling code yields; in a browser all records. */
  async getMultipleColumns(statement: string): Promise<ServerRecord[]> {
    return (await this.dbService.run(statement, [])) ?? this.getRecordsBySqlQuery({});
  }

  /** Plain records. A browser has no use for `sqlStatement` and answers from this table alone. */
  async getRecordsBySqlQuery(options: QueryOptions<T>): Promise<ServerRecord[]> {
    const rows = await this.dbService.select(options as QueryOptions);
    return rows.flatMap(row => this.layout.toRecord(row, options.extraOutputParams) ?? []);
  }

  getRecordsCountBySqlQuery(options: QueryOptions<T>): Promise<number> {
    return this.getCount(options);
  }

  /** The given values that no record has. */
  async getIdsNotExists<V extends Value>(values: V[], column = 'tarVEXId'): Promise<V[]> {
    try {
      const found = new Set(await this.getValues(column, { findIn: { [column]: values } }));
      return values.filter(value => !found.has(this.layout.toValue(column, value)));
    } catch {
      return values;
    }
  }

  runSqlStatement(statement: string, values: Value[] = []): Promise<ServerRecord[] | undefined> {
    return this.dbService.run(statement, values);
  }

  /** In a browser, which can join no tables: what another table holds. */
  async getDifferentTable(tableKey: string): Promise<ServerRecord[]> {
    const rows = (await this.localStore.storage.get<Row[]>(tableKey)) ?? [];
    return rows.map(row => (typeof row['record'] === 'string' ? JSON.parse(row['record']) : row));
  }

  /** In a browser: a list in memory, reduced as the options say. */
  getProcessedData<Item extends ServerRecord>(records: Item[], options: QueryOptions<Item>): Item[] {
    const found = queryInMemory(records, options as QueryOptions, {
      value: (record, column) => this.layout.toValue(column, record[column]),
      expected: (column, value) => this.layout.toValue(column, value),
      record: record => record,
    });
    const isSorted = options.sortBy && !options.orderBy && !options.addRowNumColumn;
    const sorted = isSorted ? sortedBy(found, options.sortBy!) : found;
    return options.returnFirst ? sorted.slice(0, 1) : sorted;
  }

  /** Replaces what the table holds, or adds to it. */
  store(records: T | T[], append = false): Promise<unknown> {
    const rows = (Array.isArray(records) ? records : [records]).map(record => this.layout.toRow(record));
    if (this.IS_SINGLE_OBJECT) rows[0]['id'] = 0;
    return this.inTurn(() => this.dbService.write({ insteadOfAll: !append || this.IS_SINGLE_OBJECT, inserts: rows }));
  }

  /**
   * Takes over downloaded records: instead of the stored ones, or with `checkLocalData` beside them. Drafts and records
   * with unsent messages keep their stored form. An empty download changes nothing.
   */
  async updateAPIData(records: ServerRecord[], checkLocalData: boolean, model: ModelClass<T>): Promise<unknown> {
    const objects = records.filter(Boolean).map(record => {
      const object = new model();
      object.mapAPIData(record);
      return object;
    });
    if (!objects.length) return true;
    try {
      return await this.inTurn(() => (checkLocalData ? this.merge(objects) : this.replace(objects)));
    } catch (error) {
      this.log.err(`updateAPIData() ${this.DB_KEY}`, (error as Error)?.message ?? error);
      const translate = this.translations();
      const text = translate.instant('Error retrieving {{dataType}} from DB', { dataType: this.DB_KEY });
      throw new Error(text, { cause: error });
    }
  }

  /** Changes the fields that the record already has. */
  async update(changes: ServerRecord, key: string | number, isServerId = false): Promise<void> {
    if (typeof key !== (isServerId ? 'number' : 'string')) return;
    await this.inTurn(async () => {
      const filters = { [isServerId ? 'tarVEXId' : 'id']: key };
      const record: ServerRecord | undefined = await this.get({ filters, returnFirst: true });
      if (!record) return;
      for (const [field, value] of Object.entries(changes)) if (Object.hasOwn(record, field)) record[field] = value;
      await (isServerId ? this.writeByServerId([record]) : this.writeBy('id', [record]));
    });
  }

  updateBytarVEXId(changes: ServerRecord, tarVEXId: number): Promise<void> {
    return this.update(changes, tarVEXId, true);
  }

  updateRecordByUUID(record: T): Promise<void> {
    return this.inTurn(() => this.writeBy('id', [record]));
  }

  updateRecordByTarvexId(record: T): Promise<void> {
    return this.inTurn(() => this.writeByServerId([record]));
  }

  updateBulkWithTarvexId(records: T[], byLocalId = false): Promise<unknown> {
    return this.inTurn(() => (byLocalId ? this.writeBy('id', records) : this.writeByServerId(records)));
  }

  updateBulkWithKeys(records: T[], keys: string[]): Promise<unknown> {
    const rewrites = records.map(record => this.layout.toRow(record));
    return this.inTurn(() => this.dbService.write({ rewrites, keys }));
  }

  updateRecordByKey(records: T[], key: string): Promise<unknown> {
    return this.updateBulkWithKeys(records, [key]);
  }

  updateOrInsertBulkWithTarvexId(records: T[]): Promise<unknown> {
    return this.inTurn(() => this.writeByServerId(records, true));
  }

  save(record: T, id: string): Promise<void> {
    return this.inTurn(() => this.dbService.write({ rewrites: [{ ...this.layout.toRow(record), id }], keys: ['id'] }));
  }

  /** Sets columns alone: the stored records keep their text. */
  updateOnCondition(changes: Record<string, Value>, options: QueryOptions<T>): Promise<void> {
    return this.inTurn(() => this.dbService.set(changes, options as QueryOptions));
  }

  /** Without options the whole table goes. */
  delete(options?: QueryOptions<T>): Promise<void> {
    return options ? this.deleteDBRecord(options) : this.dropDBTable();
  }

  deleteById(id: string): Promise<void> {
    return this.delete({ filters: { id } });
  }

  deleteDBRecord(options: QueryOptions<T>, all = false): Promise<void> {
    return this.inTurn(() => this.dbService.remove(all ? {} : (options as QueryOptions)));
  }

  dropDBTable(): Promise<void> {
    return this.inTurn(() => this.dbService.drop());
  }

  /** Compacts the database file. Where that fails the file stays large, and nothing else. */
  async vacuumDB(): Promise<void> {
    try {
      await this.localStore.connection.dbRef?.execute('VACUUM', false);
    } catch (error) {
      this.log.err('vacuumDB()', (error as Error)?.message ?? error);
    }
  }

  /** When what was asked for so far is written, or has failed. */
  whenWritten(): Promise<unknown> {
    return this.lastWrite;
  }

  private get layout(): TableLayout {
    return (this.tableLayout ??= new TableLayout(this.DB_STRUCTURE, this.SKIP_COL_UPDATE));
  }

  private createDBInfra(): TableStore {
    if (this.isBrowser) return new StorageDbService(this.DB_KEY, this.layout, this.localStore.storage);
    return new SqlLiteDbService(
      this.DB_KEY,
      this.layout,
      this.BLOCK_SIZE,
      this.localStore.connection,
      this.log,
      key => {
        const table = [...this.localStore.tables].find(({ DB_KEY }) => DB_KEY === key);
        return table?.dbService as SqlLiteDbService | undefined;
      },
    );
  }

  /** Records that are not on the server yet all have the server id 0: they are known by their local id. */
  private async writeByServerId(records: object[], insertMissing = false): Promise<void> {
    const isOnServer = (record: ServerRecord) => !!record['tarVEXId'] || !this.layout.columns.includes('id');
    const known = records.filter(isOnServer);
    const fresh = records.filter(record => !isOnServer(record));
    if (known.length) await this.writeBy('tarVEXId', known, insertMissing);
    if (fresh.length) await this.writeBy('id', fresh, insertMissing);
  }

  private async writeBy(key: string, records: object[], insertMissing = false): Promise<void> {
    const rows = records.map(record => this.layout.toRow(record));
    const stored = insertMissing && new Set(await this.getValues(key));
    const isStored = (row: Row) => !stored || stored.has(row[key]);
    const inserts = rows.filter(row => !isStored(row));
    await this.dbService.write({ rewrites: rows.filter(isStored), keys: [key], inserts });
  }

  private async merge(objects: T[]): Promise<void> {
    const kept = await this.keptRows();
    const stored = new Map<Value, Value>();
    const ids = ['tarVEXId', 'id'].filter(column => this.layout.columns.includes(column));
    for (const row of await this.dbService.select({}, ids)) stored.set(row['tarVEXId'], row['id']);
    const rewrites: Row[] = [];
    const inserts: Row[] = [];
    for (const object of objects as ServerRecord[]) {
      const { tarVEXId } = object;
      if (!tarVEXId || kept.isKept(tarVEXId)) continue;
      // Pages and unsent messages may know the record by its local id.
      if (stored.get(tarVEXId) && 'id' in object) object['id'] = stored.get(tarVEXId);
      (stored.has(tarVEXId) ? rewrites : inserts).push(this.layout.toRow(object));
    }
    await this.dbService.write({ rewrites, keys: ['tarVEXId'], inserts });
  }

  private async replace(objects: T[]): Promise<void> {
    const kept = await this.keptRows();
    const downloaded = new Set((objects as ServerRecord[]).map(({ tarVEXId }) => tarVEXId));
    const staying = kept.rows.filter(row => kept.isUnsent(row) || !row['tarVEXId'] || downloaded.has(row['tarVEXId']));
    const arriving = objects.filter(object => !kept.isKept((object as ServerRecord)['tarVEXId']));
    await this.dbService.write({
      insteadOfAll: true,
      inserts: [...staying, ...arriving.map(object => this.layout.toRow(object))],
    });
  }

  /** The stored rows that a download must not touch: drafts and records with unsent messages. */
  private async keptRows() {
    const unsent = new Set((this.getIsDraft() && (await this.getApiTarvexIds())) || []);
    const isUnsent = (row: Row) => unsent.has(row['tarVEXId'] as number);
    const rows = this.getIsDraft()
      ? await this.dbService.select({
          whereClauseCond: [
            {
              where: 'draft = 1 OR tarVEXId IN (SELECT value FROM json_each(?))',
              value: [JSON.stringify([...unsent])],
              test: record => !!record['draft'] || unsent.has(record['tarVEXId']),
            },
          ],
        })
      : [];
    const ids = new Set<Value>([...unsent, ...rows.map(row => row['tarVEXId'])]);
    return { rows, isUnsent, isKept: (tarVEXId: number) => !!tarVEXId && ids.has(tarVEXId) };
  }

  /** The writes of a table one after another, so that none works on what another is about to change. */
  private inTurn<R>(write: () => Promise<R>): Promise<R> {
    const result = this.lastWrite.then(write).finally(() => this.resetCachedData());
    this.lastWrite = result.catch(() => undefined);
    return result;
  }
}

/** A table that holds one object: settings, the user, the tokens. */
export abstract class SingleObjectTableService<T extends object> extends TableService<T, T | null> {
  override readonly IS_SINGLE_OBJECT = true;
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'id', type: 'int', isIndex: false },
  ];
}
