import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { DayGap, NewTimeBlockService } from './new-time-block.service';
import { RunningBlock, ScheduleBlockTSService } from './schedule-block-ts.service';

const date = '2030-03-04';
const recording = { date, startTime: '13:00', scheduleBlockId: 'recorded' };
const onJob = { ...recording, projectInfo: { tarVEXId: 57 } };

it.each<[string, Omit<DayGap, 'date'> | null, RunningBlock | null, unknown, isShown?: boolean]>([
  [
    'the start of a gap, though a recording began with it',
    { startTime: '13:00' },
    recording,
    ['13:00', undefined, null],
  ],
  ['a gap', { startTime: '10:00', endTime: '11:30' }, null, ['10:00', '11:30', 1.5]],
  ['the gap until midnight', { startTime: '22:00', endTime: '00:00' }, null, ['22:00', '00:00', 2]],
  ['the gap before the first block', { endTime: '07:00' }, null, [undefined, '07:00', null]],
  ['a gap, whatever is being recorded', { startTime: '10:00', endTime: '11:30' }, recording, ['10:00', '11:30', 1.5]],
  ['what is being recorded', {}, recording, ['13:00', undefined, null], true],
  ['no time that is being recorded on a job', { startTime: '13:00' }, onJob, [undefined, undefined, null], true],
  ['what is being recorded, for all gaps', null, recording, ['13:00', undefined, null]],
  ['nothing for all gaps while a job is being recorded', null, onJob, undefined],
])('passes on %s', async (_, gap, running, expected, isShown = false) => {
  TestBed.configureTestingModule({ providers: [withSqlite()] });
  if (running) await TestBed.inject(ScheduleBlockTSService).store(running);
  const service = TestBed.inject(NewTimeBlockService);
  const block = await service.getBlock(gap && service.blockOfGap({ date, ...gap }), isShown);
  expect(block?.id === 'recorded').toBe(running === recording && (isShown || !gap));
  expect(block ? [block.startTimeHHmm, block.endTimeHHmm, block.hours] : undefined).toEqual(expected);
});
