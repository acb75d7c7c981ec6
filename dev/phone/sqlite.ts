import { existsSync, renameSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { DatabaseSync, type SQLInputValue, type StatementSync } from 'node:sqlite';

type Row = Record<string, unknown>;
type Values = SQLInputValue[];
interface Statement {
  statement: string;
  values: Values | Values[];
}
interface Target {
  database: string;
}
interface Writing extends Target {
  transaction?: boolean;
  returnMode?: string;
}

/**
 * The phone's SQLite plugin over real database files (or memory), one database for each connection name. It answers,
 * refuses and misunderstands as the plugin's native code does.
 */
export class SqlitePlugin {
  private readonly connections = new Map<string, DatabaseSync | undefined>();
  private readonly pathOf: (name: string) => string;
  private readonly platform: 'android' | 'ios';

  constructor(pathOf: (name: string) => string = () => ':memory:', platform: 'android' | 'ios' = 'android') {
    this.pathOf = pathOf;
    this.platform = platform;
  }

  createConnection({ database }: Target): void {
    if (this.connections.has(database)) throw new Error(`CreateConnection: Connection ${database} already exists`);
    this.connections.set(database, undefined);
  }

  open({ database }: Target): void {
    this.checkConnection('Open', database);
    if (this.connections.get(database)) return;
    const db = new DatabaseSync(this.pathOf(database));
    // This phone never loses power. To wait for the disk would hold up every other phone of the host.
    db.exec('PRAGMA synchronous = OFF');
    this.connections.set(database, db);
  }

  close({ database }: Target): void {
    this.db('Close', database).close();
    this.connections.set(database, undefined);
  }

  closeConnection({ database }: Target): void {
    this.checkConnection('CloseConnection', database);
    this.connections.get(database)?.close();
    this.connections.delete(database);
  }

  /** A restarted web view knows no connections; the plugin then drops its own, so that both sides agree. */
  checkConnectionsConsistency({ dbNames }: { dbNames: string[] }): { result: boolean } {
    for (const name of this.connections.keys()) if (!dbNames.includes(name)) this.closeConnection({ database: name });
    const result = dbNames.length > 0 && dbNames.length === this.connections.size;
    if (!result) this.closeAll();
    return { result };
  }

  closeAll(): void {
    for (const database of [...this.connections.keys()]) this.closeConnection({ database });
  }

  isDBOpen({ database }: Target): { result: boolean } {
    this.checkConnection('IsDBOpen', database);
    return { result: !!this.connections.get(database) };
  }

  getTableList({ database }: Target): { values: string[] } {
    const tables = this.db('GetTableList', database).prepare(
      `SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY rootpage DESC`,
    );
    return { values: tables.all().map(({ name }) => name as string) };
  }

  isTableExists({ database, table }: Target & { table: string }): { result: boolean } {
    return { result: this.getTableList({ database }).values.includes(table) };
  }

  /** Takes over the files of an older app, which have no suffix. On Android they lie beside the plugin's own. */
  moveDatabasesAndAddSuffix({ folderPath, dbNameList }: { folderPath: string; dbNameList: string[] }): void {
    for (const name of dbNameList) {
      const path = this.pathOf(name);
      const older = join(dirname(path), folderPath === 'default' ? '' : folderPath, name);
      if (existsSync(older)) renameSync(older, path);
    }
  }

  beginTransaction({ database }: Target) {
    const db = this.db('BeginTransaction', database);
    if (db.isTransaction) throw new Error('BeginTransaction: Failed in beginTransactionAlready in transaction');
    db.exec('BEGIN');
    return { changes: { changes: 0 } };
  }

  commitTransaction({ database }: Target) {
    const db = this.db('CommitTransaction', database);
    if (!db.isTransaction) throw new Error('CommitTransaction: Failed in commitTransactionNo transaction active');
    db.exec('COMMIT');
    return { changes: { changes: 0 } };
  }

  rollbackTransaction({ database }: Target) {
    const db = this.db('RollbackTransaction', database);
    if (db.isTransaction) db.exec('ROLLBACK');
    return { changes: { changes: 0 } };
  }

  isTransactionActive({ database }: Target): { result: boolean } {
    return { result: this.db('IsTransactionActive', database).isTransaction };
  }

  query({ database, statement, values }: Target & { statement: string; values: Values }) {
    const db = this.db('Query', database);
    return { values: named('Query', () => this.rows(db.prepare(statement), values)) };
  }

  run({ statement, values, ...options }: Writing & { statement: string; values: Values }) {
    return this.write('Run', options, db => this.runOne(db.prepare(statement), values, options.returnMode));
  }

  /**
   * Like the plugin, drops everything from "--" to the end of a line and splits the text at each ";" that ends a line,
   * even inside quotes.
   */
  execute({ statements, ...options }: Writing & { statements: string }) {
    const { changes } = this.write('Execute', options, db => {
      const uncommented = statements.replace(/--.*/g, '');
      for (const statement of uncommented.split(';\n')) if (statement.trim()) db.prepare(statement).run();
      return [];
    });
    return { changes: { changes: changes.changes } };
  }

  executeSet({ set, ...options }: Writing & { set: Statement[] }) {
    if (!set.length) throw new Error('ExecuteSet: Must provide a non-empty set of SQL statements');
    return this.write('ExecuteSet', options, db => {
      const answers: Row[] = [];
      let last = '';
      let prepared!: StatementSync;
      for (const { statement, values } of set) {
        if (!values) throw new Error('No value for values');
        if (statement !== last) prepared = db.prepare((last = statement));
        for (const row of this.rowsOfValues(statement, values)) {
          answers.push(...this.runOne(prepared, row, options.returnMode));
        }
      }
      return answers;
    });
  }

  /**
   * The rows of values with which a statement runs, once for each row. On Android only an INSERT takes several rows.
   * Any other statement then runs once, with nothing bound.
   */
  private rowsOfValues(statement: string, values: Values | Values[]): Values[] {
    if (!Array.isArray(values[0])) return [values as Values];
    const takesRows = this.platform === 'ios' || /VALUES \(\?(,\s*\?\s*)*\)/i.test(statement);
    return takesRows ? (values as Values[]) : [[]];
  }

  private write(method: string, { database, transaction = true }: Writing, work: (db: DatabaseSync) => Row[]) {
    const db = this.db(method, database);
    return named(method, () => {
      if (transaction && db.isTransaction) throw new Error('Failed in beginTransactionAlready in transaction');
      const before = totals(db).changes;
      if (transaction) db.exec('BEGIN');
      try {
        const values = work(db);
        if (transaction) db.exec('COMMIT');
        const { changes, lastId } = totals(db);
        return { changes: { changes: changes - before, lastId, values } };
      } catch (error) {
        if (transaction && db.isTransaction) db.exec('ROLLBACK');
        throw error;
      }
    });
  }

  private runOne(prepared: StatementSync, values: Values, returnMode = 'no'): Row[] {
    if (returnMode !== 'no') return this.rows(prepared, values);
    prepared.run(...bindable(values));
    return [];
  }

  /** On iOS rows lose the order of their columns, so an extra first row lists the columns in order. */
  private rows(prepared: StatementSync, values: Values): Row[] {
    const rows: Row[] = prepared.all(...bindable(values));
    if (this.platform === 'ios' && rows.length) rows.unshift({ ios_columns: Object.keys(rows[0]) });
    return rows;
  }

  private checkConnection(method: string, database: string): void {
    if (!this.connections.has(database)) throw new Error(`${method}: No available connection for database ${database}`);
  }

  private db(method: string, database: string): DatabaseSync {
    this.checkConnection(method, database);
    const db = this.connections.get(database);
    if (!db) throw new Error(`${method}: database ${database} not opened`);
    return db;
  }
}

/** Puts the name of the operation in front of the message of a failure. */
function named<T>(method: string, work: () => T): T {
  try {
    return work();
  } catch (error) {
    throw new Error(`${method}: ${(error as Error).message}`);
  }
}

const bindable = (values: Values): Values =>
  values.map(value => (typeof value === 'boolean' ? Number(value) : (value ?? null)));

const totals = (db: DatabaseSync) =>
  db.prepare('SELECT total_changes() AS changes, last_insert_rowid() AS lastId').get() as {
    changes: number;
    lastId: number;
  };
