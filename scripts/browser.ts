// Finds the browser that the journeys run in: the one that `CHROMIUM` names, or one on the path. Run as a script, it
// installs one if there is none.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/**
 * In order of preference. `chromium-headless-shell` starts a page in half the time, because it has no user interface.
 */
const NAMES = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'chrome'];

const run = (command: string, ...args: string[]) => spawnSync(command, args, { stdio: 'inherit' }).status === 0;

/**
 * The path of the browser. Gives nothing for one that Playwright has installed, because Playwright finds that itself.
 */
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
