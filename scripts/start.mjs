// Builds the app and serves it on the simulated phone or to a plain browser. Both follow the files as they change.
import { spawn } from 'node:child_process';

const options = process.argv.slice(2);
const build = spawn('ng', ['build', '--configuration', 'development', '--watch'], {
  stdio: ['ignore', 'pipe', 'inherit'],
  // Without the oldest iPhones: Angular warns of them each time, and nobody opens this address on one.
  env: { ...process.env, BROWSERSLIST: 'defaults' },
});
let host;
const stop = code => {
  build.kill();
  host?.kill();
  process.exit(code ?? 0);
};
build.stdout.on('data', chunk => {
  const text = String(chunk);
  if (/ERROR|WARNING/.test(text)) process.stdout.write(text);
  if (!host && text.includes('Output location')) {
    host = spawn('node', ['--watch', '--watch-preserve-output', 'dev/server.ts', ...options], { stdio: 'inherit' });
    host.on('exit', stop);
  }
});
build.on('exit', stop);
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => stop());
