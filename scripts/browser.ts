// The browser that the journeys run in: one that is named or on the path, else one that is installed here.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first of them starts a page in half the time: it has nothing but the page. */
const NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'chrome'];

const run = (command: string, ...args: string[]) => spawnSync(command, args, { stdio: 'inherit' }).status === 0;

/** Its path. Playwright finds the one that it has installed itself, and none is told for it. */
export function findBrowser(): string | undefined {
  const folders = (process.env['PATH'] ?? '').split(delimiter);
  const paths = NAMES.flatMap(name => folders.map(folder => join(folder, name)));
  return process.env['CHROMIUM'] || paths.find(path => existsSync(path));
}

if (import.meta.main && !findBrowser()) {
  const isDebian = existsSync('/etc/debian_version') && process.getuid?.() === 0;
  const installed =
    (isDebian &&
      run('apt-get', 'update', '-qq') &&
      run('apt-get', 'install', '-y', '-qq', 'chromium-headless-shell')) ||
    run('playwright', 'install', '--only-shell', 'chromium');
  if (!installed) process.exit(1);
}
