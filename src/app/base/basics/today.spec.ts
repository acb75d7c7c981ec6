import { Today } from './today';

afterEach(() => void vi.useRealTimers());

it.each([
  ['today becomes the new today', '2026-03-04', '2026-03-05'],
  ['an earlier day that was chosen stays', '2026-03-02', '2026-03-02'],
  ['so does a later one', '2026-03-06', '2026-03-06'],
])('after a night %s', (_, shown, next) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-04T17:00') });
  const today = new Today();
  vi.setSystemTime(new Date('2026-03-05T06:50'));
  expect(today.follow(shown)).toBe(next);
  // From the second call on, yesterday counts as a day that was chosen.
  expect(today.follow('2026-03-04')).toBe('2026-03-04');
});
