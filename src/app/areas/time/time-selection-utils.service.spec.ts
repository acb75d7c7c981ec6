import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { TimeSelectionUtils, endOn } from './time-selection-utils.service';

describe('TimeSelectionUtils', () => {
  let utils: TimeSelectionUtils;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [withSqlite(), TimeSelectionUtils] });
    utils = TestBed.inject(TimeSelectionUtils);
    utils.timeBlockThreshold = 7;
  });

  it.each([
    [15, 7, { '10:07': '10:00', '10:08': '10:15', '10:15': '10:15', '10:53': '11:00', '23:53': '00:00' }],
    [15, 0, { '10:14': '10:15', '10:15': '10:15' }],
    [15, 20, { '10:14': '10:00' }],
    [30, 10, { '10:40': '10:30', '10:41': '11:00' }],
  ])('rounds to steps of %i minutes, up from more than %i', (scheduleFormat, timeBlockThreshold, times) => {
    Object.assign(utils, { scheduleFormat, timeBlockThreshold });
    const rounded = Object.keys(times).map(time => [time, utils.roundingTime(time)]);
    expect(Object.fromEntries(rounded)).toEqual(times);
  });

  it.each([
    ['2030-03-05T10:08:59', '10:15', '2030-03-05 10:15'],
    ['2030-03-05T23:55', '23:45', '2030-03-06 00:00'],
    ['2030-03-05T00:03', '00:00', '2030-03-05 00:00'],
  ])('starts and ends a block at %s without changing its day', (now, start, end) => {
    vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] });
    expect([utils.roundedNow(), utils.roundedEnd()]).toEqual([start, end]);
  });

  it('takes midnight as the end of the day', () => {
    expect(['00:00', '22:00', '21:45'].map(end => utils.isTimeValid('22:00', end))).toEqual([true, false, false]);
    expect(['10:07', '23:45', '23:50'].map(start => utils.endAfter(start))).toEqual(['10:15', '00:00', '00:00']);
    expect([endOn('2030-03-05', '00:00'), endOn('2030-03-05', '23:45')]).toEqual([
      '2030-03-06 00:00',
      '2030-03-05 23:45',
    ]);
  });
});
