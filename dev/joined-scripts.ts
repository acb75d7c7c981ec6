import { join } from 'node:path';
import { rolldown } from 'rolldown';

/**
 * The app's scripts by their addresses, its hundreds of chunks joined into few. A browser that has never seen the app
 * spends more on each request than on what comes with it.
 */
export async function joinScripts(folder: string): Promise<Map<string, Buffer>> {
  const app = await rolldown({ input: join(folder, 'main.js'), treeshake: false });
  const { output } = await app.generate({
    chunkFileNames: 'joined-[hash].js',
    codeSplitting: {
      groups: [
        // `main.js` stays by itself: a journey changes a line of it.
        { name: 'start', tags: ['$initial'], test: /chunk-/ },
        { name: 'shared', minShareCount: 2 },
      ],
    },
  });
  await app.close();
  return new Map(
    output.map(file => [`/${file.fileName}`, Buffer.from(file.type === 'chunk' ? file.code : file.source)]),
  );
}
