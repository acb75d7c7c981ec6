/**
 * Who has changed a value that the server has otherwise than this phone. `versions` are what the server may have by our own
 * doing: first as it was last read or confirmed, then as each message since has said it, for an answer may be lost. All else
 * is news.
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
