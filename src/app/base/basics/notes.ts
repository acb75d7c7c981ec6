import { changedBy } from './changed-by';

/**
 * Merges a note that may have been changed here and by others. If both have changed it, their new lines go below the
 * technician's text. For `versions` see `changedBy`.
 */
export function mergeNotes(own: string, versions: string[], current: string): string {
  const [here, there, ...known] = [own, current, ...versions].map(withoutPictures);
  const by = changedBy(here, known, there);
  if (by === 'us') return own;
  const [kept, theirs] = [own, current].map(linesOf);
  const told = versions.flatMap(linesOf);
  const added = theirs.filter(line => ![...kept, ...told].includes(line));
  // The server's note replaces the technician's only if it has no line that he has taken out.
  const hasTakenOut = theirs.some(line => told.includes(line) && !kept.includes(line));
  if (by === 'others' && !hasTakenOut) return current;
  if (!added.length) return own;
  if (!hasMarkup(own) && !hasMarkup(current)) return [own, ...added].filter(Boolean).join('\n');
  return asMarkup(own) + added.map(toMarkup).join('');
}

/**
 * The markup of a note. A note that was written without the editor has line breaks instead of markup, and "<" is just a
 * character in it.
 */
export function asMarkup(note: string): string {
  if (hasMarkup(note)) return note;
  const lines = note.replaceAll('<', '&lt;').split(/\r?\n/);
  return lines.length > 1 ? lines.map(line => `<div>${line || '<br>'}</div>`).join('') : lines[0];
}

/** The text with the length and the end of each photo in its place: enough to tell whether it was changed. */
export const withoutPictures = (text: string): string =>
  text.replace(/data:image[^"'\\]{99,}/g, picture => `${picture.length} ${picture.slice(-60)}`);

const hasMarkup = (note: string): boolean => /<\/?[a-z]\w*(\s[^<>]*)?\/?>/i.test(note);

/** The lines of a note without their markup, which the editor changes in every note that it opens. */
function linesOf(note: string): string[] {
  const broken = asMarkup(note).replace(/<(br|\/?(div|p|li|tr|h\d|blockquote|pre))\b[^>]*>/gi, '\n');
  const { textContent } = new DOMParser().parseFromString(broken, 'text/html').body;
  return textContent.split('\n').flatMap(line => line.replace(/\s+/g, ' ').trim() || []);
}

const toMarkup = (line: string): string =>
  Object.assign(document.createElement('div'), { textContent: line }).outerHTML;
