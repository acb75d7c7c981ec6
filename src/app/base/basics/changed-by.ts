/**
 * Who has changed a value: `own` is the value on this phone, `current` the one on the server.
 *
 * `versions` are the values that the server has if nobody else changed it: first the one that was last read or
 * confirmed, then that of each message since, which may have arrived even if no answer came. Any other value on the
 * server comes from somebody else.
 */
export function changedBy<T>(own: T, versions: T[], current: T): 'us' | 'others' | 'both' {
  if (own === current || versions.includes(current)) return 'us';
  return own === versions[0] ? 'others' : 'both';
}

/** The entries that others have added to a list, or taken off it. */
export const newsOf = <T>(own: T[], versions: T[][], current: T[]): T[] =>
  [...own, ...current].filter(entry => {
    const [isHere, isThere, ...was] = [own, current, ...versions].map(list => list.includes(entry));
    return changedBy(isHere, was, isThere) !== 'us';
  });
