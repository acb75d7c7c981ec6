/**
 * A deep copy, models within it included. The constructor of a model rebuilds stored records: it shares plain lists and
 * resets what is never stored.
 */
export function copyOf<T>(original: T, copies = new Map<unknown, unknown>()): T {
  if (typeof original !== 'object' || !original) return original;
  // What is in two lists is one object in the copy, too.
  if (copies.has(original)) return copies.get(original) as T;
  const copy = Array.isArray(original) ? [] : Object.create(Object.getPrototypeOf(original));
  copies.set(original, copy);
  for (const [key, value] of Object.entries(original)) copy[key] = copyOf(value, copies);
  return copy;
}
