import { cutOut, splitAtMidnight } from './block-parts';
import { ScheduleBlock } from './schedule-block';

/** Makes a block of a text such as "22:00-+01:15", where "+" means the next day. */
function blockOf(span: string): ScheduleBlock {
  const [start, end] = span.split('-').map(time => `2026-03-0${time.startsWith('+') ? 6 : 5} ${time.slice(-5)}`);
  const block = new ScheduleBlock();
  block.setStartTime(start);
  block.setEndTime(end);
  return block;
}
const textOf = ({ startTime, endTime, hours }: ScheduleBlock) =>
  `${startTime!.slice(-5)}-${endTime!.slice(-5)} ${hours}`;

it.each([
  ['before it and after it', ['06:00-08:00', '12:00-13:00'], ['08:00-12:00 4']],
  ['at its start', ['07:00-09:00'], ['09:00-12:00 3']],
  ['at its end', ['11:00-13:00'], ['08:00-11:00 3']],
  ['in its midst, twice', ['10:00-10:30', '09:00-09:15'], ['08:00-09:00 1', '09:15-10:00 0.75', '10:30-12:00 1.5']],
  ['all through it', ['07:00-10:00', '10:00-13:00'], []],
  ['until midnight, written with the day of its start', ['11:00-00:00'], ['08:00-11:00 3']],
])('a morning without what was done %s', (_, others, expected) => {
  const morning = blockOf('08:00-12:00');
  const parts = cutOut(morning, ...others.map(blockOf));
  expect(parts.map(textOf)).toEqual(expected);
  expect(new Set(parts.map(({ id }) => id)).size).toBe(parts.length);
});

it.each([
  ['22:00-+00:00', ['22:00-00:00 2']],
  ['22:00-+01:15', ['22:00-00:00 2', '00:00-01:15 1.25']],
])('the time of %s is divided at midnight', (span, expected) => {
  expect(splitAtMidnight(blockOf(span)).map(textOf)).toEqual(expected);
});
