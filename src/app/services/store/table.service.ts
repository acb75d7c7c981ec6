import { Column, ModelClass, QueryOptions, TableStore, Value } from './table-types';
import { ServerRecord } from './server-record';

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
  isTableExists = 0;
  isDataLoaded = false;
  isBrowser?: boolean;

  abstract createObject(record: ServerRecord): T;

  /** Whether the table keeps drafts that a download must not overwrite. */
  getIsDraft(): boolean {
    return false;
  }

  /** The server ids of records with messages that are still to be sent. */
  async getApiTarvexIds(): Promise<number[] | null> {
    return null;
  }

  resetCachedData(): void {
    this.isDataLoaded = false;
  }

  get dbService(): TableStore<T, All> {
    throw new Error('The storage variants are being built.');
  }

  get(options: QueryOptions<T> & { returnFirst: true }): Promise<T | undefined>;
  get(options?: QueryOptions<T>): Promise<All>;
  get(options?: QueryOptions<T>): Promise<All | T | undefined> {
    return this.dbService.get(options);
  }

  getById(id: string): Promise<T | undefined> {
    return this.get({ filters: { id }, returnFirst: true });
  }

  getBytarVEXId(tarVEXId: number): Promise<T | undefined> {
    return this.get({ filters: { tarVEXId }, returnFirst: true });
  }

  getCount(options?: QueryOptions<T>): Promise<number> {
    return this.dbService.getCount(options);
  }

  getTarvexIds(options?: QueryOptions<T>): Promise<number[]> {
    return this.dbService.getTarvexIds(options);
  }

  getIds(options?: QueryOptions<T>): Promise<string[]> {
    return this.dbService.getIds(options);
  }

  getColumn(statement: string, column: string, values?: Value[]): Promise<Value[]> {
    return this.dbService.getColumn(statement, column, values);
  }

  getValues(column: string, options?: QueryOptions<T>): Promise<Value[]> {
    return this.dbService.getValues(column, options);
  }

  getMultipleColumns(statement: string): Promise<ServerRecord[]> {
    return this.dbService.getMultipleColumns(statement);
  }

  getRecordsBySqlQuery(options: QueryOptions<T>): Promise<ServerRecord[]> {
    return this.dbService.getRecordsBySqlQuery(options);
  }

  getRecordsCountBySqlQuery(options: QueryOptions<T>): Promise<number> {
    return this.dbService.getRecordsCountBySqlQuery(options);
  }

  getIdsNotExists<V extends Value>(values: V[], column = 'tarVEXId'): Promise<V[]> {
    return this.dbService.getIdsNotExists(values, column);
  }

  runSqlStatement(statement: string, values?: Value[]): Promise<ServerRecord[] | undefined> {
    return this.dbService.runSqlStatement(statement, values);
  }

  store(records: T | T[], append = false): Promise<unknown> {
    return this.dbService.store(records, append);
  }

  updateAPIData(records: ServerRecord[], checkLocalData: boolean, model: ModelClass<T>): Promise<unknown> {
    return this.dbService.updateAPIData(records, checkLocalData, model);
  }

  update(changes: ServerRecord, key: string | number, isServerId = false): Promise<void> {
    return this.dbService.update(changes, key, isServerId);
  }

  updateBytarVEXId(changes: ServerRecord, tarVEXId: number): Promise<void> {
    return this.update(changes, tarVEXId, true);
  }

  updateRecordByUUID(record: T): Promise<void> {
    return this.dbService.updateRecordByUUID(record);
  }

  updateRecordByTarvexId(record: T): Promise<void> {
    return this.dbService.updateRecordByTarvexId(record);
  }

  updateBulkWithTarvexId(records: T[], byLocalId = false): Promise<unknown> {
    return this.dbService.updateBulkWithTarvexId(records, byLocalId);
  }

  updateBulkWithKeys(records: T[], keys: string[]): Promise<unknown> {
    return this.dbService.updateBulkWithKeys(records, keys);
  }

  updateRecordByKey(records: T[], key: string): Promise<unknown> {
    return this.dbService.updateRecordByKey(records, key);
  }

  updateOrInsertBulkWithTarvexId(records: T[]): Promise<unknown> {
    return this.dbService.updateOrInsertBulkWithTarvexId(records);
  }

  save(record: T, id: string): Promise<void> {
    return this.dbService.save(record, id);
  }

  updateOnCondition(changes: Record<string, Value>, options: QueryOptions<T>): Promise<void> {
    return this.dbService.updateOnCondition(changes, options);
  }

  delete(options?: QueryOptions<T>): Promise<void> {
    return this.dbService.delete(options);
  }

  deleteById(id: string): Promise<void> {
    return this.delete({ filters: { id } });
  }

  deleteDBRecord(options: QueryOptions<T>, all = false): Promise<void> {
    return this.dbService.deleteDBRecord(options, all);
  }

  dropDBTable(): Promise<void> {
    return this.dbService.dropDBTable();
  }

  vacuumDB(): Promise<void> {
    return this.dbService.vacuumDB();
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
