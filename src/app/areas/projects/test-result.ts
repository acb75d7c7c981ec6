export const TEST_PASSED = 1;
export const TEST_FAILED = 0;
export const TEST_UNTESTED = -1;
/** The technician took the result back. */
export const TEST_NOTEST = null;
