// Installs what is missing. Runs on whatever Node the machine has; everything after it on the one it installs.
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
