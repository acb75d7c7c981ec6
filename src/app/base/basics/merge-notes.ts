/**
 * A note that was changed here while others wrote into it, too. `known` are the lines that are no news from them. What they
 * have added is kept below.
 */
export function mergeNotes(own: string, known: string[], current: string): string {
  const lines = [...known, ...linesOf(own)];
  const added = linesOf(current).filter(line => !lines.some(other => other.includes(line)));
  return own + added.map(toMarkup).join('');
}

/** The words alone: the editor changes the markup of what it opens. */
export function linesOf(note: string): string[] {
  const broken = note.replace(/<(br|\/?(div|p|li|tr|h\d|blockquote|pre))\b[^>]*>/gi, '\n');
  const { textContent } = new DOMParser().parseFromString(broken, 'text/html').body;
  return textContent.split('\n').flatMap(line => line.replace(/\s+/g, ' ').trim() || []);
}

const toMarkup = (line: string): string =>
  Object.assign(document.createElement('div'), { textContent: line }).outerHTML;
