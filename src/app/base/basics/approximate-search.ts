/** Of ten characters three may be wrong. */
const TOLERANCE = 0.3;

/** What holds the pattern somewhere in its text, more or less: the best matches first. Letter case doesn't count. */
export function searchApproximately<Item>(items: Item[], pattern: string, toText: (item: Item) => string): Item[] {
  const sought = pattern.toLowerCase();
  const most = Math.floor(sought.length * TOLERANCE);
  return items
    .map(item => ({ item, errors: countErrors(sought, toText(item).toLowerCase()) }))
    .filter(({ errors }) => errors <= most)
    .sort((a, b) => a.errors - b.errors)
    .map(({ item }) => item);
}

/** How many characters are wrong, missing or too many where the pattern fits the text best. */
function countErrors(pattern: string, text: string): number {
  if (text.includes(pattern)) return 0;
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
