/** The fields that have a value. Those with 0, false, null or an empty text are left out. */
export const ifSet = (fields: object): object =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value));
