import { TruncatePipe } from './truncate.pipe';

it.each([
  ['Replaced the valve', 18, 'Replaced the valve'],
  ['Replaced the valves', 18, 'Replaced the valve...'],
  ['Leak 💧💧', 6, 'Leak 💧...'],
  [null, 6, ''],
])('shortens %s to %i characters', (text, limit, shown) =>
  expect(new TruncatePipe().transform(text, limit)).toBe(shown),
);
