import { fromServer } from '../../base/store/from-server';
import { ScheduleBlock } from './schedule-block';

const block = (StartTime: string | null, EndTime: string | null, more = {}) =>
  fromServer(ScheduleBlock, { StartTime, EndTime, ...more });

describe('the hours of a block', () => {
  it.each([
    ['two blocks that were merged', '2024-03-05 08:00', '2024-03-05 17:00', 9],
    ['an odd time', '2024-03-05 08:00', '2024-03-05 09:20', 1.33],
    ['until midnight', '2024-03-05 22:00', '2024-03-06 00:00', 2],
    ['until midnight, written as the day of the start', '2024-03-05 22:00', '2024-03-05 00:00', 2],
    ['no end yet', '2024-03-05 22:00', null, null],
  ])('follow its times: %s', (_, start, end, hours) => {
    const changed = block('2024-03-05 10:00', '2024-03-05 11:00', { Hours: 1 });
    changed.setStartTime(start);
    changed.setEndTime(end);
    expect(changed.hours).toBe(hours);
  });

  it('are the server’s until a time changes, also after a restart', () => {
    const stored = JSON.parse(JSON.stringify(block('2024-03-05 08:00', '2024-03-05 17:00', { Hours: 8.5 })));
    const restored = new ScheduleBlock(stored);
    restored.setEndTime('2024-03-05 17:00');
    expect(restored.hours).toBe(8.5);
    restored.setStartTime('2024-03-05 09:00');
    expect(restored.hours).toBe(8);
  });
});

it('a block knows its times of day', () => {
  expect(block('2024-03-05 07:30:15', null)).toMatchObject({ startTimeHHmm: '07:30', endTimeHHmm: undefined });
});

it.each([
  ['work with a rate', {}, 1, true, true],
  ['no rate', { LabourTypeId: null }, 1, false, true],
  ['no length', { EndTime: '2024-03-05 08:00' }, 1, false, true],
  ['until midnight', { EndTime: '2024-03-05 00:00' }, 1, true, true],
  ['no cost centre', {}, null, false, false],
])('whether a block can be saved: %s', (_, record, associatedId, isComplete, isCompleteButForTimes) => {
  const saved = block('2024-03-05 08:00', '2024-03-05 09:00', { LabourTypeId: '3', ...record });
  saved.setAssociatedId(associatedId);
  expect([saved.isComplete(), saved.isComplete(true)]).toEqual([isComplete, isCompleteButForTimes]);
});
