import { DatabaseSync, type SQLInputValue } from 'node:sqlite';

type Values = SQLInputValue[];
interface Statement {
  statement: string;
  values?: Values | Values[];
}

/** The phone's SQLite plugin over a real database file (or memory), one database a connection name. */
export class SqlitePlugin {
  private readonly databases = new Map<string, DatabaseSync>();
  private readonly pathOf: (name: string) => string;

  constructor(pathOf: (name: string) => string = () => ':memory:') {
    this.pathOf = pathOf;
  }

  createConnection(_options: { database: string }): void {}

  open({ database }: { database: string }): void {
    if (!this.databases.has(database)) this.databases.set(database, new DatabaseSync(this.pathOf(database)));
  }

  close({ database }: { database: string }): void {
    this.databases.get(database)?.close();
    this.databases.delete(database);
  }

  closeConnection(): void {}

  /** A restarted web view knows no connections; the plugin then drops its own, so that both sides agree. */
  checkConnectionsConsistency({ dbNames }: { dbNames: string[] }): { result: boolean } {
    const consistent = dbNames.length === this.databases.size && dbNames.length > 0;
    if (!consistent) for (const name of [...this.databases.keys()]) this.close({ database: name });
    return { result: consistent };
  }

  /** There is no older store to take over. */
  moveDatabasesAndAddSuffix(): void {}

  query({ database, statement, values = [] }: { database: string; statement: string; values?: Values }) {
    return {
      values: this.db(database)
        .prepare(statement)
        .all(...bindable(values)),
    };
  }

  run({ database, statement, values = [] }: { database: string; statement: string; values?: Values }) {
    const { changes, lastInsertRowid } = this.db(database)
      .prepare(statement)
      .run(...bindable(values));
    return { changes: { changes: Number(changes), lastId: Number(lastInsertRowid), values: [] } };
  }

  execute({ database, statements }: { database: string; statements: string }) {
    this.db(database).exec(statements);
    return { changes: { changes: 0 } };
  }

  executeSet({ database, set, transaction = true }: { database: string; set: Statement[]; transaction?: boolean }) {
    const db = this.db(database);
    const before = totalChanges(db);
    if (transaction) db.exec('BEGIN');
    try {
      let last = '';
      let prepared = db.prepare('SELECT 1');
      for (const { statement, values = [] } of set) {
        if (statement !== last) prepared = db.prepare((last = statement));
        const rows = Array.isArray(values[0]) ? (values as Values[]) : [values as Values];
        for (const row of rows) prepared.run(...bindable(row));
      }
      if (transaction) db.exec('COMMIT');
    } catch (error) {
      if (transaction) db.exec('ROLLBACK');
      throw error;
    }
    return { changes: { changes: totalChanges(db) - before, lastId: 0, values: [] } };
  }

  /** For whoever looks at the phone from outside. */
  db(database: string): DatabaseSync {
    const db = this.databases.get(database);
    if (!db) throw new Error(`No available connection for database ${database}`);
    return db;
  }
}

const bindable = (values: Values): Values =>
  values.map(value => (typeof value === 'boolean' ? Number(value) : (value ?? null)));

const totalChanges = (db: DatabaseSync): number =>
  Number((db.prepare('SELECT total_changes() AS n').get() as { n: number }).n);
