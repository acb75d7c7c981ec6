import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { injectLazily } from '../basics/inject-lazily';
import { LogService } from '../basics/log.service';
import { fromServer } from './from-server';
import { LocalStoreService } from './local-store.service';
import { pacedForEach } from './paced';
import { queryInMemory } from './query-in-memory';
import { ServerRecord } from './server-record';
import { sortedBy } from './sorted-by';
import { IS_DRAFT, SqlLiteDbService, isQuery } from './sql-lite-db.service';
import { StorageDbService } from './storage-db.service';
import { TableLayout } from './table-layout';
import { Changes, Column, Condition, ModelClass, QueryOptions, Rewrites, Row, TableStore, Value } from './table-types';

/**
 * One table of the local store: SQLite on a phone, the key-value storage in a plain browser. A table service names its
 * table and columns, and makes objects of stored records.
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
  /** The columns that identify a record of the server: its id, and others if several records share one id. */
  readonly SERVER_KEYS: string[] = ['tarVEXId'];
  /** The columns of a stored row that `takeOver` reads, besides those that updates never rewrite. */
  protected readonly TAKEN_OVER: string[] = ['id'];
  /** The condition for drafts, in a table that keeps any. */
  protected readonly DRAFTS: Condition = { where: IS_DRAFT, value: [], test: ({ draft }) => !!draft };
  isDataLoaded = false;

  /**
   * When records were last written here, by server id. A list that was requested before that is older than the record.
   */
  private readonly writtenAt = new Map<Value, number>();

  protected readonly logService = inject(LogService);
  private readonly localStore = inject(LocalStoreService);
  // Injected lazily: the translations are loaded by a request, and the tokens of requests are in a table themselves.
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

  /** Called after every write, so that records which are held in memory are read again. */
  resetCachedData(): void {
    this.isDataLoaded = false;
  }

  /** Whether this is a plain browser, which has no SQL. */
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

  /**
   * One column of the rows that a statement gives. In a plain browser, which can't run it, that column of the whole
   * table.
   */
  async getColumn(statement: string, column: string, values: Value[] = []): Promise<Value[]> {
    const rows = await this.dbService.run(statement, values);
    if (rows) return rows.map(row => this.layout.toField(row[column]));
    return [...new Set(await this.getValues(column))].filter(Boolean);
  }

  async getValues(column: string, options: QueryOptions<T> = {}): Promise<Value[]> {
    const limit = options.offSet === undefined ? options.limit : undefined;
    const rows = await this.dbService.select({ ...(options as QueryOptions), limit }, [column]);
    return rows.map(row => this.layout.toField(row[column]));
  }

  /** Some columns of each row. To read the whole records of thousands of rows would take long. */
  async getColumns(columns: string[], options: QueryOptions<T> = {}): Promise<ServerRecord[]> {
    const rows = await this.dbService.select(options as QueryOptions, columns);
    return rows.map(row => Object.fromEntries(columns.map(column => [column, this.layout.toField(row[column])])));
  }

  /** The rows that a statement gives. In a plain browser, which can't run it, all records of the table. */
  async getMultipleColumns(statement: string): Promise<ServerRecord[]> {
    return (await this.dbService.run(statement, [])) ?? this.getRecordsBySqlQuery({});
  }

  /** The stored records as plain data. A plain browser ignores `sqlStatement` and searches this table alone. */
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
    const run = () => this.dbService.run(statement, values);
    return isQuery(statement) ? run() : this.inTurn(run);
  }

  /** The records of another table, for a plain browser, which can't join tables. */
  async getDifferentTable(tableKey: string): Promise<ServerRecord[]> {
    const rows = (await this.localStore.storage.get<Row[]>(tableKey)) ?? [];
    return rows.map(row => (typeof row['record'] === 'string' ? JSON.parse(row['record']) : row));
  }

  /** Applies query options to a list in memory, for a plain browser. */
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
    const inserts = this.toRows(Array.isArray(records) ? records : [records]);
    return this.writeInTurn({ insteadOfAll: !append, inserts });
  }

  /**
   * Replaces the stored records by downloaded ones, or merges them with `checkLocalData`. An empty download changes
   * nothing. A table with drafts (`getIsDraft`) keeps those, records with unsent messages, and what was written here
   * since the request (`askedAt`). `part` selects the rows that this download replaces.
   */
  updateAPIData(
    records: ServerRecord[],
    checkLocalData: boolean,
    model: ModelClass<T>,
    askedAt = performance.now(),
    part?: QueryOptions<T>,
  ): Promise<unknown> {
    return this.storeDownload(async () => {
      const sent = records.filter(Boolean);
      if (!sent.length) return true;
      const objects = sent.length > FEW ? mapped(sent, model) : [...mapped(sent, model)];
      if (checkLocalData) return this.merge(objects, askedAt);
      return part ? this.merge(objects, askedAt, part) : this.replace(objects, askedAt);
    });
  }

  /** Writes a download in its turn. If that fails, the error has a text for the technician. */
  protected async storeDownload<R>(write: () => Promise<R>): Promise<R> {
    try {
      return await this.inTurn(write);
    } catch (error) {
      this.logService.err(`updateAPIData() ${this.DB_KEY}`, (error as Error)?.message ?? error);
      const translate = this.translations();
      const text = translate.instant('Error retrieving {{dataType}} from DB', { dataType: this.DB_KEY });
      throw new Error(text, { cause: error });
    }
  }

  /** Replaces the stored records that match `part` by downloaded ones, except for drafts. */
  replacePart(objects: T[], part: QueryOptions<T>, askedAt = performance.now()): Promise<void> {
    return this.inTurn(() => this.merge(objects, askedAt, part));
  }

  /** Changes the fields that the record already has. */
  async update(changes: ServerRecord, key: string | number, isServerId = false): Promise<void> {
    if (typeof key !== (isServerId ? 'number' : 'string')) return;
    await this.inTurn(async () => {
      const filters = { [isServerId ? 'tarVEXId' : 'id']: key };
      const [stored] = await this.getRecordsBySqlQuery({ filters, limit: 1 });
      if (!stored) return;
      const record: ServerRecord = this.createObject(stored);
      for (const [field, value] of Object.entries(changes)) if (Object.hasOwn(record, field)) record[field] = value;
      const rows = this.toRows([record]);
      await this.applyChanges({ rewrites: isServerId ? this.byServerId(rows) : [{ rows, keys: ['id'] }] });
    });
  }

  updateBytarVEXId(changes: ServerRecord, tarVEXId: number): Promise<void> {
    return this.update(changes, tarVEXId, true);
  }

  updateRecordByUUID(record: T): Promise<void> {
    return this.updateBulkWithKeys([record], ['id']);
  }

  updateRecordByTarvexId(record: T): Promise<void> {
    return this.updateBulkWithTarvexId([record]);
  }

  updateBulkWithTarvexId(records: T[], byLocalId = false): Promise<void> {
    if (byLocalId) return this.updateBulkWithKeys(records, ['id']);
    return this.writeInTurn({ rewrites: this.byServerId(this.toRows(records)) });
  }

  updateBulkWithKeys(records: T[], keys: string[]): Promise<void> {
    return this.writeInTurn({ rewrites: [{ rows: this.toRows(records), keys }] });
  }

  updateRecordByKey(records: T[], key: string): Promise<void> {
    return this.updateBulkWithKeys(records, [key]);
  }

  updateOrInsertBulkWithTarvexId(records: T[]): Promise<void> {
    return this.inTurn(async () => {
      const known = await this.storedRows(records);
      for (const record of records) {
        const row = known.get(this.keyOf(record));
        if (row) this.takeOver(record, row);
      }
      const rewrites = this.byServerId(this.toRows(records));
      let inserts: Row[] = [];
      for (const { rows, keys } of rewrites) {
        const findIn = { [keys[0]]: rows.map(row => row[keys[0]]) };
        const stored = new Set((await this.dbService.select({ findIn }, keys)).map(row => this.keyOf(row, keys)));
        inserts = [...inserts, ...rows.filter(row => !stored.has(this.keyOf(row, keys)))];
      }
      await this.applyChanges({ rewrites, inserts });
    });
  }

  save(record: T, id: string): Promise<void> {
    const rows = this.toRows([record]).map(row => ({ ...row, id }));
    return this.writeInTurn({ rewrites: [{ rows, keys: ['id'] }] });
  }

  /**
   * Reads, changes and writes records as one step, so that of two changes at the same time none is lost. Gives the
   * changed records.
   */
  changeStored(
    options: QueryOptions<T>,
    change: (record: T) => unknown,
    keys = this.layout.columns.includes('id') ? ['id'] : this.SERVER_KEYS,
  ): Promise<T[]> {
    return this.inTurn(async () => {
      const records = (await this.getRecordsBySqlQuery(options)).map(record => this.createObject(record));
      for (const record of records) await change(record);
      if (records.length) await this.applyChanges({ rewrites: [{ rows: this.toRows(records), keys }] });
      return records;
    });
  }

  /**
   * Stores the server id of a record that was made here. If a download has already brought the same record, that copy
   * is deleted.
   */
  setServerId(id: string, tarVEXId: number): Promise<void> {
    return this.inTurn(async () => {
      const [stored] = await this.getRecordsBySqlQuery({ filters: { id } });
      if (!stored) return;
      const known = await this.dbService.select({ filters: { tarVEXId } }, ['id']);
      await this.applyChanges({
        removals: known.map(row => row['id'] as string).filter(other => other !== id),
        rewrites: [{ rows: this.toRows([{ ...stored, tarVEXId }]), keys: ['id'] }],
      });
    });
  }

  /** Adds the records whose server ids the table lacks. */
  storeMissing(records: T[]): Promise<void> {
    return this.inTurn(async () => {
      const rows = this.toRows(records);
      const missing = await this.getIdsNotExists(rows.map(({ tarVEXId }) => tarVEXId));
      await this.applyChanges({ inserts: rows.filter(({ tarVEXId }) => missing.includes(tarVEXId)) });
    });
  }

  /** Changes columns only. The text of the stored records stays as it is. */
  updateOnCondition(changes: Record<string, Value>, options: QueryOptions<T>): Promise<void> {
    return this.inTurn(() => this.dbService.set(changes, options as QueryOptions));
  }

  /** Deletes the records that match. Without options, the whole table is deleted. */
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

  /** Adapts a table that an older app version has stored to the current columns. */
  migrateData(): Promise<void> {
    return this.inTurn(() => this.dbService.migrate());
  }

  /** Compacts the database file. A failure does no harm: the file only stays large. */
  async vacuumDB(): Promise<void> {
    try {
      await this.localStore.connection.dbRef?.execute('VACUUM', false);
    } catch (error) {
      this.logService.err('vacuumDB()', (error as Error)?.message ?? error);
    }
  }

  /**
   * Runs the writes of a table one after another. `write` must not await another write of the same table, because that
   * one waits for `write` to end.
   */
  inTurn<R>(write: () => Promise<R>): Promise<R> {
    const result = this.lastWrite.then(write).finally(() => this.resetCachedData());
    this.lastWrite = result.catch(() => undefined);
    return result;
  }

  protected toRows(records: object[]): Row[] {
    return records.map(record => this.layout.toRow(record));
  }

  private writeInTurn(changes: Changes): Promise<void> {
    return this.inTurn(() => this.applyChanges(changes));
  }

  /** Writes changes that aren't a download. Called only by work that runs `inTurn`. */
  protected applyChanges(changes: Changes): Promise<void> {
    const { rewrites = [], inserts = [] } = changes;
    this.outdateLists([...rewrites.flatMap(({ rows }) => rows), ...inserts]);
    return this.dbService.write(changes);
  }

  /** Notes that these records are being changed here. For them, lists that were requested earlier no longer count. */
  protected outdateLists(records: object[]): void {
    for (const record of records as ServerRecord[]) {
      const id = this.layout.toField(record[this.SERVER_KEYS[0]]);
      if (id) this.writtenAt.set(id, performance.now());
    }
  }

  /** The server ids of records that were written here after a list was requested. */
  protected getWrittenSince(askedAt: number): Value[] {
    return [...this.writtenAt].flatMap(([id, time]) => (time > askedAt ? id : []));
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
      this.logService,
      () => [...this.localStore.tables].map(table => table.dbService as SqlLiteDbService),
    );
  }

  /** Groups rows by the columns that identify them. Records that are not on the server yet have only their local id. */
  private byServerId(rows: Row[]): Rewrites[] {
    const isFresh = (row: Row) => this.layout.columns.includes('id') && !this.layout.isOnServer(row);
    return [
      { rows: rows.filter(row => !isFresh(row)), keys: this.SERVER_KEYS },
      { rows: rows.filter(isFresh), keys: ['id'] },
    ].filter(group => group.rows.length);
  }

  /**
   * Gives a downloaded record the local id of the stored one, by which pages and unsent messages know it, and the
   * columns that updates never rewrite.
   */
  protected takeOver(downloaded: T, stored: Row): void {
    const record: ServerRecord = downloaded;
    for (const column of this.SKIP_COL_UPDATE) record[column] = this.layout.toField(stored[column]);
    if (!stored['id'] || !('id' in record)) return;
    if (record['setId']) record['setId'](stored['id']);
    else record['id'] = stored['id'];
  }

  /**
   * Merges downloaded objects with the stored ones. With `part`, matching rows that the server no longer has are
   * deleted.
   */
  private async merge(objects: Iterable<T>, askedAt: number, part?: QueryOptions<T>): Promise<void> {
    if (askedAt < this.localStore.emptiedAt) return;
    const kept = await this.keptRows(askedAt);
    const stored = await this.storedRows(Array.isArray(objects) ? objects : undefined);
    const downloaded = new Set<string>();
    const rewrites = new Map<string, Row>();
    // A list may contain a record twice, for example if the record changes between two pages.
    const inserts = new Map<string, Row>();
    await pacedForEach(objects, object => {
      const key = this.keyOf(object);
      downloaded.add(key);
      if (!(object as ServerRecord)['tarVEXId'] || kept.isKept(object)) return;
      const row = stored.get(key);
      if (row) this.takeOver(object, row);
      (row ? rewrites : inserts).set(key, this.toRows([object])[0]);
    });
    const known = part ? await this.dbService.select(part as QueryOptions, ['id', ...this.SERVER_KEYS]) : [];
    const staying = new Set(kept.rows.map(({ id }) => id));
    const removals = known
      .filter(row => !staying.has(row['id']) && !downloaded.has(this.keyOf(row)))
      .map(({ id }) => id as string);
    await this.dbService.write({
      removals,
      rewrites: [{ rows: [...rewrites.values()], keys: this.SERVER_KEYS }],
      inserts: [...inserts.values()],
    });
  }

  private async replace(objects: Iterable<T>, askedAt: number): Promise<void> {
    if (askedAt < this.localStore.emptiedAt) return;
    const kept = await this.keptRows(askedAt);
    const stored = await this.storedRows();
    const downloaded = new Set<string>();
    const arriving = new Map<string | Row, Row>();
    await pacedForEach(objects, object => {
      const key = this.keyOf(object);
      downloaded.add(key);
      if (kept.isKept(object)) return;
      const row = stored.get(key);
      if (row) this.takeOver(object, row);
      const [arrived] = this.toRows([object]);
      arriving.set(this.layout.isOnServer(arrived) ? key : arrived, arrived);
    });
    const staying = kept.rows.filter(
      row => kept.isUnsent(row) || !this.layout.isOnServer(row) || downloaded.has(this.keyOf(row)),
    );
    await this.dbService.write({ insteadOfAll: true, inserts: [...staying, ...arriving.values()] });
  }

  /** The stored rows of the given records, or all rows, by the text that identifies them. */
  private async storedRows(records?: ServerRecord[]): Promise<Map<string, Row>> {
    const [key] = this.SERVER_KEYS;
    const columns = [...new Set([...this.SERVER_KEYS, ...this.TAKEN_OVER, ...this.SKIP_COL_UPDATE])];
    const rows = await this.dbService.select(
      records ? { findIn: { [key]: records.map(record => record[key]) } } : {},
      columns.filter(column => this.layout.columns.includes(column)),
    );
    return new Map(rows.filter(row => this.layout.isOnServer(row)).map(row => [this.keyOf(row), row]));
  }

  /** The text that identifies a row or an object by its keys. */
  protected keyOf(record: object, keys = this.SERVER_KEYS): string {
    return keys.map(key => this.layout.toValue(key, (record as ServerRecord)[key])).join();
  }

  /** The stored rows that a download must not touch: drafts, records with unsent messages and what is newer than it. */
  private async keptRows(askedAt: number) {
    if (!this.getIsDraft()) return { rows: [], isUnsent: () => false, isKept: () => false };
    const unsent = new Set<Value>([...this.getWrittenSince(askedAt), ...((await this.getApiTarvexIds()) ?? [])]);
    const isUnsent = (record: object) => unsent.has((record as ServerRecord)['tarVEXId']);
    const rows = await this.dbService.select({
      whereClauseCond: [
        {
          where: `${this.DRAFTS.where} OR tarVEXId IN (SELECT value FROM json_each(?))`,
          value: [JSON.stringify([...unsent])],
          test: record => this.DRAFTS.test(record) || isUnsent(record),
        },
      ],
    });
    const known = new Set(rows.filter(row => this.layout.isOnServer(row)).map(row => this.keyOf(row)));
    return { rows, isUnsent, isKept: (record: object) => isUnsent(record) || known.has(this.keyOf(record)) };
  }
}

/** A download of at most this many records reads only the stored rows of these records. */
const FEW = 100;

/** One object after the other: thousands at once would need more memory than a phone has to spare. */
function* mapped<T>(records: ServerRecord[], model: ModelClass<T>): Generator<T> {
  for (const record of records) yield fromServer(model, record);
}

/** A table that holds one object: settings, the user, the tokens. */
export abstract class SingleObjectTableService<T extends object> extends TableService<T, T | null> {
  override readonly IS_SINGLE_OBJECT = true;
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'id', type: 'int', isIndex: false },
  ];

  override store(object: T): Promise<void> {
    return this.inTurn(() => this.write(object));
  }

  /** Replaces the stored object. Called only by work that runs `inTurn`. */
  protected write(object: T): Promise<void> {
    const [row] = this.toRows([object]);
    return this.dbService.write({ insteadOfAll: true, inserts: [{ ...row, id: 0 }] });
  }
}
