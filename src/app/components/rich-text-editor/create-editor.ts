import styles from 'jodit/es2021/jodit.min.css' with { loader: 'text' };
import { Dom } from 'jodit/esm/core/dom/dom.js';
import { Icon } from 'jodit/esm/core/ui/icon.js';
import { Jodit } from 'jodit/esm/jodit.js';
import { ColorPickerWidget } from 'jodit/esm/modules/widget/color-picker/color-picker.js';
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
import * as icons from 'jodit/esm/styles/icons/index.js';
import { translatable } from '../../services/shell/translatable';

document.head.append(Object.assign(document.createElement('style'), { textContent: styles }));

for (const [name, icon] of Object.entries(icons)) Icon.set(name, icon);
Icon.set(
  'textColor',
  '<svg viewBox="0 0 24 24"><path d="M11 3 6 16h2.4l1.2-3.4h4.8l1.2 3.4H18L13 3zm1 2.8 1.7 4.8h-3.4zM4 19h16v3H4z"/></svg>',
);
Icon.set(
  'backgroundColor',
  '<svg viewBox="0 0 24 24"><path d="M3 2v17h18V2zm8 3h2l4 11h-2.2l-1-2.8h-3.6L9.200 16H7zm1 2.600-1.200 3.600h2.400zM3 20.500h18V23H3z"/></svg>',
);

/** Of the lines that the office prints. */
const TEXT_SIZE = '10pt';

/** What the editor's buttons and lists say. */
const TEXTS = translatable([
  'Align Center',
  'Align Justify',
  'Align Left',
  'Align Right',
  'Background color',
  'Bold',
  'Circle',
  'Clear Formatting',
  'Decrease Indent',
  'Default',
  'Dot',
  'Font size',
  'Help',
  'Increase Indent',
  'Insert Ordered List',
  'Insert Script',
  'Insert Unordered List',
  'Insert preformatted content',
  'Insert table',
  'Italic',
  'Lower Alpha',
  'Lower Greek',
  'Lower Roman',
  'Quadrate',
  'Redo',
  'Remove',
  'Strike through',
  'Text color',
  'Underline',
  'Undo',
  'Upper Alpha',
  'Upper Roman',
]);

const COLORS = [
  '#000000',
  '#666666',
  '#cccccc',
  '#ffffff',
  '#e03e2d',
  '#ba372a',
  '#e67e23',
  '#f1c40f',
  '#fbeeb8',
  '#2dc26b',
  '#169179',
  '#bfedd2',
  '#3598db',
  '#236fa1',
  '#c2e0f4',
  '#b96ad9',
];

const colorButton = (name: string, command: string, tooltip: string) => ({
  name,
  tooltip,
  popup: (editor: Jodit, _current: unknown, close: () => void) =>
    ColorPickerWidget(
      editor,
      color => {
        editor.execCommand(command, false, color);
        close();
      },
      '',
    ),
});

/** Shows what each button is for, as no pointer can hover over it on a phone. */
function help({ c, toolbar }: Jodit): HTMLElement {
  const list = c.element('ul', { className: 'editor-help' });
  for (const button of toolbar.container.querySelectorAll('button[aria-label]')) {
    const row = c.element('li');
    row.append(button.querySelector('svg')?.cloneNode(true) ?? '', button.ariaLabel!);
    list.append(row);
  }
  return list;
}

interface Options {
  label: string;
  /** As the editor takes it. */
  markup: string;
  /** Makes what is pasted so, too. */
  paste: (markup: string) => string;
  translate: (text: string) => string;
  insertScript: () => void;
}

/** The one configuration of the app's editors. */
export function createEditor(host: HTMLElement, { label, markup, paste, translate, insertScript }: Options): Jodit {
  const place = host.appendChild(document.createElement('textarea'));
  place.value = markup;
  const editor = Jodit.make(place, {
    language: 'app',
    i18n: { app: Object.fromEntries(TEXTS.map(text => [text, translate(text)])) },
    statusbar: false,
    toolbarAdaptive: false,
    toolbarButtonSize: 'large',
    popupRoot: host,
    showBrowserColorPicker: false,
    colors: COLORS,
    askBeforePasteHTML: false,
    createAttributes: {
      p: { style: `font-size: ${TEXT_SIZE};` },
      table: { border: '1', style: 'border-collapse: collapse; width: 100%;' },
    },
    defaultFontSizePoints: 'pt',
    buttons: [
      'undo',
      'redo',
      '|',
      { name: 'insertScriptButton', text: 'Insert Script', tooltip: 'Insert preformatted content', exec: insertScript },
      '|',
      'bold',
      'italic',
      'underline',
      'strikethrough',
      colorButton('backgroundColor', 'background', 'Background color'),
      colorButton('textColor', 'forecolor', 'Text color'),
      '|',
      'ul',
      'ol',
      'outdent',
      'indent',
      '|',
      'eraser',
      '|',
      'left',
      'center',
      'right',
      'justify',
      'fontsize',
      '|',
      { name: 'table', data: { rows: 6, cols: 6 } },
      '|',
      { name: 'help', icon: 'info-circle', tooltip: 'Help', popup: help },
    ],
    // All options at once are too deep a type for the compiler.
  } as object);
  editor.editor.ariaLabel = label;
  editor.e.on('beforePasteInsert', paste);
  // It otherwise looks like the line before.
  editor.e.on('afterEnter', () => {
    const line = Dom.closest(editor.s.current(), 'p', editor.editor);
    if (line) line.style.fontSize ||= TEXT_SIZE;
  });
  return editor;
}
