import styles from 'jodit/es2021/jodit.min.css' with { loader: 'text' };
import { Dom } from 'jodit/esm/core/dom/dom.js';
import { Jodit } from 'jodit/esm/jodit.js';
import 'jodit/esm/plugins/backspace/backspace.js';
import 'jodit/esm/plugins/bold/bold.js';
import 'jodit/esm/plugins/clean-html/clean-html.js';
import 'jodit/esm/plugins/delete/delete.js';
import 'jodit/esm/plugins/dtd/dtd.js';
import 'jodit/esm/plugins/enter/enter.js';
import 'jodit/esm/plugins/font/font.js';
import 'jodit/esm/plugins/hotkeys/hotkeys.js';
import 'jodit/esm/plugins/indent/indent.js';
import 'jodit/esm/plugins/justify/justify.js';
import 'jodit/esm/plugins/ordered-list/ordered-list.js';
import 'jodit/esm/plugins/paste/paste.js';
import 'jodit/esm/plugins/redo-undo/redo-undo.js';
import 'jodit/esm/plugins/tab/tab.js';
import 'jodit/esm/plugins/table/table.js';
import 'jodit/esm/plugins/wrap-nodes/wrap-nodes.js';
import { BUTTONS, COLORS, TEXTS } from './toolbar';

document.head.append(Object.assign(document.createElement('style'), { textContent: styles }));

/** The text size of the lines that the office prints. */
const TEXT_SIZE = '10pt';
const TEXT_SIZE_IN_PIXELS = 10 / 0.75;

interface Options {
  label: string;
  /** The note, in the format of the editor. */
  markup: string;
  /** Converts pasted markup to the format of the editor. */
  paste: (markup: string) => string;
  translate: (text: string) => string;
}

/**
 * Turns pasted markup into nodes. The editor would cut a string at the clipboard's marks, such as
 * `<!--StartFragment-->`, even inside an attribute, whose rest could then become markup.
 */
function toNodes(markup: string): DocumentFragment {
  const { content } = Object.assign(document.createElement('template'), { innerHTML: markup });
  // Google Docs wraps everything that was copied in such an element.
  for (const frame of content.querySelectorAll('b[id^="docs-internal-guid-"]')) frame.replaceWith(...frame.childNodes);
  return content;
}

/** The one configuration of the app's editors. */
export function createEditor(host: HTMLElement, { label, markup, paste, translate }: Options): Jodit {
  const place = host.appendChild(document.createElement('textarea'));
  place.value = markup;
  const editor = Jodit.make(place, {
    language: 'app',
    i18n: { app: Object.fromEntries(TEXTS.map(text => [text, translate(text)])) },
    statusbar: false,
    editorClassName: 'note',
    toolbarAdaptive: false,
    toolbarButtonSize: 'large',
    // With tooltips, a tap on the text would show the editor's label on top of it.
    showTooltip: false,
    // The editor's popups open in the page around it. A card or list would cut them off, and a window takes the focus
    // from what lies outside of it.
    popupRoot: host.closest('.ion-page'),
    showBrowserColorPicker: false,
    colors: COLORS,
    askBeforePasteHTML: false,
    // These elements may stand outside of a line. The editor would also allow `br` there, which would then count as two
    // line breaks.
    wrapNodes: { exclude: new Set(['hr', 'style']) },
    createAttributes: {
      p: { style: `font-size: ${TEXT_SIZE};` },
      table: { border: '1', style: 'border-collapse: collapse; width: 100%;' },
    },
    defaultFontSizePoints: 'pt',
    buttons: BUTTONS,
    // All options at once are too deep a type for the compiler.
  } as object);
  // While the note is written, its text is as large as the phone's own.
  const phoneTextSize = parseFloat(getComputedStyle(document.documentElement).fontSize);
  const zoom = `${phoneTextSize / TEXT_SIZE_IN_PIXELS}`;
  Object.assign(editor.editor.style, { fontSize: TEXT_SIZE, zoom });
  Object.assign(editor.editor, { role: 'textbox', ariaMultiLine: 'true', ariaLabel: label });
  editor.e.on('beforePasteInsert', (markup: string) => toNodes(paste(markup)));
  // A new line looks like the line before. If that has no text size, the new line gets the usual one.
  editor.e.on('afterEnter', () => {
    const line = Dom.closest(editor.s.current(), 'p', editor.editor);
    if (line) line.style.fontSize ||= TEXT_SIZE;
  });
  return editor;
}
