import { SQLiteDBConnection } from '@capacitor-community/sqlite';
import { environment } from '../../../environments/environment';
import { LogService } from '../shell/log.service';
import { DBConnectionService } from './db-connection.service';
import { TableLayout } from './table-layout';
import { Changes, QueryOptions, Row, TableStore, Value } from './table-types';

interface Statement {
  statement: string;
  values: Value[];
}

/** The most values that one statement may bind. */
const MAX_VALUES = 32_766;

/** One table of the phone's SQLite database. */
export class SqlLiteDbService implements TableStore {
  private readonly table = quoted(this.key);

  constructor(
    readonly key: string,
    private readonly layout: TableLayout,
    private readonly blockSize: number,
    private readonly connection: DBConnectionService,
    private readonly logService: LogService,
    /** The SQLite table of another table service, for statements that join it. */
    private readonly tableOf: (key: string) => SqlLiteDbService | undefined,
  ) {}

  async select(options: QueryOptions, columns = ['*']): Promise<Row[]> {
    const { statement, values } = this.query(options, columns.join(), '*');
    const ownOrder = options.addRowNumColumn ? 'RowNum' : options.sqlStatement ? undefined : 'rowid';
    const order = options.orderBy?.replace(/^\s*order by\s/i, '') ?? ownOrder;
    const limit = options.limit ?? (options.offSet === undefined ? undefined : environment.INFINITE_SCROLLING_SIZE);
    const page = limit === undefined ? '' : ` LIMIT ${limit} OFFSET ${options.offSet ?? 0}`;
    return this.read(`${statement} ${options.groupBy ?? ''}${order ? ` ORDER BY ${order}` : ''}${page}`, values);
  }

  async count(options: QueryOptions): Promise<number> {
    const { statement, values } = this.query(options, options.addRowNumColumn ? '*' : 'COUNT(*)', 'COUNT(*)');
    const [row] = await this.read(`${statement} ${options.groupBy ?? ''}`, values);
    return Number(row?.['COUNT(*)'] ?? 0);
  }

  /**
   * The rows come in blocks, for the bridge to the plugin must not carry them all at once. They wait in a temporary
   * table, and one transaction with the last block makes the whole change.
   */
  async write({ insteadOfAll, rewrites = [], keys = [], inserts = [] }: Changes): Promise<void> {
    const columns = this.layout.columns.join();
    // Of several rows with the same keys SQLite would take any: the last one is meant.
    const latest = new Map(rewrites.map(row => [JSON.stringify(keys.map(key => row[key])), row]));
    const rows = [...latest.values(), ...inserts];
    const waiting = `temp.${quoted(`${this.key} (waiting)`)}`;
    const changes = this.layout.rewritten.map(column => `${column} = new.${column}`);
    const matches = keys.map(key => `AND ${this.table}.${key} = new.${key}`).join(' ');
    const change = [
      ...(insteadOfAll ? [sql(`DELETE FROM ${this.table}`)] : []),
      ...(latest.size
        ? [
            sql(
              `UPDATE ${this.table} SET ${changes} FROM ${waiting} AS new WHERE new.rowid <= ${latest.size} ${matches}`,
            ),
          ]
        : []),
      sql(
        `INSERT INTO ${this.table} (${columns}) SELECT ${columns} FROM ${waiting} WHERE rowid > ${latest.size} ORDER BY rowid`,
      ),
      sql(`DROP TABLE ${waiting}`),
    ];
    let set = [sql(`DROP TABLE IF EXISTS ${waiting}`), sql(`CREATE TABLE ${waiting} (${this.definitions()})`)];
    for (let start = 0; start < rows.length; start += this.blockSize) {
      if (start) {
        await this.execute(set);
        set = [];
      }
      set.push(...this.inserts(rows.slice(start, start + this.blockSize), waiting));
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
    const { where, values } = this.conditions(options);
    await this.execute([{ statement: `DELETE FROM ${this.table}${where && ` WHERE ${where}`}`, values }]);
  }

  async drop(): Promise<void> {
    await this.execute([sql(`DROP TABLE IF EXISTS ${this.table}`)]);
  }

  async run(statement: string, values: Value[]): Promise<Row[] | undefined> {
    if (/^\s*(SELECT|WITH|PRAGMA)\b/i.test(statement)) return this.read(statement, values);
    await this.execute([{ statement, values }]);
    return undefined;
  }

  async create(): Promise<void> {
    await this.db().executeSet(this.creation());
  }

  /** The caller's statement, or one of this table, with its conditions; numbered rows in a statement around it. */
  private query(options: QueryOptions, columns: string, numberedColumns: string): Statement {
    const { RowNum, ...filters } = options.filters ?? {};
    const { where, values } = this.conditions(options.addRowNumColumn ? { ...options, filters } : options);
    const numbering = options.addRowNumColumn
      ? `, ROW_NUMBER() OVER (${options.sortBy?.length ? `ORDER BY ${options.sortBy.join()}` : ''}) AS RowNum`
      : '';
    const selection = options.sqlStatement ?? `SELECT ${columns}${numbering} FROM ${this.table}`;
    const statement = selection + (where && (options.hasWhereCondition ? ' AND ' : ' WHERE ')) + where;
    if (!options.addRowNumColumn) return { statement, values };
    const onlyOne = Number(RowNum) > 0;
    return {
      statement: `SELECT ${numberedColumns} FROM (${statement})${onlyOne ? ' WHERE RowNum = ?' : ''}`,
      values: onlyOne ? [...values, RowNum] : values,
    };
  }

  private conditions({ filters = {}, findIn = {}, whereClauseCond = [] }: QueryOptions) {
    const conditions = [
      ...Object.entries(filters).map(([column, value]) => ({
        where: `${column} = ?`,
        value: [this.layout.toValue(column, value)],
      })),
      ...whereClauseCond.map(({ where, value }) => ({ where: `(${where})`, value })),
      // One bound text, however long the list is.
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

  /** Many rows a statement: the plugin prepares every statement anew. */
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

  private async attempt<T>(statement: string, work: (db: SQLiteDBConnection) => Promise<T>): Promise<T> {
    try {
      const db = this.db();
      try {
        return await work(db);
      } catch (error) {
        if (!(await this.mend(messageOf(error)))) throw error;
        return await work(db);
      }
    } catch (error) {
      this.logService.err(`${this.key}: ${statement.slice(0, 300)}`, messageOf(error));
      throw error;
    }
  }

  /** Makes a missing table or adds missing columns. Nothing else can be cured here. */
  private async mend(message: string): Promise<boolean> {
    const missingTable = /no such table: (?:main\.)?(.+?)(?= \(code|: , while|$)/m.exec(message)?.[1];
    if (missingTable) {
      const table = missingTable === this.key ? this : this.tableOf(missingTable);
      await table?.create();
      return !!table;
    }
    const missingColumn = /no such column: (?:\S+\.)?(\w+)|has no column named (\w+)/.exec(message);
    const column = missingColumn?.[1] ?? missingColumn?.[2];
    return !!column && this.layout.columns.includes(column) && this.addMissingColumns();
  }

  /** Brings a table of an older app version up to date: the new columns are filled from the stored records. */
  private async addMissingColumns(): Promise<boolean> {
    const { values = [] } = await this.db().query('SELECT name FROM pragma_table_info(?)', [this.key]);
    const stored = values.map(({ name }) => name);
    const missing = this.layout.structure.filter(({ colName }) => !stored.includes(colName));
    if (!stored.length || !missing.length) return false;
    const fromRecord = missing.map(({ colName }) => {
      const path = `'$.${colName}'`;
      return `${colName} = CASE json_type(record, ${path}) WHEN 'null' THEN 'null' ELSE json_extract(record, ${path}) END`;
    });
    await this.db().executeSet([
      ...missing.map(({ colName, type }) => sql(`ALTER TABLE ${this.table} ADD COLUMN ${colName} ${type}`)),
      ...(stored.includes('record') ? [sql(`UPDATE ${this.table} SET ${fromRecord}`)] : []),
      ...this.creation(),
    ]);
    return true;
  }

  private db(): SQLiteDBConnection {
    if (!this.connection.dbRef) throw new Error('No DB Connection');
    return this.connection.dbRef;
  }
}

const sql = (statement: string): Statement => ({ statement, values: [] });
const quoted = (name: string) => `"${name}"`;
const messageOf = (error: unknown): string => (error as Error)?.message ?? String(error);
