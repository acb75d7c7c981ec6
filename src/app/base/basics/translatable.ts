/**
 * Marks texts that are translated only where they are shown, so that `npm run check` looks for them in the locale
 * files.
 */
export const translatable = <T>(texts: T): T => texts;
