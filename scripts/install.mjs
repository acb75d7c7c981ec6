// Installs the packages if they are missing or outdated. It must run on any version of Node, and installs the one that
// all later commands use.
import { execSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

const mark = 'node_modules/.installed';
const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
const installed = existsSync(mark) ? readFileSync(mark, 'utf8') : '';

if (installed !== wanted) {
  console.log('Installing packages…');
  execSync('npm ci --no-audit --no-fund --loglevel=error', { stdio: 'inherit' });
  rmSync(mark, { force: true });
  writeFileSync(mark, wanted);
}
