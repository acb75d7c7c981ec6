import { Condition } from './table-types';

/**
 * The condition that one of the columns contains the text. Upper and lower case count as the same, and the text has no
 * wildcards.
 */
export const containing = (columns: string[], text: string): Condition => ({
  // Not by LIKE, which ignores the case of English letters only.
  where: columns.map(column => `${column} GLOB ?`).join(' OR '),
  value: columns.map(() => `*${Array.from(text, inEitherCase).join('')}*`),
  test: record => columns.some(column => String(record[column]).toLowerCase().includes(text.toLowerCase())),
});

function inEitherCase(character: string): string {
  const forms = new Set([character.toLowerCase(), character.toUpperCase()]);
  return forms.size > 1 || '*?['.includes(character) ? `[${[...forms].join('')}]` : character;
}
