/** Of ten characters three may be wrong. */
const TOLERANCE = 0.3;

/** What holds the pattern somewhere in its text, more or less: the best matches first. Letter case doesn't count. */
export function searchApproximately<Item>(items: Item[], pattern: string, toText: (item: Item) => string): Item[] {
  const sought = pattern.toLowerCase();
  const most = Math.floor(sought.length * TOLERANCE);
  const found: Item[][] = Array.from({ length: most + 1 }, () => []);
  for (const item of items) {
    const text = toText(item).toLowerCase();
    if (text.includes(sought)) found[0].push(item);
    else if (most) found[countErrors(sought, text)]?.push(item);
  }
  return found.flat();
}

/** How many characters are wrong, missing or too many where the pattern fits the text best. */
function countErrors(pattern: string, text: string): number {
  // For each beginning of the pattern: how badly it fits what ends at the current character.
  const errors = Array.from({ length: pattern.length + 1 }, (_, at) => at);
  let fewest = pattern.length;
  for (const character of text) {
    let before = 0;
    for (let at = 1; at <= pattern.length; at++) {
      const replaced = before + (pattern[at - 1] === character ? 0 : 1);
      before = errors[at];
      errors[at] = Math.min(replaced, before + 1, errors[at - 1] + 1);
    }
    fewest = Math.min(fewest, errors[pattern.length]);
  }
  return fewest;
}
