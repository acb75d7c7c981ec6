import { TestBed } from '@angular/core/testing';
import { fromServer } from '../../base/store/from-server';
import { Schedule } from './schedule';
import { Schedule48HoursService } from './schedule-48-hours.service';
import { ScheduleBlock } from './schedule-block';
import { ScheduleBlock48HoursService } from './schedule-block-48-hours.service';

function block(start: string, end: string, date?: string): ScheduleBlock {
  const made = new ScheduleBlock();
  made.setStartTime(`2024-03-${start}`);
  made.setEndTime(`2024-03-${end}`);
  return Object.assign(made, { date: date && `2024-03-${date}` });
}

beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-06T01:15') }));
afterEach(() => void vi.useRealTimers());

describe('a block', () => {
  const split = (one: ScheduleBlock) =>
    TestBed.inject(ScheduleBlock48HoursService)
      .getSplitBlocksFromBlock(one)!
      .map(({ startTime, endTime, hours }) => [startTime!.slice(8), endTime!.slice(8), hours]);

  it.each([
    [
      'over midnight',
      block('05 23:30', '06 01:15', '05'),
      ['05 23:30', '06 00:00', 0.5],
      ['06 00:00', '06 01:15', 1.25],
    ],
    ['until midnight', block('05 22:00', '06 00:00'), ['05 22:00', '06 00:00', 2]],
    ['within a day, booked on another', block('06 00:10', '06 01:10', '05'), ['06 00:10', '06 01:10', 1]],
    [
      'over two midnights',
      block('05 23:00', '07 01:00', '05'),
      ['05 23:00', '06 00:00', 1],
      ['06 00:00', '07 01:00', 25],
    ],
  ])('is cut at the first midnight that it goes past: %s', (_, one, ...parts) => expect(split(one)).toEqual(parts));

  it('is split at midnight into one part for each day, and isn’t changed itself', () => {
    const running = { date: '2024-03-05', startTime: '2024-03-05 23:30', endTime: '2024-03-06 01:15', isWork: true };
    const parts = TestBed.inject(ScheduleBlock48HoursService).getSplitBlocksFromBlock(running)!;
    expect(parts).toMatchObject([
      { date: '2024-03-05', isWork: true },
      { date: '2024-03-06', isWork: true },
    ]);
    expect(running.endTime).toBe('2024-03-06 01:15');
  });
});

describe('a schedule', () => {
  const materialUsed = [{ tarVEXId: 7, usedQty: 2, enterpriseQty: 0, storageDeviceId: 1 }];
  const evening = block('05 22:00', '06 00:00');
  const night = block('06 00:00', '06 01:15');
  const late = block('07 00:00', '07 01:00');
  const split = (...scheduleBlocks: ScheduleBlock[]) => {
    const schedule = Object.assign(fromServer(Schedule, { Id: 9, Date: '2024-03-05' }), {
      scheduleBlocks,
      jobcardBlocks: scheduleBlocks,
      materialUsed,
    });
    return {
      schedule,
      days: TestBed.inject(Schedule48HoursService).getSplitSchedulesFromSchedule(schedule, '2024-03-06')!,
    };
  };

  it('of one day stays itself', () => {
    const { schedule, days } = split(evening);
    expect(days).toEqual([schedule]);
    expect(days[0]).toBe(schedule);
  });

  it('of two days becomes one for each day, and only the first keeps the id of the server', () => {
    const { schedule, days } = split(evening, night);
    expect(days).toMatchObject([
      { id: schedule.id, tarVEXId: 9, date: '2024-03-05', materialUsed, jobcardBlocks: [evening] },
      { tarVEXId: null, date: '2024-03-06', materialUsed: [], scheduleBlocks: [night], jobcardBlocks: [night] },
    ]);
    expect(days[1].id).not.toBe(schedule.id);
    expect(days.map(({ id }) => id)).toEqual(days.map(({ scheduleBlocks }) => scheduleBlocks[0].scheduleId));
  });

  it.each([
    ['the next day', [late, night], ['2024-03-07', []], ['2024-03-06', materialUsed]],
    ['a later one', [late], ['2024-03-07', materialUsed]],
  ])('without time on its own day leaves its materials to %s', (_, blocks, ...expected) =>
    expect(split(...blocks).days.map(day => [day.date, day.materialUsed])).toEqual(expected),
  );
});
