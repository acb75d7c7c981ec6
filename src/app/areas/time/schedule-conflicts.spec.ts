import { gapsOf, placed } from '../agenda/day-times';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { isChartHasConflicts, spanOf } from './schedule-conflicts';

const DAY = '2026-03-05';

/** `time` is a time of day. With a "+" before it, it is on the next day. */
const dateTime = (time: string) => time && (time.startsWith('+') ? `2026-03-06 ${time.slice(1)}` : `${DAY} ${time}`);

it.each([
  ['one after the other', '08:00-09:00 09:00-10:00', '', ''],
  ['apart', '08:00-09:00 09:30-10:00', '', '09:00-09:30'],
  ['two runs', '08:00-09:30 09:00-10:00 11:00-12:00 13:00-14:00 13:30-15:00', '1,1,,2,2', '10:00-11:00 12:00-13:00'],
  ['a long one over others', '08:00-12:00 09:00-09:30 09:45-11:00 13:00-14:00', '1,1,1,', '12:00-13:00'],
  ['until midnight', '20:00-21:00 22:00-00:00 23:00-23:30', ',1,1', '21:00-22:00'],
  ['until the midnight of the next day', '22:00-+00:00 23:00-23:30', '1,1', ''],
  ['past midnight', '22:00-+01:00 23:00-23:30', '1,1', ''],
  ['one that has not ended', '08:00- 09:00-10:00 09:30-11:00', ',1,1', '08:00-09:00'],
])('finds what overlaps and what is free: %s', (_, times, conflicts, gaps) => {
  const blocks = times.split(' ').map(time => time.split('-').map(dateTime));
  const spans = blocks.map(([start, end]) => spanOf(start, end)).reverse();
  const ids = placed(spans).map(({ conflictId }) => conflictId);
  expect(ids.join()).toBe(conflicts || ','.repeat(blocks.length - 1));
  expect(
    gapsOf(spans)
      .map(({ startTime, endTime }) => `${startTime}-${endTime}`)
      .join(' '),
  ).toBe(gaps);

  const schedules = blocks.map(([startTime, endTime]) =>
    Object.assign(new Schedule(), { scheduleBlocks: [Object.assign(new ScheduleBlock(), { startTime, endTime })] }),
  );
  expect(isChartHasConflicts(schedules)).toBe(!!conflicts);
});

it.each([
  ['travel to it', 'a', { isTravel: true }, false],
  ['travel to another one', 'b', { isTravel: true }, true],
  ['work', 'a', { isJobCard: true }, true],
])('only the travel to a visit may overlap it: %s', (_, scheduleId, more, isConflict) => {
  const block = (startTime: string, endTime: string, of: object) =>
    Object.assign(new ScheduleBlock(), { startTime: `${DAY} ${startTime}`, endTime: `${DAY} ${endTime}`, ...of });
  const visit = block('08:00', '10:00', { scheduleId: 'a' });
  const recorded = block('08:00', '08:30', { scheduleId, isJobCard: true, ...more });
  for (const blocks of [
    [visit, recorded],
    [recorded, visit],
  ]) {
    expect(isChartHasConflicts([Object.assign(new Schedule(), { scheduleBlocks: blocks })])).toBe(isConflict);
    const times = placed(blocks.map(block => ({ ...spanOf(block.startTime!, block.endTime), block })));
    expect(times).toMatchObject([0, 1].map(column => ({ column, columns: 2, conflictId: isConflict ? 1 : undefined })));
  }
});

it('leaves a gap until the end of the working day, but none if work went on', () => {
  const worked = [{ start: 8 * 60, end: 16 * 60 }];
  expect(gapsOf(worked, 17.5 * 60)).toMatchObject([{ startTime: '16:00', endTime: '17:30' }]);
  expect(gapsOf(worked, 15 * 60)).toEqual([]);
  expect(gapsOf([], 17 * 60)).toEqual([]);
});

it('places overlapping blocks side by side, and in as few columns as possible', () => {
  const spans = [spanOf(`${DAY} 08:00`, `${DAY} 10:00`), spanOf(`${DAY} 09:00`, `${DAY} 09:30`)];
  const columns = placed([...spans, spanOf(`${DAY} 09:45`, `${DAY} 11:00`), spanOf(`${DAY} 11:00`, `${DAY} 12:00`)]);
  expect(columns.map(({ column, columns: all }) => [column, all])).toEqual([
    [0, 2],
    [1, 2],
    [1, 2],
    [0, 1],
  ]);
});
