import { ServerRecord } from './server-record';
import { Column, Row, Value } from './table-types';

const NUMBER = /^[+-]?\d{1,15}(\.\d+)?$/;

/** How the records of a table become rows and rows become records, in either storage variant. */
export class TableLayout {
  readonly columns: string[];
  /** The columns that rewrites change. */
  readonly rewritten: string[];
  private readonly types: Map<string, Column['type']>;

  constructor(
    readonly structure: Column[],
    private readonly skipped: string[],
  ) {
    this.columns = structure.map(column => column.colName);
    this.rewritten = this.columns.filter(column => !skipped.includes(column));
    this.types = new Map(structure.map(column => [column.colName, column.type]));
  }

  toRow(record: object): Row {
    const fields = record as ServerRecord;
    return Object.fromEntries(
      this.columns.map(column => [
        column,
        column === 'record' ? JSON.stringify(record) : this.toValue(column, fields[column]),
      ]),
    );
  }

  /**
   * The value of a field as its column holds it. It is converted here as SQLite would do it, so that both storage
   * variants compare the same values.
   */
  toValue(column: string, field: unknown): Value {
    if (field === undefined) return null;
    if (typeof field === 'object') return JSON.stringify(field);
    const value = typeof field === 'boolean' ? Number(field) : (field as Value);
    const type = this.types.get(column);
    if (type === 'text') return String(value);
    return type && typeof value === 'string' && NUMBER.test(value) ? Number(value) : value;
  }

  /** The value of the field, read from its column. Null is stored there as the text "null". */
  toField(value: Value): Value {
    return value === 'null' ? null : value;
  }

  /** Whether the server knows the record. */
  isOnServer(row: Row): boolean {
    return !!this.toField(row['tarVEXId']);
  }

  /** The record of a row. Undefined if the row never got one. */
  toRecord(row: Row, extraColumns: string[] = []): ServerRecord | undefined {
    if (!this.types.has('record')) return { ...row };
    const record: ServerRecord | null = JSON.parse((row['record'] as string | null) ?? 'null');
    if (!record) return undefined;
    for (const column of this.skipped) record[column] = this.toField(row[column]);
    for (const column of ['RowNum', ...extraColumns]) if (column in row) record[column] = row[column];
    return record;
  }

  /** The record of a row, with the values of columns that were changed later without the record. */
  toCurrentRecord(row: Row): ServerRecord {
    const record = this.toRecord(row) ?? {};
    for (const column of this.columns)
      if (column !== 'record' && this.toValue(column, record[column]) !== row[column]) record[column] = row[column];
    return record;
  }
}
