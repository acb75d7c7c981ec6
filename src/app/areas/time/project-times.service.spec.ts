import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { SetupService } from '../company/setup.service';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ActivitiesService } from '../projects/activities.service';
import { Activity } from '../projects/activity';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { ProjectTimes, ProjectTimesParams } from './project-times.service';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { ScheduleBlockTSService } from './schedule-block-ts.service';
import { ScheduleRate } from './schedule-rate';
import { ScheduleRatesService } from './schedule-rates.service';
import { SchedulesDbService } from './schedules-db.service';
import { StoppedRecordingsService } from './stopped-recordings.service';
import { TimeSelectionUtils } from './time-selection-utils.service';

const DAY = '2026-03-05';
const NEXT_DAY = '2026-03-06';
const ELECTRICAL = 71;
const PLUMBING = 72;

let times: ProjectTimes;
let table: SchedulesDbService;
let running: ScheduleBlockTSService;

const jobWith = (...costCentres: number[]) =>
  fromServer(Job, {
    Id: 57,
    CompanyId: 2,
    CustomerName: 'Acme',
    Sections: { 1: { Departments: Object.fromEntries(costCentres.map(id => [id, {}])) } },
  });

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService, TimeSelectionUtils, ProjectTimes] });
  vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue(undefined);
  vi.spyOn(TestBed.inject(SetupService), 'getDefaultCompanyId').mockResolvedValue(2);
  const config = { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7 };
  await TestBed.inject(TimesheetConfigService).store(fromServer(TimesheetConfig, config));
  const rates = [
    { Id: 4, Name: 'Other company', CompanyId: 3 },
    { Id: 5, Name: 'Normal', CompanyId: 2 },
    { Id: 6, Name: 'Overtime', CompanyId: 2 },
  ];
  await TestBed.inject(ScheduleRatesService).store(
    rates.map(rate => fromServer(ScheduleRate, { ...rate, ShowInMobile: true, ActivityOnly: false })),
  );
  await TestBed.inject(ActivitiesService).store([fromServer(Activity, { Id: 57, Name: 'Training', CompanyId: 2 })]);
  table = TestBed.inject(SchedulesDbService);
  running = TestBed.inject(ScheduleBlockTSService);
  times = TestBed.inject(ProjectTimes);
});

const planned = (record: ServerRecord = {}) =>
  fromServer(Schedule, {
    Id: 900,
    Date: DAY,
    ProjectId: 57,
    AssociatedId: ELECTRICAL,
    ScheduleType: 3,
    Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, Hours: 2, LabourTypeId: 5 }],
    ...record,
  });
const open = (params: ProjectTimesParams = {}, job = jobWith(ELECTRICAL, PLUMBING)) =>
  times.open({ projectInfo: job, currentDate: DAY, ...params });
const openPlanned = async () => {
  const schedule = planned();
  await table.store([schedule]);
  await open({ schedule, scheduleBlockId: schedule.scheduleBlocks[0].id });
};
function enter(startTime: string, endTime: string): void {
  times.saveTimeChange({ startTime, endTime, projectTimeHasEdits: true }, times.openBlock!);
}
const done = () => times.ProcessScheduleBlock(times.openBlock!);
const shown = (schedules = times.projectSchedules) =>
  schedules.flatMap(({ date, associatedId, scheduleBlocks }) =>
    scheduleBlocks.map(
      block =>
        `${date} ${associatedId} ${block.startTimeHHmm}-${block.endTimeHHmm} ${block.hours} ${block.labourTypeId}`,
    ),
  );
const sent = async () =>
  (await TestBed.inject(ApiMessageDbService).get()).map(message => message.getBody() as ServerRecord);

describe('a new block', () => {
  it.each([
    ['the only cost centre', jobWith(ELECTRICAL), {}, ELECTRICAL],
    ['none of several', jobWith(ELECTRICAL, PLUMBING), {}, null],
    [
      'the one of a service card',
      jobWith(ELECTRICAL, PLUMBING),
      { isTimesheet: false, costCenterId: PLUMBING },
      PLUMBING,
    ],
  ])('has %s, at the usual rate of the company', async (_, job, params, associatedId) => {
    await open(params, job);
    times.newTimeBlock();
    expect(times.openBlock).toMatchObject({ associatedId, labourTypeId: 5, hasChange: false });
    expect(times.scheduleRates.map(({ name }) => name)).toEqual(['Normal', 'Overtime']);
    expect([times.hasEdits, times.hasManualEdits]).toEqual([false, false]);
  });

  it('is divided among its cost centres, each with its rate', async () => {
    await open();
    times.setCostCentres(times.openBlock!, [PLUMBING, ELECTRICAL]);
    times.setRateId(times.openBlock!, 6, times.openBlock!.costCenters![1]);
    enter(`${DAY} 08:00`, `${DAY} 10:00`);
    [1.5, 0.5].forEach((hours, index) => (times.openBlock!.costCenters![index].hours = hours));
    const block = times.openBlock!;
    await Promise.all([times.ProcessScheduleBlock(block), times.ProcessScheduleBlock(block)]);
    expect(shown()).toEqual([`${DAY} 72 08:00-09:30 1.5 5`, `${DAY} 71 09:30-10:00 0.5 6`]);
    expect(times).toMatchObject({ openBlock: null, hasEdits: true, hasManualEdits: false });
  });

  it('that goes on past midnight is time of both days', async () => {
    await open({}, jobWith(ELECTRICAL));
    enter(`${DAY} 22:30`, `${NEXT_DAY} 01:15`);
    await done();
    expect(shown()).toEqual([`${DAY} 71 22:30-00:00 1.5 5`, `${NEXT_DAY} 71 00:00-01:15 1.25 5`]);
    expect(times.schedules).toHaveLength(1);
  });

  it.each([
    ['08:15', [0.25, 0]],
    ['08:10', [0, 0]],
  ])('until %s has time for one cost centre', async (end, hours) => {
    await open();
    times.setCostCentres(times.openBlock!, [PLUMBING, ELECTRICAL]);
    enter(`${DAY} 08:00`, `${DAY} ${end}`);
    times.openBlock!.costCenters!.forEach((entry, index) => (entry.hours = hours[index]));
    await done();
    expect(shown()).toEqual([expect.stringContaining(`72 08:00-${end}`)]);
  });

  it('fills all gaps of a day, its cost centres by turns', async () => {
    const gaps = [
      { startTime: '08:00', endTime: '08:15' },
      { startTime: '12:00', endTime: '12:45' },
      { startTime: '11:30 pm', endTime: '12:00 am' },
    ];
    await open({ isRecordAllArray: gaps });
    times.setCostCentres(times.openBlock!, [ELECTRICAL, PLUMBING]);
    await done();
    expect(shown()).toEqual([
      `${DAY} 71 08:00-08:15 0.25 5`,
      `${DAY} 71 12:00-12:15 0.25 5`,
      `${DAY} 71 23:30-23:45 0.25 5`,
      `${DAY} 72 12:15-12:45 0.5 5`,
      `${DAY} 72 23:45-00:00 0.25 5`,
    ]);
    // The next block has times of its own again.
    expect(times.gaps).toEqual([]);
  });
});

describe('a saved block', () => {
  it('only closes with "Done" while nothing has changed', async () => {
    await openPlanned();
    await done();
    expect(times).toMatchObject({ openBlock: null, hasEdits: false });
    expect(times.projectSchedules).toMatchObject([{ draft: false }]);
  });

  it('stays as it was until "Done"', async () => {
    await openPlanned();
    enter(`${DAY} 08:00`, `${DAY} 11:00`);
    expect([times.hasEdits, times.hasManualEdits]).toEqual([false, true]);
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
    await done();
    expect(shown()).toEqual([`${DAY} 71 08:00-11:00 3 5`]);
  });

  it('that was planned without a rate has the usual one', async () => {
    await table.store([planned({ Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, Hours: 2 }] })]);
    await open();
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
  });

  it('takes new times, and its own for no change', async () => {
    await openPlanned();
    const [block] = times.schedules[0].scheduleBlocks;
    times.newTimeSelected({ startTime: '08:00', endTime: '10:00' }, block);
    expect(times.hasEdits).toBe(false);
    times.newTimeSelected({ startTime: '16:00', endTime: '00:00' }, block);
    expect(shown()).toEqual([`${DAY} 71 16:00-00:00 8 5`]);
    expect(block.endTime).toBe(`${NEXT_DAY} 00:00`);
    expect(times.projectSchedules).toMatchObject([{ draft: true }]);
  });

  it('of a service card changes in the card’s own schedule, past midnight, too', async () => {
    const schedule = planned();
    await open({ isTimesheet: false, schedule, costCenterId: ELECTRICAL });
    expect(times.openBlock).toBeNull();
    times.newTimeBlock();
    enter(`${DAY} 22:30`, `${NEXT_DAY} 01:15`);
    await done();
    expect(schedule.draft).toBe(true);
    expect(schedule.jobcardBlocks).toHaveLength(3);
    expect(await table.get()).toEqual([]);
  });
});

describe('a recording', () => {
  const recordFor = (projectInfo: Job | null) =>
    running.store({ date: DAY, startTime: '10:00', scheduleBlockId: 'recorded', projectInfo });
  const activity = () => Object.assign(new Job(), { tarVEXId: 57, isActivity: true });
  const recorded = (changes: Partial<ScheduleBlock> = {}) =>
    Object.assign(new ScheduleBlock(), { id: 'new', startTime: `${DAY} 10:00`, ...changes });

  it.each([
    ['goes on with its own project', () => jobWith(ELECTRICAL), {}, 57, `${DAY} 10:00`],
    ['is not that of an activity with the same id', activity, {}, 57, null],
    ['takes the project for which it was begun', () => null, { scheduleBlock: recorded() }, 57, `${DAY} 10:00`],
    [
      'never moves to another project',
      () => Object.assign(new Job(), { tarVEXId: 58 }),
      { scheduleBlock: recorded() },
      58,
      `${DAY} 10:00`,
    ],
    [
      'leaves time alone that was typed',
      () => null,
      { scheduleBlock: recorded({ endTime: `${DAY} 11:00` }) },
      undefined,
      `${DAY} 10:00`,
    ],
    [
      'is not the gap that was tapped',
      () => null,
      { scheduleBlock: recorded({ startTime: `${DAY} 08:00` }) },
      undefined,
      `${DAY} 08:00`,
    ],
  ])('%s', async (_, projectInfo, params, projectId, startTime) => {
    await recordFor(projectInfo());
    await open(params);
    expect((await running.getDbData())?.projectInfo?.['tarVEXId']).toBe(projectId);
    expect(times.openBlock!.startTime).toBe(startTime);
  });

  it('shows before the planned block that was tapped', async () => {
    await recordFor(jobWith(ELECTRICAL));
    await openPlanned();
    expect(times.openBlock).toMatchObject({ startTime: `${DAY} 10:00`, endTime: null });
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
  });

  it('has ended with "Done", and is kept until it is submitted', async () => {
    await running.store({ date: DAY, startTime: '10:00', projectInfo: activity() });
    await open({ projectType: 'activity' });
    await running.mutate(record => ({ ...record, scheduleBlockId: times.openBlock!.id }));
    enter(`${DAY} 10:00`, `${DAY} 10:15`);
    await done();
    expect(await running.getDbData()).toBeNull();
    expect(shown()).toEqual([`${DAY} 57 10:00-10:15 0.25 5`]);
    const stopped = TestBed.inject(StoppedRecordingsService);
    expect(await stopped.get()).toMatchObject([{ startTime: `${DAY} 10:00`, endTime: `${DAY} 10:15` }]);
    await times.submit('TS');
    expect(await stopped.get()).toEqual([]);
  });

  it('that a full phone can’t end with "Done" ends with "Submit"', async () => {
    await recordFor(jobWith(ELECTRICAL));
    await open({}, jobWith(ELECTRICAL));
    enter(`${DAY} 10:00`, `${DAY} 11:00`);
    vi.spyOn(TestBed.inject(StoppedRecordingsService), 'keep').mockRejectedValueOnce(new Error('full'));
    await done();
    expect(await running.getDbData()).not.toBeNull();
    await times.submit('TS');
    expect(await running.getDbData()).toBeNull();
  });
});

describe('a recording that was stopped', () => {
  let stopped: StoppedRecordingsService;
  const [startTime, endTime] = [`${DAY} 10:00`, `${DAY} 12:00`];
  const keep = (projectInfo: Job | null) => stopped.keep({ id: 'a', date: DAY, startTime, endTime, projectInfo });
  /** The app starts anew. */
  const reopen = () => {
    times = TestBed.runInInjectionContext(() => new ProjectTimes());
    return open();
  };

  beforeEach(() => (stopped = TestBed.inject(StoppedRecordingsService)));

  it('is there again after the end of the app, until it is submitted', async () => {
    await keep(jobWith(ELECTRICAL, PLUMBING));
    for (const visit of [open, reopen]) {
      await visit();
      expect(times).toMatchObject({ openBlock: { startTime, endTime }, hasManualEdits: true });
      times.setCostCentres(times.openBlock!, [ELECTRICAL, PLUMBING]);
      times.openBlock!.costCenters!.forEach(entry => (entry.hours = 1));
      await done();
      await times.filterSchedulesListToCurrentDate(NEXT_DAY);
      await times.filterSchedulesListToCurrentDate(DAY);
      expect(times.openBlock).toMatchObject({ startTime: null });
    }
    vi.spyOn(stopped, 'delete').mockRejectedValueOnce(new Error('The app ends'));
    await times.submit('TS');
    expect(await stopped.get()).toHaveLength(1);

    await reopen();
    expect(times.openBlock).toMatchObject({ startTime: null });
    expect(await stopped.get()).toEqual([]);
    expect(shown()).toEqual([`${DAY} 71 10:00-11:00 1 5`, `${DAY} 72 11:00-12:00 1 5`]);
  });

  it.each([
    ['replaces the planned time that it overlaps', 'a', ['10:00-12:00', '13:00-14:00']],
    ['that was typed instead joins it', 'typed', ['10:00-12:30', '13:00-14:00']],
  ])('%s', async (_, id, expected) => {
    const block = (from: string, to: string) => ({
      StartTime: `${DAY} ${from}`,
      EndTime: `${DAY} ${to}`,
      LabourTypeId: 5,
    });
    await table.store([planned({ Blocks: [block('10:15', '12:30'), block('13:00', '14:00')] })]);
    await keep(jobWith(ELECTRICAL));
    await open({}, jobWith(ELECTRICAL));
    Object.assign(times.openBlock!, { id });
    await done();
    expect(times.schedules[0].scheduleBlocks.map(one => `${one.startTimeHHmm}-${one.endTimeHHmm}`)).toEqual(expected);
  });

  it('takes the project that is chosen for it, and goes with the changes that are discarded', async () => {
    await keep(null);
    await open({ scheduleBlock: Object.assign(new ScheduleBlock(), { startTime, endTime }) });
    expect(await stopped.get()).toMatchObject([{ projectInfo: { tarVEXId: 57 } }]);
    await times.discardRecorded();
    expect(await stopped.get()).toEqual([]);
  });
});

describe('"Submit"', () => {
  it('stores and queues what has changed, and once more what changes later', async () => {
    await open({}, jobWith(ELECTRICAL));
    enter(`${DAY} 08:00`, `${DAY} 11:00`);
    await done();
    await times.submit('TS');
    expect(times.hasEdits).toBe(false);
    expect(await sent()).toMatchObject([{ ProjectID: 57, Blocks: [{ EndTime: `${DAY} 11:00`, LabourType: 5 }] }]);
    expect(await TestBed.inject(JobsService).get()).toMatchObject([{ tarVEXId: 57 }]);

    await table.changeSame(times.projectSchedules[0], stored => (stored.tarVEXId = 901));
    times.newTimeSelected({ startTime: '08:00', endTime: '12:00' }, times.schedules[0].scheduleBlocks[0]);
    await times.submit('TS');
    expect(await table.get()).toMatchObject([{ tarVEXId: 901, scheduleBlocks: [{ endTime: `${DAY} 12:00` }] }]);
    times.deleteTimeBlockEvent(times.schedules[0].scheduleBlocks[0]);
    expect(times.hasEdits).toBe(true);
    await times.submit('TS');
    expect(await table.get()).toEqual([]);
  });

  it('keeps the edits where the device can’t store them', async () => {
    await openPlanned();
    times.deleteTimeBlockEvent(times.openBlock!);
    vi.spyOn(table, 'updateMultiple').mockRejectedValue(new Error('full'));
    await expect(times.submit('TS')).rejects.toThrow('full');
    expect(times.hasEdits).toBe(true);
  });

  it('sends an activity of which only the notes have changed', async () => {
    await table.store([planned({ ScheduleType: 4, AssociatedId: 57, ActivityNotes: 'Old', ProjectId: null })]);
    await open({ projectType: 'activity' });
    times.setActivityNotes('New');
    expect([times.hasEdits, times.hasManualEdits]).toEqual([true, false]);
    await times.submit('TS');
    expect(await sent()).toMatchObject([{ ActivityNotes: 'New' }]);
  });
});
