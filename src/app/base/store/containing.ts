import { Condition } from './table-types';

/** Records with the text anywhere in one of the columns, whatever the case of its letters. Nothing in it is a wildcard. */
export const containing = (columns: string[], text: string): Condition => ({
  // LIKE takes only the letters of English for the same in either case.
  where: columns.map(column => `${column} GLOB ?`).join(' OR '),
  value: columns.map(() => `*${Array.from(text, inEitherCase).join('')}*`),
  test: record => columns.some(column => String(record[column]).toLowerCase().includes(text.toLowerCase())),
});

function inEitherCase(character: string): string {
  const forms = new Set([character.toLowerCase(), character.toUpperCase()]);
  return forms.size > 1 || '*?['.includes(character) ? `[${[...forms].join('')}]` : character;
}
