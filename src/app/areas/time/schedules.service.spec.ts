import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ActivitiesService } from '../projects/activities.service';
import { Activity } from '../projects/activity';
import { Job } from '../projects/job';
import { Schedule } from './schedule';
import { SchedulesDbService } from './schedules-db.service';
import { SchedulesService, TimesheetEditing } from './schedules.service';

const DAY = '2026-03-05';
const COST_CENTRE = 41;

let service: SchedulesService;
let table: SchedulesDbService;
let queue: ApiMessageDbService;
let job: Job;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue(undefined);
  service = TestBed.inject(SchedulesService);
  table = TestBed.inject(SchedulesDbService);
  queue = TestBed.inject(ApiMessageDbService);
  job = Object.assign(new Job(), { tarVEXId: 4, companyId: 2, customerName: 'Ann Lee' });
});

const time = (startTime: string, endTime: string, labourTypeId: number | null = 31) =>
  service.createScheduleBlockDetailObject({ date: DAY, startTime, endTime, labourTypeId });
const newSchedule = () => service.makeNewScheduleObject(DAY, COST_CENTRE, job, false);
async function scheduleWith(...times: [string, string][]): Promise<Schedule> {
  const schedule = await newSchedule();
  for (const [startTime, endTime] of times)
    await service.addBlockToSchedule({ date: DAY, startTime, endTime, labourTypeId: 31 }, schedule);
  return schedule;
}
const starts = (blocks: Schedule['scheduleBlocks']) => blocks.map(({ startTime }) => startTime!.slice(11));
const editingOf = (changes: Partial<TimesheetEditing> = {}): TimesheetEditing => ({
  isActivity: false,
  currentDate: DAY,
  schedules: [],
  projectSchedules: [],
  projectInfo: job,
  ...changes,
});
const bodies = async () => (await queue.get()).map(message => message.getBody() as ServerRecord);

describe('time put into a schedule', () => {
  it('is recorded and replaces what was only scheduled', async () => {
    const schedule = await newSchedule();
    schedule.scheduleBlocks = [await time('07:00', '12:00')];
    service.addScheduleBlockToExistingSchedule(await time('13:00', '14:00'), schedule);
    service.addScheduleBlockToExistingSchedule(await time('09:00', '10:00'), schedule);
    expect(starts(schedule.scheduleBlocks)).toEqual(['09:00', '13:00']);
    expect(schedule.jobcardBlocks).toHaveLength(2);
    expect(schedule.scheduleBlocks[0]).toMatchObject({ isJobCard: true, associatedId: COST_CENTRE, hours: 1 });
  });

  it('is only scheduled until it is complete', async () => {
    const schedule = await scheduleWith(['09:00', '10:00']);
    service.addScheduleBlockToExistingSchedule(await time('09:30', '11:00', null), schedule);
    expect([starts(schedule.scheduleBlocks), starts(schedule.jobcardBlocks)]).toEqual([['09:00', '09:30'], ['09:00']]);
  });

  it.each<[string, string, string, object, boolean, boolean]>([
    ['leaves a visit that is still to come', '08:00', '08:15', {}, false, false],
    ['replaces a visit that was made early', '08:00', '08:30', {}, false, true],
    [
      'leaves a visit if the time is no longer than the shortest stop',
      '08:00',
      '08:30',
      { projectInfo: { companyId: 3 } },
      false,
      false,
    ],
    ['replaces a visit if its work is finished', '08:00', '08:15', {}, true, true],
    ['leaves a visit that it was not started from', '08:00', '08:15', { scheduleBlockId: null }, true, false],
    ['replaces a visit that was made one step early', '15:45', '16:00', {}, false, true],
    ['replaces a visit that was made late', '17:15', '17:45', {}, false, true],
    ['leaves the visit that it led to as travel', '15:30', '16:15', { mobileStatus: 'Travelling' }, true, false],
  ])('%s', async (_, startTime, endTime, more, isFinished, isTaken) => {
    const config = { CompanyId: 3, ScheduleFormat: 30, TimeBlockThreshold: 7 };
    await TestBed.inject(TimesheetConfigService).store(fromServer(TimesheetConfig, config));
    const schedule = await newSchedule();
    schedule.scheduleBlocks = [await time('16:00', '17:00')];
    const scheduleBlockId = schedule.scheduleBlocks[0].id;
    const recorded = { date: DAY, startTime, endTime, labourTypeId: 31, scheduleBlockId, ...more };
    await service.addBlockToSchedule(recorded, schedule, isFinished);
    expect(schedule.jobcardBlocks).toHaveLength(1);
    expect(starts(schedule.getPlannedBlocks())).toEqual(isTaken ? [] : ['16:00']);
  });

  it.each([
    [
      'leaves the visit of the afternoon if the technician went on with the morning’s work',
      '09:45',
      '12:00',
      ['13:00'],
    ],
    ['replaces the visit of the afternoon if the technician came late', '16:15', '17:00', []],
  ])('%s', async (_, startTime, endTime, expected) => {
    const schedule = await scheduleWith(['08:00', '09:30']);
    const visit = await time('13:00', '16:00');
    schedule.scheduleBlocks.push(visit);
    await service.addBlockToSchedule({ date: DAY, startTime, endTime, scheduleBlockId: visit.id }, schedule);
    expect(starts(schedule.getPlannedBlocks())).toEqual(expected);
  });

  it('counts as worked if it was recorded, even if the company has no rate', async () => {
    const recorded = { date: DAY, startTime: '09:00', endTime: '11:00' };
    const { jobcardBlocks } = await service.addBlockToSchedule(recorded, await newSchedule());
    expect(starts(jobcardBlocks)).toEqual(['09:00']);
  });

  it('in Timesheet merges and goes out with the next submit', async () => {
    const editing = editingOf();
    const schedule = await service.addScheduleBlockToNewSchedule(
      await time('09:00', '10:00'),
      DAY,
      COST_CENTRE,
      editing,
    );
    expect([editing.schedules, editing.projectSchedules]).toEqual([[schedule], [schedule]]);
    schedule.draft = false;
    service.addScheduleBlockToExistingSchedule(await time('09:30', '11:00'), schedule, editing);
    expect(starts(schedule.scheduleBlocks)).toEqual(['09:00']);
    expect(schedule.draft).toBe(true);
  });

  it('can end at midnight, written as 24:00 or 00:00', async () => {
    expect(await time('22:00', '24:00')).toMatchObject({ endTime: '2026-03-06 00:00', hours: 2 });
    expect((await time('22:00', '00:00')).hours).toBe(2);
  });

  it.each([
    ['an end', '08:31', 'NaN:NaN', '08:31', '09:31'],
    ['a start', 'NaN:NaN', '10:00', '09:33', '10:00'],
  ])('is not lost for %s that can’t be read', async (_, startTime, endTime, start, end) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T09:33`) });
    const config = { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7 };
    await TestBed.inject(TimesheetConfigService).store(fromServer(TimesheetConfig, config));
    const recorded = { date: DAY, startTime, endTime, labourTypeId: 31, projectInfo: job };
    const { jobcardBlocks } = await service.addBlockToSchedule(recorded, await newSchedule());
    expect(jobcardBlocks).toMatchObject([{ startTime: `${DAY} ${start}`, endTime: `${DAY} ${end}` }]);
    vi.useRealTimers();
  });

  it('may be an activity’s', async () => {
    await TestBed.inject(ActivitiesService).store([Object.assign(new Activity(), { tarVEXId: 51, name: 'Training' })]);
    const editing = editingOf({ isActivity: true });
    const schedule = await service.addScheduleBlockToNewSchedule(
      await time('09:00', '10:00'),
      '2026-03-06',
      51,
      editing,
    );
    expect(schedule).toMatchObject({ scheduleType: 4, associatedId: 51, activityName: 'Training', projectId: null });
    expect(editing).toMatchObject({ schedules: [], projectSchedules: [schedule] });
    await expect(service.makeNewScheduleObject(DAY, 52, job, true)).rejects.toThrow();
  });
});

describe('submitting', () => {
  it('stores and queues the time, and reports it once for others who worked along', async () => {
    const schedule = await scheduleWith(['08:00', '09:00'], ['10:00', '11:00']);
    schedule.scheduleBlocks[0].employeeIds = [7, 8];
    await Promise.all([service.submitSchedules([schedule], job, 'TS'), service.submitSchedules([schedule], job, 'TS')]);
    expect(await table.get()).toMatchObject([{ id: schedule.id, projectInfo: { companyId: 2 } }]);
    const sent = await bodies();
    expect(sent.map(({ DuplicateEmployeeID, Blocks }) => [DuplicateEmployeeID, Blocks.length])).toEqual([
      [7, 1],
      [8, 1],
      [undefined, 2],
    ]);
  });

  it('sends the time as it was when it was queued, not as it was changed since', async () => {
    const schedule = await scheduleWith(['08:00', '09:00']);
    const intake = TestBed.inject(ApiMessageIntakeService);
    const queueMessages = intake.updateAndProcessApiMessageConfs.bind(intake);
    vi.spyOn(intake, 'updateAndProcessApiMessageConfs').mockImplementation(messages => {
      const queued = queueMessages(messages);
      table.deleteTimeblock(schedule, schedule.scheduleBlocks[0].id);
      return queued;
    });
    await service.createMessagesForSchedules([schedule], job, 'SE');
    expect((await bodies())[0]['Blocks']).toHaveLength(1);
  });

  it('deletes a schedule that has no time left', async () => {
    const schedule = Object.assign(await scheduleWith(['08:00', '09:00']), { tarVEXId: 77 });
    schedule.countAsTold();
    await table.updateMultiple([schedule]);
    service.deleteTimeBlock(schedule, schedule.scheduleBlocks[0].id);
    await service.submitSchedules([schedule], job, 'TS');
    expect(await table.getCount()).toBe(0);
    expect(await bodies()).toMatchObject([{ Blocks: [] }]);
  });

  it('fails if it can’t be queued, and can be repeated in full', async () => {
    const schedule = await scheduleWith(['08:00', '09:00']);
    schedule.scheduleBlocks[0].employeeIds = [7];
    vi.spyOn(queue, 'storeMessages').mockRejectedValueOnce(new Error('disk full'));
    await expect(service.submitSchedules([schedule], job, 'TS')).rejects.toThrow('disk full');
    await service.submitSchedules([schedule], job, 'TS');
    expect(await bodies()).toHaveLength(2);
  });
});

describe('at 11 o’clock a card reports', () => {
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T11:00`) }));
  afterEach(() => void vi.useRealTimers());

  const blocks = (times: string[], IsJobCard: boolean) =>
    times.map(time => {
      const [StartTime, EndTime] = time.split('-').map(text => `${DAY} ${text}`);
      return { StartTime, EndTime, LabourTypeId: 31, IsJobCard };
    });
  const cardWith = (planned: string[], recorded: string[] = [], ScheduleType = 3) =>
    fromServer(Schedule, {
      Id: 900,
      Date: DAY,
      ProjectId: 4,
      AssociatedId: COST_CENTRE,
      ScheduleType,
      Blocks: [...blocks([...planned, ...recorded], false), ...blocks(recorded, true)],
    });
  const timesOf = (list: ServerRecord[]) =>
    list.map(block => [block['StartTime'], block['EndTime']].map(time => time.slice(11)).join('-'));
  const reported = async () => (await bodies()).map(({ Blocks }) => timesOf(Blocks));
  const stillPlanned = async () => (await table.get())[0].getPlannedBlocks().map(({ startTimeHHmm }) => startTimeHHmm);

  it.each<[string, string[], string[], string[][], string[]]>([
    [
      'what was recorded, and no plan, however long ago it ended',
      ['06:00-07:00', '10:00-12:00', '15:30-16:30'],
      ['08:00-09:00'],
      [['08:00-09:00']],
      ['06:00', '10:00', '15:30'],
    ],
    ['nothing at all without time', ['08:00-10:00'], [], [], ['08:00']],
  ])('%s', async (_, planned, recorded, sent, left) => {
    for (const scheduleType of [3, 4]) {
      const card = cardWith(planned, recorded, scheduleType);
      await table.store([card]);
      await queue.delete();
      await service.submitSchedules([card], job, 'TS');
      expect(await reported()).toEqual(sent);
      expect(await stillPlanned()).toEqual(left);
    }
  });

  it('what the technician has emptied, once', async () => {
    const card = cardWith(['15:00-16:00'], ['08:00-09:00']);
    await table.store([card]);
    table.deleteTimeblock(card, card.jobcardBlocks[0].id);
    await service.submitSchedules([card], job, 'TS');
    await service.submitSchedules([card], job, 'TS');
    expect(await reported()).toEqual([[]]);
    expect(await stillPlanned()).toEqual(['15:00']);
  });
});

describe('a card of Service', () => {
  it('takes the place of the stored one, whose ids it keeps', async () => {
    const stored = Object.assign(await scheduleWith(['08:00', '09:00']), { tarVEXId: 77 });
    await table.updateMultiple([stored]);
    const card = Object.assign(await scheduleWith(['08:00', '10:00']), { technicianNotes: 'Valve replaced' });
    await service.saveServiceSchedule(false, card);
    expect(await table.get()).toMatchObject([
      { id: stored.id, tarVEXId: 77, technicianNotes: 'Valve replaced', scheduleBlocks: [{ hours: 2 }] },
    ]);
    expect(card).toMatchObject({ id: stored.id, tarVEXId: 77 });
  });

  it('can be stored without notes and materials', async () => {
    const materialUsed = [{ tarVEXId: 9, usedQty: 1, enterpriseQty: 0, storageDeviceId: 3 }];
    const card = Object.assign(await scheduleWith(['08:00', '09:00']), { technicianNotes: 'Leak', materialUsed });
    await service.saveServiceSchedule(true, card);
    expect(await table.get()).toMatchObject([{ technicianNotes: null, materialUsed: [], scheduleBlocks: [{}] }]);
    expect(card).toMatchObject({ technicianNotes: 'Leak', materialUsed });
  });

  it('is not saved if the write failed', async () => {
    const card = await scheduleWith(['08:00', '09:00']);
    vi.spyOn(table.dbService, 'write').mockRejectedValue(new Error('disk full'));
    await expect(service.saveServiceSchedule(false, card)).rejects.toThrow('disk full');
  });
});
