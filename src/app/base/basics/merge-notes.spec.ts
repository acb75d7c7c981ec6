import { linesOf, mergeNotes } from './merge-notes';

it.each([
  ['nobody else has written', 'Key at the bar', '<div>Key at the neighbour</div>', 'Key at the bar', ''],
  ['the office has added a line', 'Key', '<div>Key<br>Dog</div>', 'Key\nGate <1234>', '<div>Gate &lt;1234&gt;</div>'],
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
  expect(mergeNotes(own, linesOf(known), current)).toBe(own + added);
});
