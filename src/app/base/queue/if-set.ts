/** Of these fields, the ones that say something: neither 0 nor false nor an empty text. */
export const ifSet = (fields: object): object =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value));
