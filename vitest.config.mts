import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // Only failing tests show what they write to the console, because the output of the others would hide it.
    silent: 'passed-only',
    // Node itself loads the text editor. Vitest would fetch its hundreds of files one by one, and on a busy machine a
    // spec whose page has an editor would run into its time limit.
    server: { deps: { external: [/\/node_modules\/jodit\/esm\//] } },
  },
});
