import { defineConfig } from 'vitest/config';

// What a passing test writes to the console hides what a failing one says.
export default defineConfig({ test: { silent: 'passed-only' } });
