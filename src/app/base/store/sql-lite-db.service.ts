import { SQLiteDBConnection } from '@capacitor-community/sqlite';
import { environment } from '../../../environments/environment';
import { LogService } from '../basics/log.service';
import { DBConnectionService } from './db-connection.service';
import { TableLayout } from './table-layout';
import { Changes, QueryOptions, Row, TableStore, Value } from './table-types';

interface Statement {
  statement: string;
  values: Value[];
}

/** The SQL condition for drafts. A table that could not be upgraded yet may hold true as a text. */
export const IS_DRAFT = `draft IN (1, 'true')`;

/**
 * After how many characters a block of rows ends. The screen stands still while a block is handed to the native side.
 */
const BLOCK_LENGTH = 200_000;

/** The most values that one statement may bind. */
const MAX_VALUES = 32_766;

/** One table of the phone's SQLite database. */
export class SqlLiteDbService implements TableStore {
  private readonly table = quoted(this.key);
  private upToDate?: Promise<void>;

  constructor(
    readonly key: string,
    private readonly layout: TableLayout,
    private readonly blockSize: number,
    private readonly connection: DBConnectionService,
    private readonly logService: LogService,
    /** Gives the tables of all services in use, because a statement may join them. */
    private readonly tables: () => SqlLiteDbService[],
  ) {}

  async select(options: QueryOptions, columns = ['*']): Promise<Row[]> {
    const { statement, values } = this.query(options, columns.join());
    const ownOrder = options.addRowNumColumn ? 'RowNum' : options.sqlStatement ? undefined : 'rowid';
    const order = options.orderBy?.replace(/^\s*order by\s/i, '') ?? ownOrder;
    const limit = options.limit ?? (options.offSet === undefined ? undefined : environment.INFINITE_SCROLLING_SIZE);
    const page = limit === undefined ? '' : ` LIMIT ${limit} OFFSET ${options.offSet ?? 0}`;
    return this.read(`${statement}${order ? ` ORDER BY ${order}` : ''}${page}`, values);
  }

  /**
   * Counts the rows that match. A statement of the caller has to do the counting itself, unless its rows are numbered.
   */
  async count(options: QueryOptions): Promise<number> {
    const { statement, values } = this.query(options, options.addRowNumColumn ? '*' : 'COUNT(*)');
    const counting = options.addRowNumColumn ? `SELECT COUNT(*) FROM (${statement})` : statement;
    const [row] = await this.read(counting, values);
    return Number(row?.['COUNT(*)'] ?? 0);
  }

  /**
   * Hands over the rows in blocks, because all at once would make the screen stand still. They wait in a temporary
   * table until one transaction makes the whole change.
   */
  async write({ insteadOfAll, removals = [], rewrites = [], inserts = [] }: Changes): Promise<void> {
    const waiting = `temp.${quoted(`${this.key} (waiting)`)}`;
    const columns = this.layout.columns.join();
    const changes = this.layout.rewritten.map(column => `${column} = new.${column}`);
    const change = insteadOfAll ? [sql(`DELETE FROM ${this.table}`)] : [];
    if (removals.length) change.push(this.removal({ findIn: { id: removals } }));
    let rows: Row[] = [];
    for (const { rows: changed, keys } of rewrites) {
      // If several rows have the same keys, SQLite would take any of them. The last one is meant.
      const latest = new Map(changed.map(row => [JSON.stringify(keys.map(key => row[key])), row]));
      const first = rows.length + 1;
      rows = [...rows, ...latest.values()];
      // "=" is faster for a single row: with BETWEEN, SQLite may index the whole table first.
      const those = latest.size === 1 ? `= ${first}` : `BETWEEN ${first} AND ${rows.length}`;
      const matches = keys.map(key => ` AND ${this.table}.${key} = new.${key}`).join('');
      change.push(sql(`UPDATE ${this.table} SET ${changes} FROM ${waiting} AS new WHERE new.rowid ${those}${matches}`));
    }
    change.push(
      sql(
        `INSERT INTO ${this.table} (${columns}) SELECT ${columns} FROM ${waiting} WHERE rowid > ${rows.length} ORDER BY rowid`,
      ),
      sql(`DROP TABLE ${waiting}`),
    );
    rows = [...rows, ...inserts];

    let set = [sql(`DROP TABLE IF EXISTS ${waiting}`), sql(`CREATE TABLE ${waiting} (${this.definitions()})`)];
    for (const [index, block] of this.blocksOf(rows).entries()) {
      if (index) {
        await this.execute(set);
        set = [];
      }
      set.push(...this.inserts(block, waiting));
    }
    await this.execute([...set, ...change]);
  }

  async set(changes: Row, options: QueryOptions): Promise<void> {
    const columns = Object.keys(changes);
    const { where, values } = this.conditions(options);
    await this.execute([
      {
        statement: `UPDATE ${this.table} SET ${columns.map(column => `${column} = ?`)}${where && ` WHERE ${where}`}`,
        values: [...columns.map(column => this.layout.toValue(column, changes[column])), ...values],
      },
    ]);
  }

  async remove(options: QueryOptions): Promise<void> {
    await this.execute([this.removal(options)]);
  }

  async drop(): Promise<void> {
    await this.execute([sql(`DROP TABLE IF EXISTS ${this.table}`)]);
  }

  async migrate(): Promise<void> {
    const stored = await this.storedColumns();
    if (stored.length) await this.rebuild(stored);
  }

  async run(statement: string, values: Value[]): Promise<Row[] | undefined> {
    if (isQuery(statement)) return this.read(statement, values);
    await this.execute([{ statement, values }]);
    return undefined;
  }

  private removal(options: QueryOptions): Statement {
    const { where, values } = this.conditions(options);
    return { statement: `DELETE FROM ${this.table}${where && ` WHERE ${where}`}`, values };
  }

  /**
   * The caller's statement, or a query of this table, with the conditions of the options. Numbered rows need another
   * statement around it.
   */
  private query(options: QueryOptions, columns: string): Statement {
    const { addRowNumColumn, sortBy, groupBy = '', hasWhereCondition } = options;
    const { RowNum, ...filters } = options.filters ?? {};
    const { where, values } = this.conditions(addRowNumColumn ? { ...options, filters } : options);
    const numbering = `*, ROW_NUMBER() OVER (${sortBy?.length ? `ORDER BY ${sortBy.join()}` : ''}) AS RowNum`;
    const selection = options.sqlStatement ?? `SELECT ${addRowNumColumn ? numbering : columns} FROM ${this.table}`;
    const statement = selection + (where && (hasWhereCondition ? ' AND ' : ' WHERE ')) + where;
    if (!addRowNumColumn) return { statement: `${statement} ${groupBy}`, values };
    const onlyOne = Number(RowNum) > 0 ? ` WHERE RowNum = ${Number(RowNum)}` : '';
    return { statement: `SELECT ${columns} FROM (${statement})${onlyOne} ${groupBy}`, values };
  }

  private conditions({ filters = {}, findIn = {}, whereClauseCond = [] }: QueryOptions) {
    const conditions = [
      ...Object.entries(filters).map(([column, value]) => ({
        where: `${column} = ?`,
        value: [this.layout.toValue(column, value)],
      })),
      ...whereClauseCond.map(({ where, value }) => ({ where: `(${where})`, value })),
      // The list is handed over as one text, because the number of values in a statement is limited.
      ...Object.entries(findIn).map(([column, values]) => ({
        where: `${column} IN (SELECT value FROM json_each(?))`,
        value: [JSON.stringify([values].flat().map(value => this.layout.toValue(column, value)))],
      })),
    ];
    return {
      where: conditions.map(condition => condition.where).join(' AND '),
      values: conditions.flatMap(condition => condition.value),
    };
  }

  private creation(): Statement[] {
    const indexes = this.layout.structure
      .filter(column => column.isIndex)
      .map(({ colName }) => {
        const name = quoted(`${colName}_${this.key.replaceAll('-', '_')}`);
        return sql(`CREATE INDEX IF NOT EXISTS ${name} ON ${this.table} (${colName})`);
      });
    return [sql(`CREATE TABLE IF NOT EXISTS ${this.table} (${this.definitions()})`), ...indexes];
  }

  private definitions(): string {
    return this.layout.structure.map(({ colName, type }) => `${colName} ${type}`).join();
  }

  /** Blocks of `blockSize` rows, or of fewer if the rows are large, such as those with photos. */
  private blocksOf(rows: Row[]): Row[][] {
    const blocks: Row[][] = [];
    let size = Infinity;
    for (const row of rows) {
      if (size > BLOCK_LENGTH || blocks.at(-1)!.length === this.blockSize) {
        blocks.push([]);
        size = 0;
      }
      blocks.at(-1)!.push(row);
      for (const value of Object.values(row)) if (typeof value === 'string') size += value.length;
    }
    return blocks;
  }

  /** Statements that insert many rows each, because the plugin has to prepare every single statement. */
  private inserts(rows: Row[], table: string): Statement[] {
    const { columns } = this.layout;
    const size = Math.floor(MAX_VALUES / columns.length);
    const place = `(${columns.map(() => '?')})`;
    return Array.from({ length: Math.ceil(rows.length / size) }, (_, index) => {
      const block = rows.slice(index * size, (index + 1) * size);
      return {
        statement: `INSERT INTO ${table} (${columns}) VALUES ${block.map(() => place)}`,
        values: block.flatMap(row => columns.map(column => row[column] ?? null)),
      };
    });
  }

  private async read(statement: string, values: Value[]): Promise<Row[]> {
    await this.connection.whenAttempted();
    if (!this.connection.dbRef) return [];
    return this.attempt(statement, async db => (await db.query(statement, values)).values ?? []);
  }

  private async execute(set: Statement[]): Promise<void> {
    if (set.length) await this.attempt(set[0].statement, db => db.executeSet(set));
  }

  private async attempt<T>(
    statement: string,
    work: (db: SQLiteDBConnection) => Promise<T>,
    mended?: string,
  ): Promise<T> {
    try {
      return await work(this.db());
    } catch (error) {
      const message = messageOf(error);
      // Several tables may be missing, one after another. If the same one is reported again, it can't be mended.
      if (message !== mended && (await this.mend(message))) return this.attempt(statement, work, message);
      this.logService.err(`${this.key}: ${statement.slice(0, 300)}`, message.slice(0, 300));
      throw error;
    }
  }

  /** Makes a missing table or adds missing columns, also for a table that is joined. False if nothing could be done. */
  private async mend(message: string): Promise<boolean> {
    const missingTable = /no such table: (?:main\.)?(.+?)(?= \(code|: , while|$)/m.exec(message)?.[1];
    const [, ...columns] = /no such column: (?:\S+\.)?(\w+)|has no column named (\w+)/.exec(message) ?? [];
    const missingColumn = columns.find(Boolean) ?? '';
    const tables = this.tables().filter(
      ({ key, layout }) => key === missingTable || layout.columns.includes(missingColumn),
    );
    for (const table of tables) await table.bringUpToDate();
    return tables.length > 0;
  }

  /**
   * Makes the table or adds its missing columns. Statements that run at the same time share this work, because they all
   * lack the same.
   */
  private bringUpToDate(): Promise<void> {
    return (this.upToDate ??= this.createOrExtend().finally(() => (this.upToDate = undefined)));
  }

  private async createOrExtend(): Promise<void> {
    const stored = await this.storedColumns();
    const isOutdated = stored.length > 0 && this.layout.columns.some(column => !stored.includes(column));
    await (isOutdated ? this.rebuild(stored) : this.execute(this.creation()));
  }

  private async storedColumns(): Promise<string[]> {
    const { values = [] } = await this.db().query('SELECT name FROM pragma_table_info(?)', [this.key]);
    return values.map(({ name }) => name);
  }

  /** Moves the rows into a table with the current columns, without reading them into the app. */
  private async rebuild(stored: string[]): Promise<void> {
    const rebuilt = quoted(`${this.key} (rebuilt)`);
    const values = this.layout.columns.map(column => this.rebuiltValue(column, stored));
    // `execute` would answer a failure by mending the table, but the table is being mended here already.
    await this.db().executeSet([
      sql(`DROP TABLE IF EXISTS ${rebuilt}`),
      sql(`CREATE TABLE ${rebuilt} (${this.definitions()})`),
      sql(`INSERT INTO ${rebuilt} SELECT ${values} FROM ${this.table} ORDER BY rowid`),
      sql(`DROP TABLE ${this.table}`),
      sql(`ALTER TABLE ${rebuilt} RENAME TO ${this.table}`),
      ...this.creation(),
    ]);
  }

  /**
   * The SQL for a column's value in the rebuilt table: that of the record, unless the column was changed without the
   * record. Older versions may have written true and false as texts.
   */
  private rebuiltValue(column: string, stored: string[]): string {
    const isStored = stored.includes(column);
    if (column === 'record' || !stored.includes('record')) return isStored ? column : 'NULL';
    const path = `'$.${column}'`;
    const field = `json_extract(record, ${path})`;
    const copy = `CASE json_type(record, ${path}) WHEN 'null' THEN 'null' ELSE ${field} END`;
    if (!isStored) return copy;
    const isCopy = `${column} IS NULL OR ${column} = ${field}`;
    return `CASE WHEN ${isCopy} THEN ${copy} WHEN ${column} = 'true' THEN 1 WHEN ${column} = 'false' THEN 0 ELSE ${column} END`;
  }

  private db(): SQLiteDBConnection {
    if (!this.connection.dbRef) throw new Error('No DB Connection');
    return this.connection.dbRef;
  }
}

export const isQuery = (statement: string) => /^\s*(SELECT|WITH|PRAGMA)\b/i.test(statement);

const sql = (statement: string): Statement => ({ statement, values: [] });
const quoted = (name: string) => `"${name}"`;
const messageOf = (error: unknown): string => (error as Error)?.message ?? String(error);
