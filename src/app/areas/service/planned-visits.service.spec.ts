import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { Job } from '../projects/job';
import { RunningProjectService } from '../time/running-project.service';
import { Schedule } from '../time/schedule';
import { RunningBlock, ScheduleBlockTSService } from '../time/schedule-block-ts.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { StoppedRecordingsService } from '../time/stopped-recordings.service';
import { TimeTravelService } from './time-travel.service';

const DAY = '2026-03-05';
const NEXT_DAY = '2026-03-06';
const HERE = 41;
const ELSEWHERE = 42;
const TRAVEL_RATE = 21;
const WORK_RATE = 31;

/** The start and the end in a text such as "22:00-+01:15", where "+" means the next day. */
const timesOf = (span: string) =>
  span.split('-').map(time => (time.startsWith('+') ? `${NEXT_DAY} ${time.slice(1)}` : `${DAY} ${time}`));
const blocks = (spans: string[], more: ServerRecord) =>
  spans.map(span => {
    const [StartTime, EndTime] = timesOf(span);
    return { StartTime, EndTime, LabourTypeId: WORK_RATE, ...more };
  });
const card = (AssociatedId: number, planned: string[], recorded: string[] = []) =>
  fromServer(Schedule, {
    Date: DAY,
    ProjectId: 4,
    AssociatedId,
    ScheduleType: 3,
    Blocks: [...blocks([...planned, ...recorded], {}), ...blocks(recorded, { IsJobCard: true })],
  });
/** A card with the recorded time of another one, and with planned time of its own. */
const cardWith = ({ jobcardBlocks }: Schedule, ...planned: string[]) =>
  Object.assign(card(HERE, planned), { jobcardBlocks });
const travelled = (of: Schedule) => {
  for (const block of of.jobcardBlocks) Object.assign(block, { isTravel: true, labourTypeId: TRAVEL_RATE });
  return of;
};
const recording = (associatedId: number, time: string, more: Partial<RunningBlock> = {}): RunningBlock => ({
  date: DAY,
  startTime: `${DAY} ${time}`,
  actualStartDate: DAY,
  actualStartTime: time,
  schedule: card(associatedId, []),
  ...more,
});
const store = (other: Schedule) => TestBed.inject(SchedulesDbService).store([other]);
const record = (running: RunningBlock) => TestBed.inject(ScheduleBlockTSService).store(running);

let day: Schedule;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  await TestBed.inject(TimesheetConfigService).store([
    fromServer(TimesheetConfig, { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7 }),
  ]);
  day = card(HERE, ['08:00-10:00', '13:00-15:00']);
});
afterEach(() => void vi.useRealTimers());

it.each<[string, string, () => unknown, string[]]>([
  ['of a visit the time until now', '09:40', () => undefined, ['08:00-09:45']],
  ['no visit that is still to come', '12:50', () => undefined, ['08:00-10:00']],
  [
    'the second visit, too, if the first was recorded',
    '15:10',
    () => (day = card(HERE, ['13:00-15:00'], ['08:15-09:30'])),
    ['08:15-09:30', '13:00-15:00'],
  ],
  [
    'the work after the travel, and no minute of both',
    '10:30',
    () => (day = travelled(card(HERE, ['08:00-10:00'], ['07:45-08:15']))),
    ['07:45-08:15', '08:15-10:00'],
  ],
  [
    'a visit with an unwanted recording in it',
    '15:10',
    () => record(recording(HERE, '13:30')),
    ['08:00-10:00', '13:00-15:00'],
  ],
  [
    'a visit but for the work elsewhere that he came late from, or that he was called away to',
    '15:10',
    () => store(card(ELSEWHERE, [], ['07:00-08:15', '13:30-13:45'])),
    ['08:15-10:00', '13:00-13:30', '13:45-15:00'],
  ],
  [
    'no visit that he has recorded on this card',
    '15:10',
    () => (day = cardWith(card(HERE, [], ['14:00-14:30']), '13:00-15:00')),
    ['14:00-14:30'],
  ],
  [
    'no minute of a trip to another card',
    '15:10',
    () => store(travelled(card(ELSEWHERE, [], ['07:30-10:30', '13:30-14:00']))),
    ['13:00-13:30', '14:00-15:00'],
  ],
  [
    'the travel within a visit, too',
    '15:10',
    () => (day = travelled(card(HERE, ['08:00-12:00'], ['08:00-08:30', '10:00-10:30']))),
    ['08:00-08:30', '08:30-10:00', '10:00-10:30', '10:30-12:00'],
  ],
  [
    'the work during travel that was not stopped',
    '12:10',
    () => (day = travelled(card(HERE, ['08:00-10:00'], ['07:45-12:00']))),
    ['07:45-08:00', '08:00-10:00', '10:00-12:00'],
  ],
  [
    'the same if the end of the travel was rounded down, and that of the work up',
    '09:53',
    () => (day = travelled(card(HERE, ['08:00-10:00'], ['07:30-09:45']))),
    ['07:30-08:00', '08:00-10:00'],
  ],
  [
    'no travel after the work that only rounding has left',
    '10:07',
    () => (day = travelled(card(HERE, ['08:00-10:00'], ['07:45-10:15']))),
    ['07:45-08:00', '08:00-10:00'],
  ],
  [
    'the work, too, if the travel has its very times',
    '10:10',
    () => (day = cardWith(travelled(card(HERE, [], ['08:00-10:00'])), '08:00-10:00')),
    ['08:00-10:00'],
  ],
  [
    'a visit until work elsewhere that goes on, without the way there',
    '15:10',
    () => record(recording(ELSEWHERE, '14:00', { schedule: travelled(card(ELSEWHERE, [], ['13:45-14:00'])) })),
    ['08:00-10:00', '13:00-13:45'],
  ],
  [
    'no time that is not submitted yet',
    '15:10',
    async () => {
      const [startTime, endTime] = timesOf('08:30-09:00');
      await TestBed.inject(StoppedRecordingsService).keep({
        id: 'a',
        date: DAY,
        startTime,
        endTime,
        projectInfo: null,
      });
      const schedule = card(ELSEWHERE, [], ['14:00-14:30']);
      await TestBed.inject(RunningProjectService).keep({ date: DAY, projectInfo: {}, schedule, scheduleBlockID: null });
    },
    ['08:00-08:30', '09:00-10:00', '13:00-14:00', '14:30-15:00'],
  ],
  [
    'no visit that Timesheet has recorded, or is recording',
    '15:10',
    async () => {
      const [first, second] = day.scheduleBlocks.map(({ id }) => id);
      const [startTime, endTime] = timesOf('10:15-12:00');
      const recorded = { id: first, date: DAY, startTime, endTime, projectInfo: null };
      await TestBed.inject(StoppedRecordingsService).keep(recorded);
      await record(recording(HERE, '13:15', { schedule: null, scheduleBlockId: second }));
    },
    [],
  ],
  [
    'the time after midnight on its own day',
    '+01:10',
    () => (day = card(HERE, ['22:00-+02:00'])),
    ['22:00-+00:00', '+00:00-+01:15'],
  ],
])('a finish without a recording reports %s', async (_, now, prepare, expected) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(timesOf(now)[0].replace(' ', 'T')) });
  await prepare();
  const { jobcardBlocks } = await TestBed.inject(TimeTravelService).getFinished(
    fromServer(Job, { Id: 4, CompanyId: 2 }),
    day,
    false,
  );
  expect(jobcardBlocks.map(({ startTime, endTime }) => [startTime, endTime])).toEqual(expected.map(timesOf));
});
