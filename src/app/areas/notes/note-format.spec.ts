import { convertNoteToEditorFormat, convertNoteToStoredFormat } from './note-format';

describe('the format of notes', () => {
  it.each([
    ['lines', '<div>One</div><div style="font-size: 10pt;">Two</div>', '<p>One</p><p style="font-size: 10pt;">Two</p>'],
    ['lines in lines', '<div>a<div>b</div>c</div><div>d</div>', '<div>a<p>b</p>c</div><p>d</p>'],
    ['a list in a line', '<div><ul><li>a</li></ul></div>', '<div><ul><li>a</li></ul></div>'],
    [
      'colours, indents and borders',
      '<div style="color: red; margin-left: 10px;">a</div><table style="border: 1px solid red;"><tbody><tr><td>b</td></tr></tbody></table>',
      '<p style="color: red; margin-left: 10px;">a</p><table style="border: 1px solid red;"><tbody><tr><td>b</td></tr></tbody></table>',
    ],
    ['what no line can hold', '<div>a<center>b</center></div>', '<div>a<center>b</center></div>'],
    [
      'what looks like markup',
      '<div>&lt;div&gt; "position: absolute;"</div>',
      '<p>&lt;div&gt; "position: absolute;"</p>',
    ],
  ])('keeps %s both ways', (_, stored, edited) => {
    expect(convertNoteToEditorFormat(stored)).toBe(edited);
    expect(convertNoteToStoredFormat(edited)).toBe(stored);
  });

  it.each([
    ['plain text as lines', 'One\r\n\r\nTwo', '<p>One</p><p><br></p><p>Two</p>'],
    ['a "<" that was typed', 'Flow <limit,\nask <a@b.c>', '<p>Flow &lt;limit,</p><p>ask &lt;a@b.c&gt;</p>'],
    ['nothing that runs', '<div><img src="x" onerror="steal()">a</div>', '<p><img src="x">a</p>'],
    ['nothing out of its place', '<div style="border: 0px; position: relative;">a</div>', '<p style="">a</p>'],
  ])('gives the editor %s', (_, stored, edited) => expect(convertNoteToEditorFormat(stored)).toBe(edited));

  it.each([
    ['<p style="font-size: 10pt;"><br></p>\n<p></p>', ''],
    ['', ''],
    ['<p>&nbsp;</p>', '<div>&nbsp;</div>'],
    ['<p><img src="x"></p>', '<div><img src="x"></div>'],
    ['<p><font><p>a</p></font></p>', '<div><font><div>a</div></font></div>'],
  ])('stores %s as "%s"', (edited, stored) => expect(convertNoteToStoredFormat(edited)).toBe(stored));
});
