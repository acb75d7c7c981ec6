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

export interface QueryOptions<T = never> {
  filters?: Record<string, Value>;
  findIn?: Record<string, Value | Value[]>;
  /** Joined by AND, each in its own parentheses. */
  whereClauseCond?: Condition[];
  /** The `sqlStatement` ends with conditions of its own. */
  hasWhereCondition?: boolean;
  returnFirst?: boolean;
  /** Fields or functions of the objects; with `addRowNumColumn` the columns that the rows are numbered by. */
  sortBy?: (string | ((record: T) => unknown))[];
  /** Columns, each with DESC where it falls: "companyId, name DESC". */
  orderBy?: string;
  limit?: number;
  /** Without a `limit` it starts a page. */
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
  /** Local ids. */
  removals?: string[];
  rewrites?: Rewrites[];
  inserts?: Row[];
}

/** What a storage variant does for a table service: it keeps rows. Every write is done whole or not at all. */
export interface TableStore {
  select(options: QueryOptions, columns?: string[]): Promise<Row[]>;
  count(options: QueryOptions): Promise<number>;
  write(changes: Changes): Promise<void>;
  set(changes: Row, options: QueryOptions): Promise<void>;
  remove(options: QueryOptions): Promise<void>;
  drop(): Promise<void>;
  /** Gives what an older app version stored the current columns. */
  migrate(): Promise<void>;
  /** The rows that a statement of the calling code yields; nothing where there is no SQL. */
  run(statement: string, values: Value[]): Promise<Row[] | undefined>;
}
