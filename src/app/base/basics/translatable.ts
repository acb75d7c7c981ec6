/** Marks the texts of a table that is translated where it is shown, so that the locale files must hold them. */
export const translatable = <T>(texts: T): T => texts;
