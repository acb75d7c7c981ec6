import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { hasConflicts, isChartHasConflicts, stripNonConflicts } from './schedule-conflicts';

const scheduleOf = (time: string) => {
  const [startTime, endTime] = time.split('-').map(text => text && `2026-03-05 ${text}`);
  return Object.assign(new Schedule(), {
    scheduleBlocks: [Object.assign(new ScheduleBlock(), { startTime, endTime })],
  });
};

it.each([
  ['one after the other', ['08:00-09:00', '09:00-10:00'], []],
  ['two that overlap', ['08:00-09:30', '09:00-10:00', '11:00-12:00'], ['08:00', '09:00']],
  ['a long one over others', ['08:00-12:00', '09:00-10:00', '10:30-11:00'], ['08:00', '09:00', '10:30']],
  ['an end at midnight', ['22:00-00:00', '23:00-23:30'], ['22:00', '23:00']],
  ['one that has not ended', ['08:00-', '09:00-10:00', '09:30-11:00'], ['09:00', '09:30']],
])('conflicts: %s', (_, times, expected) => {
  const schedules = times.map(scheduleOf);
  expect(stripNonConflicts(hasConflicts(schedules)).map(({ startTime }) => startTime)).toEqual(expected);
  expect(isChartHasConflicts([...schedules].reverse())).toBe(expected.length > 0);
});

it('shows whose time it is', () => {
  const [item] = hasConflicts([scheduleOf('08:15-09:00')], { customerName: 'Ann Lee', conflictId: 3 });
  expect(item).toMatchObject({ customerName: 'Ann Lee', conflictId: 3, startTimeUnix: 815, endTime: '09:00' });
});
