// Joins what the first page reads into a few files. The build makes a file for every set of pages that share some code,
// and the start would wait for a hundred of them. `--few` is for the journeys, which start the app hundreds of times:
// it also joins all that pages share into one more file, and shortens the code.
import { existsSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { rolldown } from 'rolldown';

/** The agendas, and the table of all other pages. */
const START = /app-routing\.module-[\w-]{8}\.js$/;
/** Angular's core. A start calls two thirds of its functions, so the web view is told to compile all of it ahead. */
const FRAMEWORK = { name: 'framework', test: file => readFileSync(file, 'utf8').includes('"ng-version"'), priority: 2 };

const folder = resolve(process.argv[2]);
const isFew = process.argv[3] === '--few';
const main = readdirSync(folder).find(name => /^main.*\.js$/.test(name));
const hasMaps = existsSync(join(folder, `${main}.map`));

const readWithMap = file => ({
  code: readFileSync(file, 'utf8'),
  map: existsSync(`${file}.map`) ? readFileSync(`${file}.map`, 'utf8') : undefined,
});

const build = await rolldown({
  input: join(folder, main),
  preserveEntrySignatures: 'allow-extension',
  plugins: [{ name: 'source-maps', load: readWithMap }],
});
const { output } = await build.generate({
  minify: isFew || { mangle: false, compress: false },
  sourcemap: hasMaps,
  entryFileNames: main,
  chunkFileNames: 'chunk-[hash].js',
  postBanner: ({ name }) => (name === FRAMEWORK.name ? '//# allFunctionsCalledOnLoad' : ''),
  codeSplitting: {
    groups: [
      FRAMEWORK,
      { name: 'main', tags: ['$initial'], priority: 1 },
      { name: 'start', test: START },
      ...(isFew ? [{ name: 'shared', minShareCount: 2 }] : []),
    ],
  },
});
await build.close();

for (const file of output.flatMap(({ moduleIds }) => moduleIds ?? []).filter(file => file.startsWith(folder))) {
  rmSync(file);
  rmSync(`${file}.map`, { force: true });
}
// The web view needs twice the memory, and more time, for a script with a single letter beyond the first 256. So such
// letters are escaped.
const inAscii = code =>
  code.replace(/[^\0-\x7f]/g, letter => `\\u${letter.charCodeAt().toString(16).padStart(4, '0')}`);
for (const { fileName, code, source } of output) writeFileSync(join(folder, fileName), code ? inAscii(code) : source);

const index = join(folder, 'index.html');
const page = readFileSync(index, 'utf8').replaceAll(/<link rel="modulepreload"[^>]*>/g, '');
const preloads = output
  .filter(({ name }) => name === FRAMEWORK.name || name === 'start')
  .map(({ fileName }) => `<link rel="modulepreload" href="${fileName}">`);
writeFileSync(index, page.replace('</head>', `${preloads.join('')}</head>`));
