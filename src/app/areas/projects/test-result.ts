export const TEST_PASSED = 1;
export const TEST_FAILED = 0;
export const TEST_UNTESTED = -1;
/** The result of a test that the technician has taken back. */
export const TEST_NOTEST = null;

/** Reads a test result of the server, which may be a flag or a text. */
export const testResultOf = (value: unknown): number | null => (value == null || value === '' ? null : Number(value));
