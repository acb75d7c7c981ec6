import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { Schedule } from '../time/schedule';
import { ScheduleRate } from '../time/schedule-rate';
import { ScheduleRatesService } from '../time/schedule-rates.service';
import { SchedulesDbService } from '../time/schedules-db.service';
import { DayTimesService } from './day-times.service';

const DAY = '2026-03-05';

let days: DayTimesService;
let sent: Schedule[];
let isQueueFull: boolean;

const block = (time: string) => {
  const [StartTime, EndTime] = time.split('-').map(text => `${DAY} ${text}`);
  return { StartTime, EndTime, LabourTypeId: 5 };
};
const planned = (Id: number, AssociatedId: number, times: string[], more: ServerRecord = {}) =>
  fromServer(Schedule, {
    Id,
    Date: DAY,
    ProjectId: 57,
    AssociatedId,
    ScheduleType: 3,
    Blocks: times.map(block),
    ...more,
  });
const shown = async () => (await days.getTimes(DAY)).map(({ name, startTime }) => `${name} ${startTime}`);
const configure = (IsServiceSingleProjectView: number) =>
  TestBed.inject(TimesheetConfigService).store(
    fromServer(TimesheetConfig, { CompanyId: 2, IsServiceSingleProjectView }),
  );

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  await TestBed.inject(UserService).update({ defaultCompany: { id: 2 }, currentModule: 'TS' });
  vi.spyOn(TestBed.inject(ConfigService), 'isSharedDefaults').mockResolvedValue(false);
  sent = [];
  isQueueFull = false;
  vi.spyOn(TestBed.inject(ApiMessageIntakeService), 'updateAndProcessApiMessageConfs').mockImplementation(
    async messages => {
      if (isQueueFull) throw new Error('The disk is full');
      sent.push(...[messages].flat().map(message => message!.entityObj as Schedule));
    },
  );
  const Departments = { 71: { DepartmentName: 'Electrical' }, 72: { DepartmentName: 'Plumbing' } };
  const job = { Id: 57, CompanyId: 3, CustomerName: 'Acme', Sections: { 1: { Departments } } };
  await TestBed.inject(JobsService).store([fromServer(Job, job)]);
  const rates = [
    { Id: 5, Name: 'Elsewhere', CompanyId: 2 },
    { Id: 5, Name: 'Normal', CompanyId: 3 },
  ];
  await TestBed.inject(ScheduleRatesService).store(rates.map(rate => fromServer(ScheduleRate, rate)));
  await configure(0);
  days = TestBed.inject(DayTimesService);
});

it('discards one block after another, and the server learns whose card is empty', async () => {
  const schedules = TestBed.inject(SchedulesDbService);
  await schedules.store([planned(900, 71, ['08:00-10:00', '11:00-12:00']), planned(901, 72, ['09:00-10:00'])]);
  const [first, , last] = await days.getTimes(DAY);

  await days.discard(first);
  expect(await shown()).toEqual(['Plumbing 09:00', 'Electrical 11:00']);
  expect(await schedules.get({ filters: { tarVEXId: 900 } })).toMatchObject([{ draft: true }]);
  await days.discard(last);
  expect(await shown()).toEqual(['Plumbing 09:00']);
  // A card that still has planned time isn't sent.
  expect(sent.map(({ tarVEXId, scheduleBlocks }) => [tarVEXId, scheduleBlocks.length])).toEqual([[900, 0]]);
});

it('discards the recorded time of an activity at the first tap', async () => {
  const Blocks = [false, true].map(IsJobCard => ({ ...block('08:00-09:30'), IsJobCard }));
  const talk = planned(901, 51, [], { ScheduleType: 4, ProjectId: null, Blocks });
  await TestBed.inject(SchedulesDbService).store([talk]);
  await days.getTimes(DAY).then(([time]) => days.discard(time));
  expect(await shown()).toEqual([]);
  expect(sent).toMatchObject([{ jobcardBlocks: [] }]);
});

it('leaves a block where it was when the server can’t be told', async () => {
  await TestBed.inject(SchedulesDbService).store([planned(900, 71, ['08:00-10:00'])]);
  isQueueFull = true;
  await expect(days.getTimes(DAY).then(([time]) => days.discard(time))).rejects.toThrow('full');
  expect(await shown()).toEqual(['Electrical 08:00']);
});

it('sees no conflict if the technician travels to a visit that has begun', async () => {
  const card = planned(900, 71, [], { Blocks: [{ ...block('08:00-08:30'), IsJobCard: true }, block('08:00-10:00')] });
  card.jobcardBlocks[0].isTravel = true;
  card.joinBlocks();
  await TestBed.inject(SchedulesDbService).store([card]);
  const times = await days.getTimes(DAY);
  expect(times.map(({ conflictId, columns }) => [conflictId, columns])).toEqual([
    [undefined, 2],
    [undefined, 2],
  ]);
});

it('shows what the time is for, at the rate of the company whose job it is', async () => {
  const talk = { ScheduleType: 4, ProjectId: null, ActivityName: 'Toolbox talk' };
  const recorded = [false, true].map(IsJobCard => ({ ...block('08:00-09:30'), IsJobCard }));
  const later = block('15:30-16:30');
  await TestBed.inject(SchedulesDbService).store([
    planned(900, 71, [], { Blocks: [...recorded, later] }),
    planned(901, 51, ['10:00-10:15'], talk),
  ]);
  expect(await days.getTimes(DAY)).toMatchObject([
    { kind: 'Job', number: '#57', name: 'Electrical', rateName: 'Normal', isJobCard: true, recordedTime: '01:30:00' },
    { kind: 'Activity', number: '', name: 'Toolbox talk', isJobCard: false },
    { kind: 'Job', isJobCard: false },
  ]);
  expect((await days.getTimes(DAY)).map(({ isReadOnly }) => isReadOnly)).toEqual([false, false, false]);
  await configure(1);
  // The time of a job can't be opened here, but its conflicts can still be solved.
  const [job, activity] = await days.getTimes(DAY);
  expect([job, activity]).toMatchObject([{ isReadOnly: true, isClosed: false }, { isReadOnly: false }]);
});
