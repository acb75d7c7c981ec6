import { existsSync, statfsSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.ts';

/** The port of a host that runs already, such as that of `npm start`. */
const running = process.env['HOST_PORT'];
const port = Number(running ?? process.env['PORT'] ?? 8110);
const host = (at: number, options = '') => ({
  command: `node dev/server.ts --fresh --data .dev/journeys-${at} ${options}`,
  url: `http://localhost:${at}`,
  env: { PORT: String(at) },
  reuseExistingServer: !!running,
});

/**
 * Whether there is enough of the shared memory in which the browser draws its pages. A container may have too little.
 * The browser then uses files, which are slower.
 */
const hasSharedMemory = (path = '/dev/shm') => {
  if (!existsSync(path)) return false;
  const { bavail, bsize } = statfsSync(path);
  return bavail * bsize > 1e9;
};

/** The journeys run on the simulated phone; those with `@browser` in their title also run as a plain browser sees them. */
export default defineConfig({
  testDir: 'e2e',
  // `npm run first-card` runs this one. It measures for minutes and checks nothing.
  testIgnore: process.env['MEASURE'] ? [] : 'first-card.spec.ts',
  fullyParallel: true,
  // A container may use fewer processors than its host has.
  workers: availableParallelism(),
  reporter: 'list',
  // A tap may come too early on a busy machine, which is no reason to reject a change. `npm test` lists the journeys
  // that needed a second try.
  retries: 1,
  // A first download makes nearly every table of the phone, and a busy machine takes long for it.
  timeout: 60_000,
  expect: { timeout: 15_000 },
  use: {
    // Every journey begins with empty storage all the same, but the app's code is compiled already.
    reuseContext: true,
    viewport: { width: 390, height: 780 },
    launchOptions: {
      executablePath: findBrowser(),
      args: ['--disable-background-networking', '--disable-component-update'],
      ignoreDefaultArgs: hasSharedMemory() ? ['--disable-dev-shm-usage'] : [],
    },
    screenshot: 'only-on-failure',
    // A tap on something that isn't there fails after this time, and not only at the end of the journey.
    actionTimeout: 30_000,
  },
  projects: [
    { name: 'phone', use: { baseURL: `http://localhost:${port}` } },
    { name: 'browser', use: { baseURL: `http://localhost:${port + 1}` }, grep: /@browser/ },
  ],
  webServer: [host(port), host(port + 1, '--browser')],
});
