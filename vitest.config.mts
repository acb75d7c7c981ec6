import { defineConfig } from 'vitest/config';

// Only failing tests show what they write to the console, because the output of the others would hide it.
export default defineConfig({ test: { silent: 'passed-only' } });
