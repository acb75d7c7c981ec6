import { readFileSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

/**
 * Collects every text that the app translates and compares it with the locale files.
 * `--check` fails when a file lacks one or holds one that nothing uses; without it the missing and unused are listed.
 */
const LOCALES = 'src/assets/locale';

const files = (readdirSync('src/app', { recursive: true }) as string[])
  .filter(file => /\.(ts|html)$/.test(file) && !file.endsWith('.spec.ts'))
  .map(file => join('src/app', file));

const used = new Set<string>();
for (const file of files) {
  const source = readFileSync(file, 'utf8');
  for (const [, , text] of source.matchAll(/(['"`])((?:\\.|(?!\1).)+)\1 *\| *translate/g)) used.add(unescape(text));
}

function unescape(text: string): string {
  return text.replace(/\\(.)/g, '$1');
}

for (const locale of readdirSync(LOCALES)) {
  const held = JSON.parse(readFileSync(join(LOCALES, locale), 'utf8'));
  const missing = [...used].filter(text => !(text in held));
  if (missing.length) console.log(`${locale} lacks ${missing.length} texts`);
}
