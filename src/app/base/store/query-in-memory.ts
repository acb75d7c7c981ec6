import { environment } from '../../../environments/environment';
import { ServerRecord } from './server-record';
import { QueryOptions, Value } from './table-types';

/** The text for `orderBy` that sorts by fields of the records which have no column. */
export const fieldOrder = (...fields: string[]): string =>
  fields.map(field => `json_extract(record, '$.${field}')`).join();

/** How a query in memory reads an item: by the values of its columns, and by its whole record. */
export interface Reader<Item> {
  value(item: Item, column: string): Value;
  /** The value in the query options, converted so that it can be compared with the column's. */
  expected(column: string, value: Value): Value;
  record(item: Item): ServerRecord;
}

/** Searches a list in memory, with the same result as SQLite gives for a table. */
export function queryInMemory<Item extends object>(items: Item[], options: QueryOptions, reader: Reader<Item>): Item[] {
  const { RowNum, ...filters } = options.filters ?? {};
  let found = items.filter(matching(options.addRowNumColumn ? { ...options, filters } : options, reader));
  if (options.addRowNumColumn) {
    found = ordered(found, (options.sortBy ?? []).join(), reader).map((item, index) => ({
      ...item,
      RowNum: index + 1,
    }));
    if (Number(RowNum) > 0) found = found.slice(Number(RowNum) - 1, Number(RowNum));
  }
  if (options.orderBy) found = ordered(found, options.orderBy.replace(/^\s*order by\s/i, ''), reader);
  const start = options.offSet ?? 0;
  const limit = options.limit ?? (options.offSet === undefined ? Infinity : environment.INFINITE_SCROLLING_SIZE);
  return found.slice(start, start + limit);
}

export function matching<Item>(options: QueryOptions, reader: Reader<Item>): (item: Item) => boolean {
  const allowed = [...Object.entries(options.filters ?? {}), ...Object.entries(options.findIn ?? {})].map(
    ([column, values]) => [column, new Set([values].flat().map(value => reader.expected(column, value)))] as const,
  );
  const isOneOf = (value: Value, values: Set<Value>) => value !== null && values.has(value);
  return item =>
    allowed.every(([column, values]) => isOneOf(reader.value(item, column), values)) &&
    (options.whereClauseCond ?? []).every(condition => condition.test(reader.record(item)));
}

/**
 * Sorts by terms such as "companyId, name DESC", or by `fieldOrder` for fields without a column. In a term such as
 * "IFNULL(dueDate, '9999-12-31')", the text stands for a missing value.
 */
function ordered<Item>(items: Item[], terms: string, reader: Reader<Item>): Item[] {
  const order = terms.split(/,(?![^(]*\))/).map(term => ({
    field: /'\$\.(\w+)'/.exec(term)?.[1],
    column: /\w+(?!\w*\()/.exec(term)?.[0] ?? '',
    nothing: /'(\w[^']*)'/.exec(term)?.[1],
    sign: /\bdesc\s*$/i.test(term) ? -1 : 1,
  }));
  return [...items].sort((a, b) => {
    for (const { column, field, nothing, sign } of order) {
      const [first, second] = [a, b].map(item => {
        const value: Value = field ? (reader.record(item)[field] ?? null) : reader.value(item, column);
        return nothing && (!value || value === 'null') ? nothing : value;
      });
      const difference = compare(first, second);
      if (difference) return sign * difference;
    }
    return 0;
  });
}

/** Compares two values in SQLite's order: first missing values, then numbers, then texts. */
function compare(a: Value, b: Value): number {
  const rank = (value: Value) => (value === null ? 0 : typeof value === 'number' ? 1 : 2);
  if (rank(a) !== rank(b)) return rank(a) - rank(b);
  return a === b ? 0 : a! < b! ? -1 : 1;
}
