import { asMarkup } from '../../base/basics/notes';
import { sanitizeHtml } from '../../base/basics/sanitize-html';

/** The elements that no `p` can hold: the parser would end the `p` there. */
const BLOCKS =
  'address, article, aside, blockquote, center, div, dl, figure, footer, h1, h2, h3, h4, h5, h6, header, hr, li, main, nav, ol, p, pre, section, table, ul';

/**
 * Converts a stored note for the editor: each line becomes a `p` instead of a `div`, and nothing is left that could
 * run. A `div` around other lines stays a `div`.
 */
export function convertNoteToEditorFormat(note: string): string {
  const body = parse(sanitizeHtml(asMarkup(note)));
  for (const line of body.querySelectorAll('div')) {
    if (line.style.border === '0px') line.style.border = '';
    if (!line.querySelector(BLOCKS)) rename(line, 'p');
  }
  return body.innerHTML;
}

/**
 * Converts what the editor holds to the stored form: each line becomes a `div`. A note of empty lines becomes an empty
 * text.
 */
export function convertNoteToStoredFormat(markup: string): string {
  // Replaces the tags in the text, because the parser would take lists and other blocks out of the `p` lines in which
  // the editor puts them.
  const note = markup.replace(/<(\/?)p(?=[\s>])/g, '<$1div');
  return /^(<div[^>]*>(<br>)?<\/div>)*$/.test(note.replace(/\s/g, '')) ? '' : note;
}

const parse = (markup: string): HTMLElement => new DOMParser().parseFromString(markup, 'text/html').body;

function rename(element: Element, name: string): void {
  const renamed = element.ownerDocument.createElement(name);
  for (const { name, value } of element.attributes) renamed.setAttribute(name, value);
  renamed.append(...element.childNodes);
  element.replaceWith(renamed);
}
