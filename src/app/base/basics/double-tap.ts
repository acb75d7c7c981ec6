/** In milliseconds. Two taps that come closer are one, of a hand in a glove. */
export const DOUBLE_TAP = 500;
