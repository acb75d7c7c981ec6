import { mergeTravel } from './merge-travel';
import { ScheduleBlock } from './schedule-block';

/** `text` is a rate and a period, such as `Travel 08:00-09:00`. */
const blockOf = (text: string) => {
  const [labourTypeName, period] = text.split(' ');
  const [startTime, endTime] = period.split('-').map(time => `2026-03-05 ${time}`);
  const block = Object.assign(new ScheduleBlock(), { labourTypeName });
  block.setStartTime(startTime);
  block.setEndTime(endTime);
  return block;
};
const textOf = ({ labourTypeName, startTime, endTime, hours }: ScheduleBlock) =>
  `${labourTypeName} ${startTime!.slice(11)}-${endTime!.slice(11)} ${hours}`;

it.each([
  ['becomes part of the work after it', ['Travel 09:00-10:00', 'Work 10:00-12:00'], ['Work 09:00-12:00 3']],
  [
    'stays if a gap follows',
    ['Travel 09:00-10:00', 'Work 10:05-12:05'],
    ['Travel 09:00-10:00 1', 'Work 10:05-12:05 2'],
  ],
  [
    'can reach work that other travel has begun',
    ['Travel 09:00-10:00', 'Travel 08:00-09:00', 'Work 10:00-12:00'],
    ['Work 08:00-12:00 4'],
  ],
  ['counts up to midnight', ['Travel 21:00-22:00', 'Work 22:00-00:00'], ['Work 21:00-00:00 3']],
  ['stays after the work', ['Work 10:00-12:00', 'Travel 12:00-13:00'], ['Work 10:00-12:00 2', 'Travel 12:00-13:00 1']],
])('travel %s', (_, given, expected) => {
  const blocks = given.map(blockOf);
  const before = blocks.map(textOf);
  expect(mergeTravel(blocks, ['Travel']).map(textOf)).toEqual(expected);
  expect(blocks.map(textOf)).toEqual(before);
});
