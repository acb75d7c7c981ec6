import { mergeBlocks } from './merge-blocks';
import { ScheduleBlock } from './schedule-block';

/** Makes a block of a text such as '09:00-10:00 A', where the letter is the rate. */
function blockOf(text: string, day = '2026-03-05'): ScheduleBlock {
  const [, start, end, rate] = /(.+)-(.+) (.)/.exec(text)!;
  const block = Object.assign(new ScheduleBlock(), { labourTypeId: rate.charCodeAt(0) });
  block.setStartTime(`${day} ${start}`);
  block.setEndTime(`${day} ${end}`);
  return block;
}
const textOf = ({ startTime, endTime, labourTypeId }: ScheduleBlock) =>
  `${startTime!.slice(11)}-${endTime!.slice(11)} ${String.fromCharCode(labourTypeId!)}`;

it.each([
  ['one of its rate that ends later', ['09:30-11:00 A'], ['09:00-11:00 A'], 2],
  ['one of its rate that starts earlier', ['08:00-09:30 A'], ['08:00-10:00 A'], 2],
  ['its neighbours of the same rate', ['08:00-09:00 A', '10:00-11:00 A'], ['08:00-11:00 A'], 3],
  ['two of its rate that both end later', ['09:15-11:00 A', '09:30-10:30 A'], ['09:00-11:00 A'], 2],
  ['another rate that ends later', ['09:30-11:00 B'], ['09:30-11:00 B', '09:00-09:30 A'], 0.5],
  ['another rate that starts earlier', ['08:00-09:30 B'], ['08:00-09:30 B', '09:30-10:00 A'], 0.5],
  [
    'another rate on each side',
    ['08:00-09:15 B', '09:45-11:00 B'],
    ['08:00-09:15 B', '09:45-11:00 B', '09:15-09:45 A'],
    0.5,
  ],
  [
    'its neighbours of another rate',
    ['08:00-09:00 B', '10:00-11:00 B'],
    ['08:00-09:00 B', '10:00-11:00 B', '09:00-10:00 A'],
    1,
  ],
  ['another rate within it', ['09:15-09:45 B'], ['09:00-10:00 A'], 1],
  ['another rate at the same time', ['09:00-10:00 B'], ['09:00-10:00 A'], 1],
  [
    'another rate all around it',
    ['08:00-11:00 B', '09:15-09:30 C'],
    ['08:00-09:00 B', '10:00-11:00 B', '09:00-10:00 A'],
    1,
  ],
  ['another rate that starts with it and ends later', ['09:00-11:00 B'], ['10:00-11:00 B', '09:00-10:00 A'], 1],
  [
    'two of another rate that leave nothing of it',
    ['08:00-09:40 B', '09:20-11:00 C'],
    ['08:00-09:00 B', '10:00-11:00 C', '09:00-10:00 A'],
    1,
  ],
  ['one of its rate until midnight', ['09:30-00:00 A'], ['09:00-00:00 A'], 15],
  ['another rate until midnight', ['09:30-00:00 B'], ['09:30-00:00 B', '09:00-09:30 A'], 0.5],
])('a block from 09:00 to 10:00 meets %s', (_, recorded, expected, hours) => {
  const block = blockOf('09:00-10:00 A');
  const blocks = [...recorded.map(text => blockOf(text)), block];
  expect(mergeBlocks(block, blocks).map(textOf)).toEqual(expected);
  expect(block.hours).toBe(hours);
});

it.each([
  ['went on until later', '08:00-09:30 B', ['08:00-09:00 B', '09:00-10:00 A']],
  ['lies all around it', '08:00-11:00 B', ['08:00-09:00 B', '10:00-11:00 B', '09:00-10:00 A']],
  ['only began after it', '09:30-11:00 B', ['09:30-11:00 B', '09:00-09:30 A']],
])('a block from 09:00 to 10:00 that ends travel meets travel that %s', (_, travelled, expected) => {
  const [block, travel] = [blockOf('09:00-10:00 A'), Object.assign(blockOf(travelled), { isTravel: true })];
  expect(mergeBlocks(block, [travel, block], true).map(textOf)).toEqual(expected);
});

it('a block doesn’t merge with a block of another day', () => {
  const other = blockOf('09:30-11:00 A', '2026-03-06');
  expect(mergeBlocks(blockOf('09:00-10:00 A'), [other])).toEqual([other]);
});

it.each([
  [
    'an hour with Bob within the morning',
    '08:00-12:00',
    '09:00-10:00*',
    ['08:00-09:00', '10:00-12:00', '09:00-10:00*'],
  ],
  ['an hour with Bob that overlaps it', '08:00-12:00', '11:00-13:00*', ['08:00-11:00', '11:00-13:00*']],
  ['an hour alone that overlaps one with Bob', '08:00-12:00*', '11:00-13:00', ['08:00-12:00*', '12:00-13:00']],
  ['an hour alone that touches one with Bob', '08:00-12:00*', '12:00-13:00', ['08:00-12:00*', '12:00-13:00']],
])('does not record time for others that they did not work: %s', (_, recorded, entered, expected) => {
  const [morning, hour] = [recorded, entered].map(text =>
    Object.assign(blockOf(`${text.slice(0, 11)} A`), { employeeIds: text.endsWith('*') ? [7] : [] }),
  );
  const merged = mergeBlocks(hour, [morning, hour]);
  expect(merged.map(one => textOf(one).slice(0, 11) + (one.employeeIds.length ? '*' : ''))).toEqual(expected);
});
