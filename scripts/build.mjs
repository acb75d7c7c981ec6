// The production build, with the values that this deployment supplies.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';

if (existsSync('.env')) process.loadEnvFile('.env');
const setting = (name, fallback = '') => process.env[name] || fallback;

const deployment = {
  CLIENT_ID: setting('APP_CLIENT_ID'),
  CLIENT_SECRET: setting('APP_CLIENT_SECRET'),
  RAYGUN_API_KEY: setting('APP_CRASH_REPORT_KEY'),
  PENDO_API_KEY: setting('APP_ANALYTICS_KEY'),
  HAS_PUSH_NOTIFICATIONS: setting('APP_PUSH_NOTIFICATIONS') === 'true',
  SQUARE_APPLICATION_ID: setting('APP_SQUARE_APPLICATION_ID'),
  SQUARE_CARD_AND_CASH_ONLY_HOSTS: setting('APP_SQUARE_CARD_AND_CASH_ONLY_HOSTS').split(',').filter(Boolean),
  DOMAIN_SUFFIXES: setting('APP_DOMAIN_SUFFIXES', '.example.com,.cloud.example.com').split(','),
  TERMS_URL: setting('APP_TERMS_URL', 'https://www.example.com/au/legal/terms-and-conditions/'),
  HELP_GUIDE_URL: setting('APP_HELP_GUIDE_URL', 'https://help.example.com/'),
};
const run = (command, ...args) => {
  const { status } = spawnSync(command, args, { stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
};
// `join-chunks` joins the chunks instead, because it knows what the start of the app reads.
process.env.NG_BUILD_OPTIMIZE_CHUNKS = '0';
run('ng', 'build', '--define', `DEPLOYMENT=${JSON.stringify(deployment)}`);
run('node', 'scripts/join-chunks.mjs', 'dist/app');
