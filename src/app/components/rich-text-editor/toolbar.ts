import { Dom } from 'jodit/esm/core/dom/dom.js';
import { Icon } from 'jodit/esm/core/ui/icon.js';
import { Jodit } from 'jodit/esm/jodit.js';
import { Table } from 'jodit/esm/modules/table/table.js';
import { ColorPickerWidget } from 'jodit/esm/modules/widget/color-picker/color-picker.js';
import * as icons from 'jodit/esm/styles/icons/index.js';
import type { IControlType, IToolbarButton } from 'jodit/esm/types/index.js';
import { translatable } from '../../base/basics/translatable';

for (const [name, icon] of Object.entries(icons)) Icon.set(name, icon);
Icon.set(
  'textColor',
  '<svg viewBox="0 0 24 24"><path d="M11 3 6 16h2.4l1.2-3.4h4.8l1.2 3.4H18L13 3zm1 2.8 1.7 4.8h-3.4zM4 19h16v3H4z"/></svg>',
);
Icon.set(
  'backgroundColor',
  '<svg viewBox="0 0 24 24"><path d="M3 2v17h18V2zm8 3h2l4 11h-2.2l-1-2.8h-3.6L9.200 16H7zm1 2.600-1.200 3.600h2.400zM3 20.500h18V23H3z"/></svg>',
);

/** What the editor's buttons and lists say. */
export const TEXTS = translatable([
  'Add column',
  'Add row',
  'Align Center',
  'Align Justify',
  'Align Left',
  'Align Right',
  'Background color',
  'Bold',
  'Clear Formatting',
  'Decrease Indent',
  'Delete column',
  'Delete row',
  'Delete table',
  'Font size',
  'Help',
  'Increase Indent',
  'Insert Ordered List',
  'Insert Script',
  'Insert Unordered List',
  'Insert preformatted content',
  'Insert table',
  'Italic',
  'Redo',
  'Remove',
  'Strike through',
  'Text color',
  'Underline',
  'Undo',
]);

export const COLORS = [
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

/** What stands before the lines of a list, by the style of the list. */
const MARKS: Record<string, string> = {
  disc: '•',
  circle: '◦',
  square: '▪',
  decimal: '1, 2, 3',
  'lower-alpha': 'a, b, c',
  'upper-alpha': 'A, B, C',
  'lower-roman': 'i, ii, iii',
  'upper-roman': 'I, II, III',
};

const listButton = (name: string, ...list: string[]) => ({
  name,
  list,
  childTemplate: (_editor: Jodit, style: string) => MARKS[style],
});

/**
 * Suppresses the click that follows a tap in the picker. The tap has already chosen, and the click would move the caret
 * to the text underneath.
 */
function withoutClick(picker: HTMLElement): HTMLElement {
  picker.addEventListener('touchend', event => event.preventDefault(), true);
  return picker;
}

const colorButton = (name: string, command: string, tooltip: string) => ({
  name,
  tooltip,
  popup: (editor: Jodit, _current: unknown, close: () => void) =>
    withoutClick(
      ColorPickerWidget(
        editor,
        color => {
          editor.execCommand(command, false, color);
          close();
        },
        '',
      ),
    ),
});

/** A list of what can be done to the table that the caret is in. */
function changeTable(editor: Jodit, cell: HTMLTableCellElement, close: () => void): HTMLElement {
  const tables = editor.getInstance<Table>(Table);
  const table = cell.closest('table')!;
  const row = cell.closest('tr')!;
  const changes: Record<string, () => void> = {
    'Add row': () => tables.appendRow(table, row, true),
    'Add column': () => {
      tables.appendColumn(table, cell, true);
      for (const { cells } of table.rows) for (const { style } of cells) style.width = `${100 / cells.length}%`;
    },
    'Delete row': () => tables.removeRow(table, row.rowIndex),
    'Delete column': () => tables.removeColumn(table, tables.formalCoordinate(table, cell)[1]),
    'Delete table': () => table.remove(),
  };
  const list = editor.c.element('ul', { className: 'editor-list' });
  // Keeps the caret in the text when the list is tapped.
  list.addEventListener('mousedown', event => event.preventDefault());
  for (const [text, change] of Object.entries(changes)) {
    const item = editor.c.element('li', {}, editor.i18n(text));
    item.addEventListener('click', () => {
      change();
      const next = cell.isConnected ? cell : table.querySelector('td, th');
      if (next?.isConnected) editor.s.setCursorIn(next);
      else table.remove();
      editor.synchronizeValues();
      close();
    });
    list.append(item);
  }
  return list;
}

/** Shows what each button is for, as no pointer can hover over it on a phone. */
function help({ c, toolbar }: Jodit): HTMLElement {
  const list = c.element('ul', { className: 'editor-list' });
  for (const button of toolbar.container.querySelectorAll('button[aria-label]')) {
    const row = c.element('li');
    row.append(button.querySelector('svg')?.cloneNode(true) ?? '', button.ariaLabel!);
    list.append(row);
  }
  return list;
}

export const BUTTONS = [
  'undo',
  'redo',
  '|',
  {
    name: 'insertScriptButton',
    text: 'Insert Script',
    tooltip: 'Insert preformatted content',
    exec: (editor: Jodit) => editor.e.fire('insertScript'),
  },
  '|',
  'bold',
  'italic',
  'underline',
  'strikethrough',
  colorButton('backgroundColor', 'background', 'Background color'),
  colorButton('textColor', 'forecolor', 'Text color'),
  '|',
  listButton('ul', 'disc', 'circle', 'square'),
  listButton('ol', 'decimal', 'lower-alpha', 'upper-alpha', 'lower-roman', 'upper-roman'),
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
  {
    name: 'table',
    data: { rows: 6, cols: 6 },
    popup: (editor: Jodit, current: Node | null, close: () => void, button: IToolbarButton) => {
      const cell = Dom.closest(editor.s.range.startContainer, ['td', 'th'], editor.editor);
      if (cell) return changeTable(editor, cell, close);
      const { popup } = Jodit.defaultOptions.controls['table'] as IControlType<Jodit, IToolbarButton>;
      return withoutClick(popup!(editor, current, close, button) as HTMLElement);
    },
  },
  '|',
  { name: 'help', icon: 'info-circle', tooltip: 'Help', popup: help },
];
