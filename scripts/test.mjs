// Everything that must hold before a change lands, side by side. Ends with a line `N passed, N failed`.
import { spawn } from 'node:child_process';
import { constants, setPriority } from 'node:os';
import { CHECKS } from './checks.mjs';

// These steps run with a lower priority, so that the journeys, which take longest and have time limits, get the
// processor first.
const PATIENT = [...Object.keys(CHECKS), 'production build'];

const step = (name, command, ...args) =>
  new Promise(resolve => {
    const started = Date.now();
    const child = spawn(command, args, { env: { ...process.env, FORCE_COLOR: '0', NO_COLOR: '1' } });
    if (PATIENT.includes(name)) setPriority(child.pid, constants.priority.PRIORITY_BELOW_NORMAL);
    let output = '';
    child.stdout.on('data', chunk => (output += chunk));
    child.stderr.on('data', chunk => (output += chunk));
    child.on('close', code => {
      const seconds = ((Date.now() - started) / 1000).toFixed(0);
      console.log(`${code ? '✘' : '✔'} ${name} (${seconds} s)`);
      resolve({ name, output, ok: code === 0 });
    });
  });

const count = (output, pattern) => [...output.matchAll(pattern)].reduce((sum, [, n]) => sum + Number(n), 0);

const results = await Promise.all([
  ...Object.entries(CHECKS).map(([name, command]) => step(name, ...command)),
  step('production build', 'node', 'scripts/build.mjs'),
  step('unit tests', 'ng', 'test'),
  Promise.all([
    step('development build', 'npm', 'run', 'build:dev'),
    step('browser', 'node', 'scripts/browser.ts'),
  ]).then(needed => needed.find(({ ok }) => !ok) ?? step('journeys', 'playwright', 'test')),
]);

// Checks without tests of their own count as one each.
let passed = 0;
let failed = 0;
for (const { name, output, ok } of results) {
  const ran = {
    'unit tests': [/Tests .*?(\d+) passed/g, /Tests .*?(\d+) failed/g],
    journeys: [/^ +(\d+) passed/gm, /^ +(\d+) failed/gm],
  }[name];
  const good = ran ? count(output, ran[0]) : Number(ok);
  passed += good;
  failed += ran ? Math.max(count(output, ran[1]), Number(!ok || !good)) : Number(!ok);
  if (!ok) console.log(`\n──── ${name} ────\n${output}`);
  const unsteady = output.match(/^ +\d+ flaky\n(?: {4}.*\n)+/m);
  if (ok && unsteady) console.log(`Passed at the second try only:\n${unsteady[0]}`);
}
console.log(`${passed} passed, ${failed} failed`);
process.exit(failed ? 1 : 0);
