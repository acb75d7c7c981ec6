import { existsSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';

/** Reads the app's database while the app may be using it. Gives `none` if the file doesn't exist. */
function read<T>(file: string, work: (db: DatabaseSync) => T, none: T): T {
  if (!existsSync(file)) return none;
  const db = new DatabaseSync(file, { readOnly: true });
  try {
    return work(db);
  } finally {
    db.close();
  }
}

const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`;

const namesIn = (db: DatabaseSync) =>
  db
    .prepare(`SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name`)
    .all()
    .map(({ name }) => name as string);

/** Every table with the number of its rows. */
export const countTables = (file: string): Record<string, number> =>
  read(
    file,
    db =>
      Object.fromEntries(
        namesIn(db).map(name => [name, db.prepare(`SELECT count(*) AS n FROM ${quoted(name)}`).get()!['n'] as number]),
      ),
    {},
  );

/** The rows of a table, their `record` parsed unless it is encrypted. */
export const readTable = (file: string, table: string): Record<string, unknown>[] | undefined =>
  read(
    file,
    db =>
      namesIn(db).includes(table)
        ? db
            .prepare(`SELECT * FROM ${quoted(table)}`)
            .all()
            .map(row => ({ ...row, record: parsed(row['record']) }))
        : undefined,
    undefined,
  );

/** Replaces some names with others in all records of all tables. */
export function renameInTables(file: string, names: Record<string, string>): void {
  const db = new DatabaseSync(file);
  db.exec('BEGIN');
  const tables = db.prepare(`SELECT m.name FROM sqlite_master m, pragma_table_info(m.name) c WHERE c.name = 'record'`);
  for (const { name: table } of tables.all()) {
    const rename = db.prepare(`UPDATE ${quoted(table as string)} SET record = replace(record, $name, $other)`);
    for (const [name, other] of Object.entries(names)) rename.run({ name, other });
  }
  db.exec('COMMIT');
  db.close();
}

function parsed(record: unknown): unknown {
  try {
    return JSON.parse(String(record));
  } catch {
    return record;
  }
}
