// Every start leads to an agenda, whose code lies in a hundred files, for other pages share parts of it. A phone reads one
// file much sooner, and reads it while the app starts.
import { readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { rolldown } from 'rolldown';

const SHOWN_FIRST = /(timesheet-tabs|agenda-ts|service-tabs|service-agenda)\.module|message-(classes|handlers)/;

export async function joinStart(folder) {
  const main = readdirSync(folder).find(name => /^main(-[\w-]{8})?\.js$/.test(name));
  const build = await rolldown({ input: join(folder, main), preserveEntrySignatures: 'allow-extension' });
  const { output } = await build.generate({
    minify: { mangle: false, compress: false },
    entryFileNames: main,
    chunkFileNames: ({ name }) => `${name.replace(/-[\w-]{8}$/, '')}-[hash].js`,
    codeSplitting: {
      groups: [
        { name: 'main', tags: ['$initial'], priority: 1 },
        { name: 'start', test: SHOWN_FIRST },
      ],
    },
  });
  for (const file of output.flatMap(({ moduleIds }) => moduleIds).filter(isAbsolute)) rmSync(file);
  for (const { fileName, code } of output) writeFileSync(join(folder, fileName), code);

  const start = output.find(({ name }) => name === 'start').fileName;
  const index = join(folder, 'index.html');
  const page = readFileSync(index, 'utf8').replace('</head>', `<link rel="modulepreload" href="${start}"></head>`);
  writeFileSync(index, page);
}
