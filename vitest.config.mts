import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // What a passing test writes to the console hides what a failing one says.
    silent: 'passed-only',
    // Node itself loads the text editor. Vitest would fetch its hundreds of files one by one, and on a busy machine a
    // spec whose page has an editor would wait for them longer than it may.
    server: { deps: { external: [/\/node_modules\/jodit\/esm\//] } },
  },
});
