/** A sorted copy: ascending by each key in turn; what has no value comes last. */
export function sortedBy<T extends object>(list: T[], keys: (string | ((item: T) => unknown))[]): T[] {
  const valuesOf = (item: T) =>
    keys.map(key => (typeof key === 'function' ? key(item) : (item as Record<string, unknown>)[key]));
  const withValues = list.map(item => ({ item, values: valuesOf(item) }));
  return withValues
    .sort((a, b) => {
      const index = a.values.findIndex((value, i) => compare(value, b.values[i]));
      return index < 0 ? 0 : compare(a.values[index], b.values[index]);
    })
    .map(({ item }) => item);
}

function compare(a: unknown, b: unknown): number {
  if (a === b) return 0;
  if (a === undefined || a === null) return b === undefined || b === null ? 0 : 1;
  if (b === undefined || b === null) return -1;
  return a < b ? -1 : a > b ? 1 : 0;
}
