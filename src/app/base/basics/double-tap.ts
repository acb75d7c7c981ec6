/** Two taps within this time, in milliseconds, count as one: a hand in a glove often taps twice. */
export const DOUBLE_TAP = 500;
