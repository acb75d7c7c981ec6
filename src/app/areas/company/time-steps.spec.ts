import { carryOver, roundClockTime, roundLength, roundStart, textOfHours } from './time-steps';

const steps = (step: number, threshold: number) => ({ step, threshold });
const quarters = steps(15, 7);

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['2024-03-05 08:07', 15, '2024-03-05 08:00'],
  ['2024-03-05 08:08', 15, '2024-03-05 08:15'],
  ['2024-03-05 08:22:30', 15, '2024-03-05 08:30'],
  ['2024-03-05 23:53', 15, '2024-03-06 00:00'],
  ['2024-03-05 08:14', 30, '2024-03-05 08:00'],
  ['2024-03-05 08:15', 30, '2024-03-05 08:30'],
])('a start at %s goes to the nearest %s minutes', (start, step, rounded) =>
  expect(roundStart(start, steps(step, 7))).toBe(rounded),
);

it.each(['2026-10-04', '2026-04-05'])('the clock that changes on %s moves no start', day => {
  vi.stubEnv('TZ', 'Australia/Sydney');
  expect(roundStart(`${day} 08:08`, quarters)).toBe(`${day} 08:15`);
  expect(roundStart(`${day} 23:55`, quarters)).toMatch(/ 00:00$/);
});

it.each([
  [37, 30, 0],
  [38, 45, 8],
  [30, 30, 0],
  [10, 15, 10],
  [5, 15, 0],
  [0, 15, 0],
  [-5, 15, 0],
])('%s minutes count as %s, and the next block begins %s earlier', (length, mins, carried) => {
  const rounded = roundLength(length, quarters);
  expect([rounded.mins, carryOver(rounded)]).toEqual([mins, carried]);
});

it('a length of whole steps is not rounded up, even with a threshold of 0', () => {
  expect([30, 31].map(length => roundLength(length, steps(15, 0)).mins)).toEqual([30, 45]);
});

it.each([
  [
    15,
    10,
    { '08:07': '08:00', '08:10': '08:15', '08:15': '08:15', '08:25': '08:30', '08:55': '09:00', '23:58': '24:00' },
  ],
  [15, 20, { '08:10': '08:00', '08:15': '08:15', '08:29': '08:15' }],
  [30, 10, { '08:15': '08:30', '08:40': '09:00' }],
  [15, 0, { '08:00': '08:00', '08:01': '08:15', '08:15': '08:15' }],
])('clock times with steps of %s and a threshold of %s', (step, threshold, times) => {
  const rounded = Object.keys(times).map(time => [time, roundClockTime(time, steps(step, threshold))]);
  expect(Object.fromEntries(rounded)).toEqual(times);
});

it('reads recorded hours as hours and minutes', () => {
  expect([1.25, 0.75, 2, 1.33, -1.33, 0].map(textOfHours)).toEqual([
    '1 hr 15 mins',
    '45 mins',
    '2 hr',
    '1 hr 20 mins',
    '1 hr 20 mins',
    undefined,
  ]);
});
