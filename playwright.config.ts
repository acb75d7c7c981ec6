import { existsSync, statfsSync } from 'node:fs';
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

/** What a page shows goes through shared memory. A container may have too little of it; files do as well, but slower. */
const hasSharedMemory = (path = '/dev/shm') => {
  if (!existsSync(path)) return false;
  const { bavail, bsize } = statfsSync(path);
  return bavail * bsize > 1e9;
};

/** The journeys run on the simulated phone; those with `@browser` in their title also run as a plain browser sees them. */
export default defineConfig({
  testDir: 'e2e',
  // It measures, and takes minutes: `npm run first-card`.
  testIgnore: process.env['MEASURE'] ? [] : 'first-card.spec.ts',
  fullyParallel: true,
  workers: process.env['CI'] ? 8 : '100%',
  reporter: 'list',
  // A tap that came too early on a busy machine is no reason to turn a change away; `npm test` names what needed it.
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
    // A tap on what isn't there says so, and doesn't wait for the end of the journey.
    actionTimeout: 30_000,
  },
  projects: [
    { name: 'phone', use: { baseURL: `http://localhost:${port}` } },
    { name: 'browser', use: { baseURL: `http://localhost:${port + 1}` }, grep: /@browser/ },
  ],
  webServer: [host(port), host(port + 1, '--browser')],
});
