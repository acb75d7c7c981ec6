/**
 * A deep copy, models included. Their constructors won't do, because they are made for stored records: the copy would
 * share plain lists with the original, and lose fields that are never stored.
 */
export function copyOf<T>(original: T, copies = new Map<unknown, unknown>()): T {
  if (typeof original !== 'object' || !original) return original;
  // An object that occurs twice in the original is one object in the copy, too.
  if (copies.has(original)) return copies.get(original) as T;
  const copy = Array.isArray(original) ? [] : Object.create(Object.getPrototypeOf(original));
  copies.set(original, copy);
  for (const [key, value] of Object.entries(original)) copy[key] = copyOf(value, copies);
  return copy;
}
