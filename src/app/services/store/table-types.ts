import { ServerRecord } from './server-record';

export type Value = string | number | boolean | null;

export interface Column {
  colName: string;
  type: 'int' | 'text' | 'number' | 'string';
  isIndex: boolean;
}

/** A condition that the app's own code writes in SQL, its outside values bound, and the same test for a browser. */
export interface Condition {
  where: string;
  value: Value[];
  test: (record: ServerRecord) => boolean;
}

export interface QueryOptions<T = ServerRecord> {
  filters?: Record<string, Value>;
  findIn?: Record<string, Value | Value[]>;
  /** Joined by AND, each in its own parentheses. */
  whereClauseCond?: Condition[];
  hasWhereCondition?: boolean;
  returnFirst?: boolean;
  sortBy?: (string | ((record: T) => unknown))[];
  orderBy?: string;
  limit?: number;
  offSet?: number;
  addRowNumColumn?: boolean;
  sqlStatement?: string;
  groupBy?: string;
  extraOutputParams?: string[];
}

/** A model class whose objects read a server record. */
export type ModelClass<T> = new (stored?: ServerRecord) => T & { mapAPIData(record?: ServerRecord): void };

/** What both storage variants do for a table service. Its operations are explained where `TableService` offers them. */
export interface TableStore<T, All> {
  get(options?: QueryOptions<T>): Promise<All | T | undefined>;
  getCount(options?: QueryOptions<T>): Promise<number>;
  getTarvexIds(options?: QueryOptions<T>): Promise<number[]>;
  getIds(options?: QueryOptions<T>): Promise<string[]>;
  getColumn(statement: string, column: string, values?: Value[]): Promise<Value[]>;
  getValues(column: string, options?: QueryOptions<T>): Promise<Value[]>;
  getMultipleColumns(statement: string): Promise<ServerRecord[]>;
  getRecordsBySqlQuery(options: QueryOptions<T>): Promise<ServerRecord[]>;
  getRecordsCountBySqlQuery(options: QueryOptions<T>): Promise<number>;
  getIdsNotExists<V extends Value>(values: V[], column: string): Promise<V[]>;
  runSqlStatement(statement: string, values?: Value[]): Promise<ServerRecord[] | undefined>;
  store(records: T | T[], append: boolean): Promise<unknown>;
  updateAPIData(records: ServerRecord[], checkLocalData: boolean, model: ModelClass<T>): Promise<unknown>;
  update(changes: ServerRecord, key: string | number, isServerId: boolean): Promise<void>;
  updateRecordByUUID(record: T): Promise<void>;
  updateRecordByTarvexId(record: T): Promise<void>;
  updateBulkWithTarvexId(records: T[], byLocalId: boolean): Promise<unknown>;
  updateBulkWithKeys(records: T[], keys: string[]): Promise<unknown>;
  updateRecordByKey(records: T[], key: string): Promise<unknown>;
  updateOrInsertBulkWithTarvexId(records: T[]): Promise<unknown>;
  save(record: T, id: string): Promise<void>;
  updateOnCondition(changes: Record<string, Value>, options: QueryOptions<T>): Promise<void>;
  delete(options?: QueryOptions<T>): Promise<void>;
  deleteDBRecord(options: QueryOptions<T>, all: boolean): Promise<void>;
  dropDBTable(): Promise<void>;
  vacuumDB(): Promise<void>;
}
