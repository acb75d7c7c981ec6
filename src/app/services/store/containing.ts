import { Condition } from './table-types';

/** Records with the text anywhere in one of the columns, upper or lower case. No character of it is a wildcard. */
export const containing = (columns: string[], text: string): Condition => ({
  where: columns.map(column => `instr(lower(${column}), lower(?))`).join(' OR '),
  value: columns.map(() => text),
  test: record => columns.some(column => String(record[column]).toLowerCase().includes(text.toLowerCase())),
});
