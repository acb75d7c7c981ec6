import { ServerRecord } from './server-record';

export type Value = string | number | boolean | null;

export interface Column {
  colName: string;
  type: 'int' | 'text' | 'number' | 'string';
  isIndex: boolean;
}

/**
 * A condition in SQL, and the same condition as a function for a plain browser. Values from outside belong in `value`,
 * never in the text of the SQL.
 */
export interface Condition {
  where: string;
  value: Value[];
  test: (record: ServerRecord) => boolean;
}

export interface QueryOptions<T = never> {
  filters?: Record<string, Value>;
  findIn?: Record<string, Value | Value[]>;
  /** Conditions that are joined by AND, each in its own parentheses. */
  whereClauseCond?: Condition[];
  /** Whether the `sqlStatement` ends with conditions of its own. */
  hasWhereCondition?: boolean;
  returnFirst?: boolean;
  /**
   * What the records are sorted by: fields, or functions of a record. With `addRowNumColumn`, the columns by which the
   * rows are numbered.
   */
  sortBy?: (string | ((record: T) => unknown))[];
  /** Columns, with DESC for those in descending order: "companyId, name DESC". */
  orderBy?: string;
  limit?: number;
  /** How many rows are skipped. Without a `limit`, one page of the usual length follows. */
  offSet?: number;
  addRowNumColumn?: boolean;
  sqlStatement?: string;
  groupBy?: string;
  extraOutputParams?: string[];
}

/** A model class whose objects read a server record. */
export type ModelClass<T> = new (stored?: ServerRecord) => T & { mapAPIData(record?: ServerRecord): void };

/** A record as it is stored: its JSON text and copies of the fields that the table filters by. */
export type Row = Record<string, Value>;

/** Rows that take the place of the stored ones with the same values in all `keys`. */
export interface Rewrites {
  rows: Row[];
  keys: string[];
}

export interface Changes {
  insteadOfAll?: boolean;
  /** The local ids of the rows that are deleted. */
  removals?: string[];
  rewrites?: Rewrites[];
  inserts?: Row[];
}

/**
 * Keeps the rows of a table service, in SQLite or in a browser's storage. Every write is done completely or not at all.
 */
export interface TableStore {
  select(options: QueryOptions, columns?: string[]): Promise<Row[]>;
  count(options: QueryOptions): Promise<number>;
  write(changes: Changes): Promise<void>;
  set(changes: Row, options: QueryOptions): Promise<void>;
  remove(options: QueryOptions): Promise<void>;
  drop(): Promise<void>;
  /** Adapts a table that an older app version has stored to the current columns. */
  migrate(): Promise<void>;
  /**
   * Runs a statement of the caller, and gives the rows that a query finds. Undefined in a plain browser, which has no
   * SQL.
   */
  run(statement: string, values: Value[]): Promise<Row[] | undefined>;
}
