/** The commands that check the files without running the app, by what they check. */
export const CHECKS = {
  lint: ['eslint', '.', '--cache', '--cache-location', '.angular/eslint'],
  format: ['prettier', '--check', '.', '--log-level', 'warn'],
  'types of the tools': ['tsc', '-p', 'tsconfig.dev.json'],
  texts: ['node', 'scripts/texts.ts'],
};
