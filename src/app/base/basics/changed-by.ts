/**
 * Who has changed a value that is `own` on this phone and `current` on the server. `versions` are those that the server
 * may have from this phone: the one last read or confirmed, then that of each message since.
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
