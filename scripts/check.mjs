// What a single spec run misses: lint, format, texts and the types of everything. Prints only what is wrong.
import { spawn } from 'node:child_process';
import { CHECKS } from './checks.mjs';

const run = (command, ...args) =>
  new Promise(resolve => {
    const child = spawn(command, args, { stdio: ['ignore', 'pipe', 'pipe'] });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', chunk => (output += chunk));
    child.on('close', code => {
      if (code) console.log(output);
      resolve(code === 0);
    });
  });

const results = await Promise.all([
  ...Object.values(CHECKS).map(command => run(...command)),
  run('tsc', '-p', 'tsconfig.app.json', '--noEmit'),
  run('tsc', '-p', 'tsconfig.spec.json', '--noEmit'),
]);
process.exit(results.every(Boolean) ? 0 : 1);
