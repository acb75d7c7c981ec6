import { mergeNotes } from './notes';

it.each([
  ['nobody else has written', 'Key at the bar', '<div>Key at the neighbour</div>', 'Key at the bar', ''],
  ['the office has added a line', 'Key', '<div>Key<br>Dog</div>', 'Key\nGate <1234>', '<div>Gate &lt;1234&gt;</div>'],
  ['both have added a line of plain text', 'Key', 'Key\nflow <min', 'Key\n1234', '\n1234'],
  [
    'both have changed a line',
    '<p>Key</p>',
    '<div>Key. Dog</div>',
    '<p>Key at the bar</p>',
    '<div>Key at the bar</div>',
  ],
  ['an earlier try has arrived', 'Key', '<div>Key. Dog</div>', '<div>Key. Dog</div>', ''],
  ['he has emptied it', 'Key', '', 'Key<br />Gate 1234', '<div>Gate 1234</div>'],
])('keeps what others have written: %s', (_, known, own, current, added) => {
  expect(mergeNotes(own, [known], current)).toBe(own + added);
});

it('takes a note from the server if only others have changed it', () => {
  const plan = '<b>Valve A</b><a href="https://office.example/plan">Plan</a>';
  expect(mergeNotes('Gate 1234<br>Valve B', ['Gate 1234<br>Valve B', 'told'], plan)).toBe(plan);
});

it('keeps out a line that the technician has taken out, even if the office has written below it', () => {
  expect(mergeNotes('Key', ['Key', 'Key\nSeal', 'Key'], 'Key\nSeal\nGate 1234')).toBe('Key\nGate 1234');
});

it('takes no long text with the word “data” for a picture', () => {
  const note = (code: number) => `Site data: gate ${code}, ${'ring first, the dog is friendly, '.repeat(5)}`;
  expect(mergeNotes(note(1234), [note(1234)], note(9999))).toBe(note(9999));
});
