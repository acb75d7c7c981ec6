import { asMarkup } from '../../base/basics/notes';
import { sanitizeHtml } from '../../base/basics/sanitize-html';

/** What no `p` can hold: the parser would end it there. */
const BLOCKS =
  'address, article, aside, blockquote, center, div, dl, figure, footer, h1, h2, h3, h4, h5, h6, header, hr, li, main, nav, ol, p, pre, section, table, ul';

/**
 * A stored note as the editor takes it: each line a `p` instead of a `div`, and nothing in it that runs. A `div` around
 * other lines stays one.
 */
export function convertNoteToEditorFormat(note: string): string {
  const body = parse(sanitizeHtml(asMarkup(note)));
  for (const line of body.querySelectorAll('div')) {
    if (line.style.border === '0px') line.style.border = '';
    if (!line.querySelector(BLOCKS)) rename(line, 'p');
  }
  return body.innerHTML;
}

/** What the editor holds as it is stored: each line a `div`, and an empty text for nothing but empty lines. */
export function convertNoteToStoredFormat(markup: string): string {
  // In the text, for the editor puts into its `p` lines what the parser would take out of them.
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
