import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { withServer } from '../../../testing/server';
import { hoursBetween, readDate } from '../../base/basics/dates';
import { LoadingService } from '../../base/basics/loading.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { MobileSecurityGroup } from '../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { Company } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { AgendaTSService } from '../agenda/agenda-ts.service';
import { SetupService } from '../company/setup.service';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { ActivitiesService } from '../projects/activities.service';
import { Activity } from '../projects/activity';
import { Job } from '../projects/job';
import { JobsService } from '../projects/jobs.service';
import { TimesheetProjectsAPIService } from '../projects/timesheet-projects-api.service';
import { choicesOf } from './block-choices';
import { ProjectTimes, ProjectTimesParams } from './project-times.service';
import { RunningBlockActionsService } from './running-block-actions.service';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { RunningBlock, ScheduleBlockTSService } from './schedule-block-ts.service';
import { ScheduleRate } from './schedule-rate';
import { ScheduleRatesService } from './schedule-rates.service';
import { SchedulesDbService } from './schedules-db.service';
import { SharedTimesService } from './shared-times.service';
import { StoppedRecordingsService } from './stopped-recordings.service';
import { TimeSelectionUtils } from './time-selection-utils.service';
import { TravelRate } from './travel-rate';
import { TravelRatesService } from './travel-rates.service';
import { UnsubmittedTimesService } from './unsubmitted-times.service';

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

const blockOf = (from: string, to: string) => ({
  StartTime: `${DAY} ${from}`,
  EndTime: `${DAY} ${to}`,
  Hours: hoursBetween(readDate(`${DAY} ${from}`), readDate(`${DAY} ${to}`)),
  LabourTypeId: 5,
});
const planned = (record: ServerRecord = {}) =>
  fromServer(Schedule, {
    Id: 900,
    Date: DAY,
    ProjectId: 57,
    AssociatedId: ELECTRICAL,
    ScheduleType: 3,
    Blocks: [blockOf('08:00', '10:00')],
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
/** Opens the page again after the phone has ended the app. */
const reopen = (params: ProjectTimesParams = {}) => {
  times = TestBed.runInInjectionContext(() => new ProjectTimes());
  return open(params);
};
const sent = async () =>
  (await TestBed.inject(ApiMessageDbService).get()).map(message => message.getBody() as ServerRecord);

describe('a new block', () => {
  it.each([
    ['the only cost centre', jobWith(ELECTRICAL), {}, ELECTRICAL],
    ['no cost centre if there are several', jobWith(ELECTRICAL, PLUMBING), {}, null],
    [
      'the cost centre of the service card',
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

  describe('that goes on past midnight', () => {
    beforeEach(async () => {
      await open({}, jobWith(ELECTRICAL));
      enter(`${DAY} 22:30`, `${NEXT_DAY} 01:15`);
      await done();
    });
    const blocksSent = async () => (await sent()).map(({ JobCardDate, Blocks }) => [JobCardDate, Blocks.length]);

    it('is time of both days once it is submitted', async () => {
      expect(shown()).toEqual([`${DAY} 71 22:30-01:15 2.75 5`]);
      await times.submit('TS');
      expect(shown()).toEqual([`${DAY} 71 22:30-00:00 1.5 5`, `${NEXT_DAY} 71 00:00-01:15 1.25 5`]);
      expect(times.schedules).toHaveLength(1);
      expect(await blocksSent()).toEqual([
        [DAY, 1],
        [NEXT_DAY, 1],
      ]);
    });

    it('is corrected as a whole before "Submit"', async () => {
      const [block] = times.schedules[0].scheduleBlocks;
      times.newTimeSelected({ startTime: '22:30', endTime: '23:00' }, block);
      await times.submit('TS');
      expect(shown()).toEqual([`${DAY} 71 22:30-23:00 0.5 5`]);
      expect(await blocksSent()).toEqual([[DAY, 1]]);
    });

    it('is divided at once if the next day has some of it already, and each day discards only its own part', async () => {
      await times.submit('TS');
      times.newTimeBlock();
      enter(`${DAY} 22:30`, `${NEXT_DAY} 01:30`);
      await done();
      expect(shown()).toEqual([`${DAY} 71 22:30-00:00 1.5 5`, `${NEXT_DAY} 71 00:00-01:30 1.5 5`]);
      await times.deleteTimeBlockEvent(times.schedules[0].scheduleBlocks[0]);
      await times.submit('TS');
      expect(shown()).toEqual([`${NEXT_DAY} 71 00:00-01:30 1.5 5`]);
    });

    it('stays one block if it can’t be submitted', async () => {
      vi.spyOn(TestBed.inject(ApiMessageIntakeService), 'updateAndProcessApiMessageConfs').mockRejectedValue('full');
      await expect(times.submit('TS')).rejects.toBe('full');
      expect([shown(), shown(times.schedules)]).toEqual(Array(2).fill([`${DAY} 71 22:30-01:15 2.75 5`]));
    });
  });

  it.each([
    ['08:15', [0.25, 0]],
    ['08:10', [0, 0]],
  ])('until %s is too short for two cost centres, and goes to the first', async (end, hours) => {
    await open();
    times.setCostCentres(times.openBlock!, [PLUMBING, ELECTRICAL]);
    enter(`${DAY} 08:00`, `${DAY} ${end}`);
    times.openBlock!.costCenters!.forEach((entry, index) => (entry.hours = hours[index]));
    await done();
    expect(shown()).toEqual([expect.stringContaining(`72 08:00-${end}`)]);
  });

  it('that gets too short for its cost centres loses the last of them at once', async () => {
    await open();
    enter(`${DAY} 08:00`, `${DAY} 09:00`);
    times.setCostCentres(times.openBlock!, [PLUMBING, ELECTRICAL]);
    enter(`${DAY} 08:00`, `${DAY} 08:15`);
    expect(times.openBlock!.costCenters).toMatchObject([{ costCenterId: PLUMBING }]);
  });

  it('joins a schedule whose planned time has no end', async () => {
    await table.store([planned({ Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: null }] })]);
    await open({}, jobWith(ELECTRICAL));
    enter(`${DAY} 08:00`, `${DAY} 09:00`);
    await done();
    expect(shown()).toContain(`${DAY} 71 08:00-09:00 1 5`);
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

  it('fills no gaps any more after the end of the app, because other time may have been entered there since', async () => {
    await open({ isRecordAllArray: [{ startTime: '08:00', endTime: '09:00' }] });
    times.setCostCentres(times.openBlock!, [ELECTRICAL]);
    await times.keepTyped();
    await reopen();
    expect(times.gaps).toEqual([]);
  });

  it.each<[string, ProjectTimesParams, from?: string]>([
    ['the gaps of a day', { isRecordAllArray: [{ startTime: '08:00', endTime: '09:00' }] }],
    ['typed time of a service card', { isTimesheet: false, schedule: planned(), costCenterId: ELECTRICAL }, '10:00'],
  ])('with %s stays open if the phone has no labour rate', async (_, params, from) => {
    await TestBed.inject(ScheduleRatesService).delete();
    await open(params, jobWith(ELECTRICAL));
    times.newTimeBlock();
    if (from) enter(`${DAY} ${from}`, `${DAY} 13:00`);
    const block = times.openBlock;
    await expect(done()).rejects.toThrow('Labour rate not found');
    expect(times.openBlock).toBe(block);
  });
});

describe('typed time', () => {
  const unsubmitted = async () =>
    (await TestBed.inject(UnsubmittedTimesService).get()).map(({ startTime, endTime }) => [startTime, endTime]);

  beforeEach(async () => {
    await table.store([planned()]);
    await open({}, jobWith(ELECTRICAL));
    enter(`${DAY} 13:00`, `${DAY} 14:00`);
    await done();
    times.newTimeBlock();
    times.setCostCentres(times.openBlock!, [PLUMBING]);
    enter(`${DAY} 15:00`, `${DAY} 16:00`);
    await times.keepTyped();
  });

  it('outlives the end of the app, and is there on its day until it is submitted', async () => {
    expect(await unsubmitted()).toEqual([
      [`${DAY} 13:00`, `${DAY} 14:00`],
      [`${DAY} 15:00`, `${DAY} 16:00`],
    ]);
    await reopen({ currentDate: NEXT_DAY });
    expect([shown(times.schedules), times.hasEdits]).toEqual([[], false]);
    await times.filterSchedulesListToCurrentDate(DAY);
    expect(shown(times.schedules)).toEqual([`${DAY} 71 08:00-10:00 2 5`, `${DAY} 71 13:00-14:00 1 5`]);
    expect(times.openBlock).toMatchObject({ startTime: `${DAY} 15:00`, costCenters: [{ costCenterId: PLUMBING }] });
    await done();
    await times.submit('TS');
    expect((await sent()).map(({ JobCardDepID, Blocks }) => [JobCardDepID, Blocks.length])).toEqual([
      [ELECTRICAL, 1],
      [PLUMBING, 1],
    ]);
    expect(await unsubmitted()).toEqual([]);
    await reopen();
    expect(times).toMatchObject({ hasEdits: false, openBlock: { startTime: null } });
  });

  it('does not replace time that was reported on the same card since', async () => {
    const since = planned({ Blocks: [blockOf('08:00', '10:00'), { ...blockOf('10:30', '11:00'), IsJobCard: true }] });
    since.server = new Schedule().server;
    await table.store([since]);
    await reopen();
    await times.submit('TS');
    const [{ Blocks }, ...others] = await sent();
    expect(Blocks.map(({ StartTime }: ServerRecord) => StartTime.slice(11)).sort()).toEqual(['10:30', '13:00']);
    expect(others).toEqual([]);
    // The server has not listed this time yet. If it counted as listed, the office would seem to have discarded it.
    expect(times.schedules[0].server![0].times).toEqual([]);
    expect(await table.getCount()).toBe(1);
  });

  it('is not reported twice for a colleague if the app ends right after "Submit"', async () => {
    await done();
    times.schedules[0].jobcardBlocks[0].employeeIds = [23];
    vi.spyOn(TestBed.inject(UnsubmittedTimesService), 'forget').mockResolvedValue();
    await times.keepTyped();
    await times.submit('TS');
    await reopen();
    await times.submit('TS');
    expect((await sent()).filter(body => body['DuplicateEmployeeID'])).toHaveLength(1);
  });

  it('leaves no empty card behind if it is discarded before "Submit"', async () => {
    await done();
    await times.deleteTimeBlockEvent(times.schedules.at(-1)!.scheduleBlocks[0]);
    await times.submit('TS');
    expect((await table.get()).map(({ associatedId }) => associatedId)).toEqual([ELECTRICAL]);
  });

  it('doesn’t come back once it was discarded', async () => {
    await times.discardTyped();
    await reopen();
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
    expect(times.openBlock).toMatchObject({ startTime: null });
  });

  it('stays when a recording is started on the same page', async () => {
    await reopen({ startAuotmaticRecording: true });
    expect(times.openBlock).toMatchObject({ startTime: null });
    expect(shown()).toContain(`${DAY} 72 15:00-16:00 1 5`);
  });

  it.each<[string, ProjectTimesParams]>([
    ['a recording starts', { startAuotmaticRecording: true }],
    ['other time is entered', { scheduleBlock: fromServer(ScheduleBlock, blockOf('17:00', '18:00')) }],
  ])('without a cost centre is still there after %s on the same job', async (_, params) => {
    times.setCostCentres(times.openBlock!, []);
    times.openBlock!.employeeIds = [23];
    await times.keepTyped();
    await reopen(params);
    expect(times.openBlock!.startTime).not.toBe(`${DAY} 15:00`);
    times.closeBlock();
    await times.keepTyped();
    expect(await unsubmitted()).toContainEqual([`${DAY} 15:00`, `${DAY} 16:00`]);

    await reopen();
    expect(times.openBlock).toMatchObject({ startTime: `${DAY} 15:00`, costCenters: null, employeeIds: [23] });
    times.setCostCentres(times.openBlock!, [PLUMBING]);
    await done();
    await times.submit('TS');
    expect(shown()).toContain(`${DAY} 72 15:00-16:00 1 5`);
    expect(await unsubmitted()).toEqual([]);
  });
});

describe('a saved block', () => {
  it('stays as it was until "Done"', async () => {
    await openPlanned();
    enter(`${DAY} 08:00`, `${DAY} 11:00`);
    expect([times.hasEdits, times.hasManualEdits]).toEqual([false, true]);
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
    await done();
    expect(shown()).toEqual([`${DAY} 71 08:00-11:00 3 5`]);
  });

  it.each([
    [
      'an hour with Jack is cut out of it',
      [23],
      [`${DAY} 71 08:00-09:00 1 5`, `${DAY} 71 09:00-10:00 1 5`, `${DAY} 71 10:00-12:00 2 5`],
    ],
    ['the same hour alone is nothing new', [], [`${DAY} 71 08:00-12:00 4 5`]],
  ])('that was submitted: %s', async (_, employeeIds, expected) => {
    await table.store([planned({ Blocks: [{ ...blockOf('08:00', '12:00'), IsJobCard: true }] })]);
    await open({}, jobWith(ELECTRICAL));
    times.openBlock!.employeeIds = employeeIds;
    enter(`${DAY} 09:00`, `${DAY} 10:00`);
    await done();
    expect(shown()).toEqual(expected);
    expect(await times.submit('TS')).toBe(employeeIds.length > 0);
  });

  it('that was planned without a rate has the usual one', async () => {
    await table.store([planned({ Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, Hours: 2 }] })]);
    await open();
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
  });

  it('takes new times, and counts as unchanged if they are the old ones', async () => {
    await openPlanned();
    const [block] = times.schedules[0].scheduleBlocks;
    times.newTimeSelected({ startTime: '08:00', endTime: '10:00' }, block);
    expect(times.hasEdits).toBe(false);
    times.newTimeSelected({ startTime: '16:00', endTime: '00:00' }, block);
    expect(shown()).toEqual([`${DAY} 71 16:00-00:00 8 5`]);
    expect(block.endTime).toBe(`${NEXT_DAY} 00:00`);
    expect(times.projectSchedules).toMatchObject([{ draft: true }]);
  });

  it('keeps a start that is moved back into the drive before it, and the drive ends there', async () => {
    const travel = { ...blockOf('08:00', '08:30'), LabourTypeId: 21 };
    const schedule = planned({ Blocks: [travel, blockOf('08:30', '10:00')].map(one => ({ ...one, IsJobCard: true })) });
    schedule.jobcardBlocks[0].isTravel = true;
    await table.store([schedule]);
    await open();
    await times.newTimeSelected({ startTime: '08:15', endTime: '10:00' }, times.schedules[0].scheduleBlocks[1]);
    expect(shown()).toEqual([`${DAY} 71 08:00-08:15 0.25 21`, `${DAY} 71 08:15-10:00 1.75 5`]);
  });

  it('of a service card changes in the card’s own schedule, past midnight, too', async () => {
    const schedule = planned();
    await open({ isTimesheet: false, schedule, costCenterId: ELECTRICAL });
    expect(times.openBlock).toBeNull();
    times.newTimeBlock();
    enter(`${DAY} 22:30`, `${NEXT_DAY} 01:15`);
    await done();
    expect(schedule.draft).toBe(true);
    expect([schedule.scheduleBlocks, schedule.jobcardBlocks].map(({ length }) => length)).toEqual([3, 2]);
    expect(await table.get()).toEqual([]);
  });
});

it('the page shows what the office has made of submitted time, and keeps what is edited', async () => {
  const plumbing = planned({ Id: 901, AssociatedId: PLUMBING });
  await table.store([planned(), plumbing]);
  await open();
  times.newTimeSelected({ startTime: '08:00', endTime: '11:00' }, times.schedules[1].scheduleBlocks[0]);
  const Blocks = [blockOf('08:00', '09:00')];
  await table.store([planned({ Blocks }), planned({ Id: 901, AssociatedId: PLUMBING, Blocks })]);
  await times.catchUp();
  expect(shown(times.schedules).sort()).toEqual([`${DAY} 71 08:00-09:00 1 5`, `${DAY} 72 08:00-11:00 3 5`]);
});

it('what a window changes while "Submit" is still being sent goes out with the next', async () => {
  await table.store([planned({ Blocks: [{ ...blockOf('08:00', '10:00'), IsJobCard: true }] })]);
  await open();
  const [schedule] = times.schedules;
  const [block] = schedule.scheduleBlocks;
  await times.catchUp();
  schedule.workOrderNotes = 'Leak';
  await times.saveNotes(schedule);
  block.employeeIds = [23];
  times.markEdited(block);
  await times.submit('TS');
  expect(await sent()).toMatchObject([{ WorkNotes: 'Leak' }, { DuplicateEmployeeID: 23 }]);
});

it('a colleague who has lost his time on "Edit times" can be given it again on another cost centre', async () => {
  const JACK = 23;
  await table.store([planned({ Blocks: [{ ...blockOf('08:00', '10:00'), IsJobCard: true }] })]);
  await open();
  const [card] = times.schedules;
  card.scheduleBlocks[0].employeeIds = [JACK];
  times.markEdited(card.scheduleBlocks[0]);
  await times.submit('TS');
  times.newTimeBlock(card.scheduleBlocks[0]);
  times.setCostCentres(times.openBlock!, [PLUMBING]);

  const before = [fromServer(ScheduleBlock, blockOf('08:00', '10:00'))];
  await TestBed.inject(SharedTimesService).takeCorrections(card, [{ employeeId: JACK, before, now: [] }]);
  expect(times.openBlock!.submittedFor).toEqual([]);
  expect((await table.get())[0].jobcardBlocks[0].submittedFor).toEqual([]);
});

describe('a scheduled job that is missing on the phone', () => {
  const openMissing = async () => {
    await TestBed.inject(UserService).update({ mobileAPIVersion: '14.0' });
    const rights = TestBed.inject(MobileSecurityGroupService);
    vi.spyOn(rights, 'getUserSecurityGroup').mockResolvedValue(new MobileSecurityGroup());
    await table.store([planned()]);
    const { scheduled } = await TestBed.inject(AgendaTSService).getAgendaForSelectedDay(DAY);
    expect(scheduled).toMatchObject([{ tarVEXId: 57, activityName: '', project: { isActivity: false } }]);
    const [{ project, schedule, scheduleBlockId }] = scheduled;
    return times.open({ projectInfo: project, schedule, scheduleBlockId });
  };

  it('is fetched when it is opened, from the company that has it', async () => {
    vi.spyOn(TestBed.inject(LoadingService), 'present').mockResolvedValue(undefined);
    vi.spyOn(TestBed.inject(SetupService), 'getMulticompanyList').mockResolvedValue([
      { id: 2 },
      { id: 3 },
    ] as Company[]);
    vi.spyOn(TestBed.inject(TimesheetProjectsAPIService), 'getProject').mockImplementation(async companyId => {
      if (companyId === 3) return jobWith(ELECTRICAL);
      throw new Error('This job does not exist.');
    });
    await openMissing();
    expect([times.isActivity, times.projectInfo.customerName]).toEqual([false, 'Acme']);
    expect(times.openBlock).toMatchObject({ associatedId: ELECTRICAL, endTime: `${DAY} 10:00` });
    expect(await TestBed.inject(JobsService).get()).toMatchObject([{ tarVEXId: 57 }]);
  });

  it('can’t be opened offline, and says so', async () => {
    Object.assign(TestBed.inject(NetworkService), { isOnline$: of(false) });
    await expect(openMissing()).rejects.toMatchObject({ message: expect.stringContaining('not on your device yet') });
  });
});

describe('planned time', () => {
  const record = { WorkOrderNotes: 'Bring a ladder' };
  const at = (time: string) => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T${time}`) });
  /** A refresh of the agenda brings the schedule as the server has it. */
  const refresh = (server = planned(record)) =>
    table.replaceDays([Object.assign(server, { id: crypto.randomUUID() })], DAY, DAY, performance.now());
  const reported = async () =>
    (await sent())
      .filter(({ Blocks }) => Blocks)
      .map(({ WorkNotes, Blocks }) =>
        [WorkNotes ?? [], ...Blocks.map((block: ServerRecord) => `${block['StartTime']}-${block['EndTime']}`)]
          .flat()
          .join(' '),
      );

  afterEach(() => void vi.useRealTimers());

  it.each([
    ['is confirmed by "Done" once a recording would count until its end', '09:53', [`${DAY} 08:00-${DAY} 10:00`]],
    ['is not confirmed by "Done" before that', '09:52', []],
  ])('%s', async (_, now, expected) => {
    at(now);
    await openPlanned();
    await done();
    expect(times).toMatchObject({ openBlock: null, hasEdits: !!expected.length });
    await times.submit('TS');
    expect(await reported()).toEqual(expected);
  });

  it('keeps its rate, which goes out with the first time, and its notes, whatever the office changes', async () => {
    at('07:34');
    await table.store([planned(record)]);
    await open({ scheduleBlockId: (await table.get())[0].scheduleBlocks[0].id });
    times.setRateId(times.openBlock!, 6, times.openBlock!.costCenters![0]);
    await done();
    await times.submit('TS');
    times.schedules[0].workOrderNotes = 'Leak';
    await times.saveNotes(times.schedules[0]);
    expect([times.hasEdits, await reported()]).toEqual([false, []]);
    // The note goes out at once, so that the office can read that nobody was home.
    expect(await sent()).toMatchObject([{ ProjectID: 57, JobCardDepID: ELECTRICAL, WorkNotes: 'Leak', Materials: [] }]);
    await TestBed.inject(ApiMessageDbService).delete();

    await refresh(planned({ ...record, Blocks: [blockOf('08:00', '10:00'), blockOf('12:00', '13:00')] }));
    at('10:30');
    await open();
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 6`, `${DAY} 71 12:00-13:00 1 5`]);
    times.newTimeBlock();
    times.setCostCentres(times.openBlock!, [ELECTRICAL]);
    enter(`${DAY} 10:15`, `${DAY} 10:30`);
    await done();
    await times.submit('TS');
    expect(await reported()).toEqual([`Leak ${DAY} 10:15-${DAY} 10:30`]);
  });

  it.each<[string, string, (block: ScheduleBlock) => void, ProjectTimesParams, boolean]>([
    ['is confirmed by "Done" in its row', '09:53', ({ id }) => times.confirm(id), {}, true],
    [
      'is confirmed by "Done" in its row for an activity, too',
      '10:00',
      ({ id }) => times.confirm(id),
      { projectType: 'activity' },
      true,
    ],
    ['is confirmed by another rate', '10:00', block => times.setRateId(block, 6), {}, true],
    ['stays planned if its rate changes before its end', '09:52', block => times.setRateId(block, 6), {}, false],
  ])('%s', async (_, now, change, params, isReported) => {
    at(now);
    const isActivity = params.projectType === 'activity';
    const Blocks = [blockOf('06:00', '07:00'), blockOf('08:00', '10:00')];
    await table.store([planned({ Blocks, ...(isActivity && { ScheduleType: 4, AssociatedId: 57, ProjectId: null }) })]);
    await open(params);
    change(times.schedules[0].scheduleBlocks[1]);
    expect(await times.submit('TS')).toBe(isReported);
    expect(times.isToConfirm).toBe(!isReported);
    expect(await reported()).toEqual(isReported ? [`${DAY} 08:00-${DAY} 10:00`] : []);
    expect(times.schedules[0].getPlannedBlocks()).toHaveLength(isReported ? 1 : 2);
    await times.submit('TS');
    expect(times.isToConfirm).toBe(false);
  });

  it('is reported for the others who were to come along, too, but not before it is over', async () => {
    const JACK = 23;
    at('07:34');
    await openPlanned();
    times.openBlock!.employeeIds = [JACK];
    times.markEdited(times.openBlock!);
    await done();
    await times.submit('TS');
    expect(await sent()).toEqual([]);
    await refresh();
    at('10:00');
    await open({ scheduleBlockId: (await table.get())[0].scheduleBlocks[0].id });
    await done();
    await times.submit('TS');
    const Blocks = [expect.objectContaining({ EndTime: `${DAY} 10:00` })];
    expect(await sent()).toMatchObject([{ Blocks }, { Blocks, DuplicateEmployeeID: JACK }]);
    expect((await table.get())[0].scheduleBlocks).toMatchObject([{ employeeIds: [] }]);
  });

  it('that was worked earlier does not come back, though the server goes on listing it', async () => {
    at('07:45');
    await openPlanned();
    enter(`${DAY} 07:00`, `${DAY} 07:45`);
    await done();
    await times.submit('TS');
    await TestBed.inject(ApiMessageDbService).delete();
    await table.changeSame(times.schedules[0], stored => void (stored.draft = false));
    const worked = blockOf('07:00', '07:45');
    const Blocks = [blockOf('08:00', '10:00'), worked, { ...worked, IsJobCard: true }];
    for (let refreshes = 0; refreshes < 2; refreshes++) await refresh(planned({ Blocks }));
    at('11:00');
    await open();
    expect(shown()).toEqual([`${DAY} 71 07:00-07:45 0.75 5`]);
  });

  it.each<[string, (block: ScheduleBlock) => unknown, string[]]>([
    ['is discarded', block => times.deleteTimeBlockEvent(block), []],
    [
      'gets other times',
      block => times.newTimeSelected({ startTime: '15:00', endTime: '16:00' }, block),
      [`${DAY} 15:00-${DAY} 16:00`],
    ],
    [
      'is given to another cost centre',
      async block => {
        times.newTimeBlock(copyOf(block));
        times.setCostCentres(times.openBlock!, [PLUMBING]);
        await done();
      },
      [`${DAY} 09:00-${NEXT_DAY} 00:00`, `${NEXT_DAY} 00:00-${NEXT_DAY} 01:00`],
    ],
  ])('is there again if the time that was typed in its place %s before "Submit"', async (_, change, expected) => {
    at('07:30');
    await table.store([planned()]);
    await open();
    times.setCostCentres(times.openBlock!, [ELECTRICAL]);
    enter(`${DAY} 09:00`, `${NEXT_DAY} 01:00`);
    await done();
    expect(shown()).toEqual([`${DAY} 71 09:00-01:00 16 5`]);
    await change(times.schedules[0].scheduleBlocks[0]);
    await times.submit('TS');
    expect(await reported()).toEqual(expected);
    const [stored] = await table.get({ filters: { associatedId: ELECTRICAL } });
    expect(stored.getPlannedBlocks()).toMatchObject([{ startTime: `${DAY} 08:00`, labourTypeId: 5 }]);
  });

  it('comes back when its work is discarded, even if "Submit" follows at once and splits other blocks at midnight', async () => {
    at('07:30');
    await table.store([planned()]);
    await open();
    for (const [id, startTime] of [
      [ELECTRICAL, '09:00'],
      [PLUMBING, '22:00'],
    ] as const) {
      times.newTimeBlock();
      times.setCostCentres(times.openBlock!, [id]);
      enter(`${DAY} ${startTime}`, `${NEXT_DAY} 01:00`);
      await done();
    }
    void times.deleteTimeBlockEvent(times.schedules[0].scheduleBlocks[0]);
    await times.submit('TS');
    expect(shown(await table.get({ filters: { associatedId: ELECTRICAL } }))).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
  });

  it('doesn’t come back after it was discarded itself, even if time is typed over it and moved away again', async () => {
    at('07:30');
    await table.store([planned()]);
    await open();
    await times.deleteTimeBlockEvent(times.schedules[0].scheduleBlocks[0]);
    times.newTimeBlock();
    times.setCostCentres(times.openBlock!, [ELECTRICAL]);
    enter(`${DAY} 07:00`, `${DAY} 09:00`);
    await done();
    await times.newTimeSelected({ startTime: '06:00', endTime: '08:00' }, times.schedules[0].scheduleBlocks[0]);
    expect(shown()).toEqual([`${DAY} 71 06:00-08:00 2 5`]);
  });

  it('comes back if it was given to a wrong cost centre, and that time is discarded before "Submit"', async () => {
    at('10:00');
    await openPlanned();
    times.setCostCentres(times.openBlock!, [PLUMBING]);
    await done();
    expect(shown()).toEqual([`${DAY} 72 08:00-10:00 2 5`]);
    await times.deleteTimeBlockEvent(times.schedules[1].scheduleBlocks[0]);
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
  });

  it('leaves its own cost centre when it is given to another one after it was confirmed', async () => {
    at('10:00');
    await table.store([planned()]);
    await open();
    const [visit] = times.schedules[0].scheduleBlocks;
    times.confirm(visit.id);
    const costCenters = [{ costCenterId: PLUMBING, labourTypeId: 5 }];
    await times.addAndProcessScheduleBlock(Object.assign(copyOf(visit), { costCenters, hasChange: true }));
    expect(shown()).toEqual([`${DAY} 72 08:00-10:00 2 5`]);
  });

  it('can have notes while it is recorded, even if its day has no schedule yet', async () => {
    await running.store({ date: DAY, startTime: '10:00', projectInfo: jobWith(ELECTRICAL), scheduleBlockId: 'a' });
    await open({}, jobWith(ELECTRICAL));
    const card = (await times.addCard(ELECTRICAL))!;
    card.workOrderNotes = 'Leak';
    await times.saveNotes(card);
    expect([times.hasEdits, times.hasManualEdits]).toEqual([false, false]);
    await refresh(planned({ Id: 901, AssociatedId: PLUMBING }));

    await open({}, jobWith(ELECTRICAL));
    enter(`${DAY} 10:00`, `${DAY} 11:00`);
    await done();
    await times.submit('TS');
    expect(await reported()).toEqual([`Leak ${DAY} 10:00-${DAY} 11:00`]);
    expect(await table.getCount()).toBe(2);
  });

  it('may be written with seconds, and go past midnight', async () => {
    const Blocks = [{ StartTime: `${DAY} 22:00:00`, EndTime: `${NEXT_DAY} 02:00:00`, LabourTypeId: 5 }];
    await table.store([planned({ Blocks })]);
    await open();
    const [block] = times.schedules[0].scheduleBlocks;
    times.newTimeSelected({ startTime: '21:00', endTime: '02:00' }, block);
    expect(shown()).toEqual([`${DAY} 71 21:00-02:00 5 5`]);
    await times.submit('TS');
    expect(await reported()).toEqual([`${DAY} 21:00-${NEXT_DAY} 02:00`]);
  });
});

describe('a recording', () => {
  const recordFor = (projectInfo: Job | null) =>
    running.store({ date: DAY, startTime: '10:00', scheduleBlockId: 'recorded', projectInfo });
  const activity = () => Object.assign(new Job(), { tarVEXId: 57, isActivity: true });
  const recorded = (changes: Partial<ScheduleBlock> = {}) =>
    Object.assign(new ScheduleBlock(), { id: 'recorded', startTime: `${DAY} 10:00`, ...changes });

  it.each([
    ['goes on with its own project', () => jobWith(ELECTRICAL), {}, 57, `${DAY} 10:00`],
    ['is not that of an activity with the same id', activity, {}, 57, null],
    ['takes the project that is chosen for it', () => null, { scheduleBlock: recorded() }, 57, `${DAY} 10:00`],
    [
      'never moves to another project',
      () => Object.assign(new Job(), { tarVEXId: 58 }),
      { scheduleBlock: recorded() },
      58,
      `${DAY} 10:00`,
    ],
    [
      'does not take the project that is chosen for typed time',
      () => null,
      { scheduleBlock: recorded({ id: 'typed', endTime: `${DAY} 11:00` }) },
      undefined,
      `${DAY} 10:00`,
    ],
    [
      'does not take the project that is chosen for a gap with the same start',
      () => null,
      { scheduleBlock: recorded({ id: 'gap' }) },
      undefined,
      `${DAY} 10:00`,
    ],
  ])('%s', async (_, projectInfo, params, projectId, startTime) => {
    await recordFor(projectInfo());
    await open(params);
    expect((await running.getDbData())?.projectInfo?.['tarVEXId']).toBe(projectId);
    expect(times.openBlock!.startTime).toBe(startTime);
    expect(times.openBlock!.id === 'recorded').toBe(projectId === 57 && !!startTime);
  });

  it('lets other time be submitted, also if its cost centre was typed first and the app has ended since', async () => {
    await open();
    const block = times.openBlock!;
    times.setCostCentres(block, [PLUMBING]);
    await recordFor(jobWith(ELECTRICAL, PLUMBING));
    await running.mutate(record => ({ ...record, scheduleBlockId: block.id }));
    const recorded = { startTime: `${DAY} 10:00`, endTime: null, projectTimeHasEdits: false };
    times.saveTimeChange(recorded, block);
    await times.keepTyped();
    await reopen();
    times.saveTimeChange(recorded, times.openBlock!);
    expect(times).toMatchObject({ openBlock: { id: block.id, startTime: `${DAY} 10:00` }, hasManualEdits: false });
  });

  it('is opened instead of the planned block that was tapped', async () => {
    await recordFor(jobWith(ELECTRICAL));
    await openPlanned();
    expect(times.openBlock).toMatchObject({ startTime: `${DAY} 10:00`, endTime: null });
    expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
  });

  describe('that starts from the agenda', () => {
    const start = async (schedule: Schedule) => {
      await open({ schedule, scheduleBlockId: schedule.scheduleBlocks[0].id, startAuotmaticRecording: true });
      return times.openBlock!;
    };

    it('takes the place and the cost centre of the planned block, also after a restart', async () => {
      const schedule = planned({ AssociatedId: PLUMBING });
      const [{ id }] = schedule.scheduleBlocks;
      await table.store([schedule]);
      expect(await start(schedule)).toMatchObject({ id, associatedId: PLUMBING, startTime: null, endTime: null });

      const recorded = { id, date: DAY, startTime: `${DAY} 08:15`, endTime: `${DAY} 09:00` };
      await TestBed.inject(StoppedRecordingsService).keep({ ...recorded, projectInfo: times.projectInfo });
      await open();
      await done();
      expect(shown()).toEqual([`${DAY} 72 08:15-09:00 0.75 5`]);
    });

    it('does not replace unsubmitted time that was recorded from the same planned block', async () => {
      const schedule = planned();
      await table.store([schedule]);
      const [{ id }] = schedule.scheduleBlocks;
      const recorded = { id, date: DAY, startTime: `${DAY} 08:00`, endTime: `${DAY} 09:00` };
      await TestBed.inject(StoppedRecordingsService).keep({ ...recorded, projectInfo: jobWith(ELECTRICAL) });
      const block = await start(schedule);
      expect(block).toMatchObject({ associatedId: ELECTRICAL, startTime: null });
      expect(block.id).not.toBe(id);
    });

    it('is reported though its end is rounded up to that of the plan', async () => {
      vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T09:56`) });
      const schedule = planned();
      await table.store([schedule]);
      const block = await start(schedule);
      for (const endTime of [null, `${DAY} 10:00`])
        times.saveTimeChange({ startTime: `${DAY} 08:00`, endTime, projectTimeHasEdits: !!endTime }, block);
      await done();
      expect(await times.submit('TS')).toBe(true);
      expect(await sent()).toMatchObject([{ Blocks: [{ StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00` }] }]);
      vi.useRealTimers();
    });

    it('doesn’t hold up "Submit" if it can’t start, after the visit got another rate and the app ended', async () => {
      vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T07:00`) });
      await openPlanned();
      times.setRateId(times.openBlock!, 6, times.openBlock!.costCenters![0]);
      await times.keepTyped();
      const [schedule] = times.schedules;
      await reopen({ schedule, scheduleBlockId: schedule.scheduleBlocks[0].id, startAuotmaticRecording: true });
      expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 6`]);
      expect(times).toMatchObject({ openBlock: { startTime: null }, hasEdits: true, hasManualEdits: false });
      vi.useRealTimers();
    });

    it('brings back the planned block when it is discarded', async () => {
      const schedule = planned();
      await table.store([schedule]);
      const block = await start(schedule);
      times.saveTimeChange({ startTime: `${DAY} 08:15`, endTime: null, projectTimeHasEdits: false }, block);
      times.deleteTimeBlockEvent(block);
      expect(shown()).toEqual([`${DAY} 71 08:00-10:00 2 5`]);
      expect(times).toMatchObject({ openBlock: null, hasEdits: false });
    });

    it.each([
      ['gets a new block if the planned one was already recorded', [true, false]],
      ['gets a new block if the agenda still shows one that is gone', []],
    ])('%s', async (_, stored) => {
      const Blocks = stored.map(IsJobCard => ({
        StartTime: `${DAY} 08:00`,
        EndTime: `${DAY} 10:00`,
        LabourTypeId: 5,
        IsJobCard,
      }));
      const schedule = planned({ Blocks });
      if (stored.length) await table.store([schedule]);
      const shownOnAgenda = stored.length ? schedule : planned();
      const block = await start(shownOnAgenda);
      expect(block).toMatchObject({ associatedId: ELECTRICAL, startTime: null });
      expect(block.id).not.toBe(shownOnAgenda.scheduleBlocks[0].id);
    });
  });

  it.each<[string, string, string, Partial<RunningBlock>, string[]]>([
    ['leaves a later visit if it was a short stop', '06:00', '06:15', {}, ['06:00-06:15', '08:00-10:00']],
    ['takes the place of a visit that was made early', '06:00', '07:00', {}, ['06:00-07:00']],
    [
      'leaves the visit that it led to if Service began it as travel',
      '07:30',
      '08:15',
      { mobileStatus: 'Travelling', labourTypeId: 6, schedule: planned() },
      ['07:30-08:15', '08:00-10:00'],
    ],
  ])('%s', async (_, from, to, more, expected) => {
    const schedule = planned();
    await table.store([schedule]);
    const projectInfo = jobWith(ELECTRICAL);
    const ofVisit = { date: DAY, projectInfo, scheduleBlockId: schedule.scheduleBlocks[0].id };
    await running.store({ ...ofVisit, startTime: `${DAY} ${from}`, ...more });
    await open({}, projectInfo);
    const [startTime, endTime] = [`${DAY} ${from}`, `${DAY} ${to}`];
    const stop = { id: times.openBlock!.id, date: DAY, startTime, endTime, projectInfo };
    await TestBed.inject(RunningBlockActionsService).stop({ ...stop, choices: choicesOf(times.openBlock!) });
    await reopen({});
    await done();
    // The technician has arrived at the visit, and submits the earlier time while he records.
    await running.store({ ...ofVisit, startTime: `${DAY} 08:00` });
    await times.submit('TS');
    expect((await running.getDbData()) !== null).toBe(expected.length > 1);
    expect(await TestBed.inject(StoppedRecordingsService).get()).toEqual([]);
    const [stored] = await table.get();
    expect(stored.scheduleBlocks.map(block => `${block.startTimeHHmm}-${block.endTimeHHmm}`)).toEqual(expected);
    expect(stored.jobcardBlocks).toHaveLength(1);
  });

  it.each([
    ['that only began after midnight', DAY],
    ['whose start was moved past midnight', NEXT_DAY],
  ])('%s is time of that day, and leaves the visit of the day before', async (_, date) => {
    const schedule = planned();
    await table.store([schedule]);
    const projectInfo = jobWith(ELECTRICAL);
    const scheduleBlockId = schedule.scheduleBlocks[0].id;
    await running.store({ date, startTime: `${NEXT_DAY} 00:00`, projectInfo, scheduleBlockId });
    await open({ currentDate: date }, projectInfo);
    enter(`${NEXT_DAY} 00:00`, `${NEXT_DAY} 02:00`);
    await done();
    await times.submit('TS');
    const stored = await table.get({ orderBy: 'date' });
    expect(shown(stored)).toEqual([`${DAY} 71 08:00-10:00 2 5`, `${NEXT_DAY} 71 00:00-02:00 2 5`]);
    expect(stored[1].scheduleBlocks[0].id).not.toBe(scheduleBlockId);
    expect(await sent()).toMatchObject([{ JobCardDate: NEXT_DAY }]);
  });

  it('of an activity that the office has removed stays open when "Done" fails', async () => {
    const removed = Object.assign(activity(), { tarVEXId: 58, customerName: 'Stocktake' });
    const recorded = { id: 'a', date: DAY, startTime: `${DAY} 10:00`, endTime: `${DAY} 11:00`, projectInfo: removed };
    const stopped = TestBed.inject(StoppedRecordingsService);
    await stopped.keep(recorded);
    await open({ projectInfo: removed });
    expect(times.projectInfo.customerName).toBe('Stocktake');
    await expect(done()).rejects.toThrow();
    expect(times).toMatchObject({ openBlock: { startTime: `${DAY} 10:00` }, hasEdits: false });
    // The technician can choose anew what the time was for.
    expect(await stopped.get()).toMatchObject([{ projectInfo: null }]);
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

  it('is listed once while it is split over two cost centres', async () => {
    await keep(jobWith(ELECTRICAL, PLUMBING));
    await open();
    times.setCostCentres(times.openBlock!, [ELECTRICAL, PLUMBING]);
    times.openBlock!.costCenters!.forEach(entry => (entry.hours = 1));
    await done();
    await times.keepTyped();
    expect(await TestBed.inject(UnsubmittedTimesService).get()).toMatchObject([{ startTime, endTime }]);
  });

  it('stays with its cost centre if the page is left or shows another day', async () => {
    await keep(jobWith(ELECTRICAL, PLUMBING));
    await open();
    times.setCostCentres(times.openBlock!, [PLUMBING]);
    expect(times).toMatchObject({ hasManualEdits: true, hasTyped: false });
    await vi.waitFor(async () => expect(await stopped.get()).toMatchObject([{ choices: { associatedId: PLUMBING } }]));
    await times.filterSchedulesListToCurrentDate(NEXT_DAY);
    expect(times.openBlock).toMatchObject({ startTime: null });
    await times.filterSchedulesListToCurrentDate(DAY);
    expect(times.openBlock).toMatchObject({ startTime, endTime, costCenters: [{ costCenterId: PLUMBING }] });
  });

  it.each([
    ['asks for another one', [ELECTRICAL, PLUMBING], null],
    ['takes the one that is left', [PLUMBING], PLUMBING],
  ])('%s if the office has removed its cost centre', async (_, left, associatedId) => {
    await keep(jobWith(...left));
    const choices = { ...choicesOf(new ScheduleBlock()), associatedId: 73, costCenters: [{ costCenterId: 73 }] };
    await stopped.change('a', { choices });
    await open({}, jobWith(...left));
    expect(times.openBlock).toMatchObject({ startTime, endTime, associatedId });
    expect(times.openBlock!.costCenters?.map(({ costCenterId }) => costCenterId)).toEqual(
      associatedId ? [associatedId] : undefined,
    );
  });

  it.each([
    [
      'brings the travel along that Service has stored with the recording, and both keep their rates',
      '08:30-08:45 0.25',
      ['08:00-08:30 0.5 21'],
    ],
    ['brings that travel along up to its own start, if that was moved', '08:15-08:30 0.25', ['08:00-08:15 0.25 21']],
    ['leaves that travel out if its start was moved to before it', '08:00-10:00 2', []],
  ])('%s', async (_, worked, travelled) => {
    const travel = { ...blockOf('08:00', '08:30'), LabourTypeId: 21, IsJobCard: true };
    await TestBed.inject(TravelRatesService).store([fromServer(TravelRate, { ID: 21, CompanyID: 2, Name: 'Travel' })]);
    const projectInfo = jobWith(ELECTRICAL, PLUMBING);
    const schedule = Object.assign(planned({ AssociatedId: PLUMBING, Blocks: [travel] }), {
      server: new Schedule().server,
    });
    schedule.jobcardBlocks[0].isTravel = true;
    const [startTime, endTime] = worked.split(/[- ]/).map(time => `${DAY} ${time}`);
    const work = { startTime, date: DAY, projectInfo };
    await running.store({ ...work, scheduleBlockId: 'a', labourTypeId: 6, labourTypeName: 'Overtime', schedule });
    await open();
    await TestBed.inject(RunningBlockActionsService).stop({ ...work, id: 'a', endTime });
    enter(startTime, endTime);
    await done();
    await times.submit('TS');
    await reopen();
    await done();
    expect(shown()).toEqual([...travelled, `${worked} 6`].map(text => `${DAY} 72 ${text}`));
  });

  it.each([
    ['replaces the planned time that it overlaps', 'a'],
    ['replaces it as well if the time was typed', 'typed'],
  ])('%s', async (_, id) => {
    await table.store([planned({ Blocks: [blockOf('10:15', '12:30'), blockOf('13:00', '14:00')] })]);
    await keep(jobWith(ELECTRICAL));
    await open({}, jobWith(ELECTRICAL));
    Object.assign(times.openBlock!, { id });
    await done();
    expect(shown()).toEqual([`${DAY} 71 10:00-12:00 2 5`, `${DAY} 71 13:00-14:00 1 5`]);
  });

  it('takes the project that is chosen for it, until the changes are discarded', async () => {
    await keep(null);
    await open({ scheduleBlock: Object.assign(new ScheduleBlock(), { startTime, endTime }) });
    expect(await stopped.get()).toMatchObject([{ projectInfo: { tarVEXId: 57 } }]);
    await stopped.change(times.openBlock!.id, { endTime: `${DAY} 11:00` });
    await times.discardTyped();
    expect(await stopped.get()).toMatchObject([{ projectInfo: null, endTime }]);
  });

  it('keeps its colleagues if the office has deleted its job, and another one is chosen', async () => {
    const choices = { ...choicesOf(new ScheduleBlock()), employeeIds: [23] };
    await stopped.keep({ id: 'a', date: DAY, startTime, endTime, projectInfo: null, choices });
    await open({ scheduleBlock: Object.assign(new ScheduleBlock(), { startTime, endTime }) });
    expect(times.openBlock).toMatchObject({ id: 'a', startTime, employeeIds: [23] });
  });

  it('is deleted with the discarded changes if it was typed', async () => {
    await stopped.keepTyped({ id: 'a', date: DAY, startTime, endTime, projectInfo: null });
    await open({ scheduleBlock: Object.assign(new ScheduleBlock(), { startTime, endTime }) });
    expect(await stopped.get()).toMatchObject([{ projectInfo: { tarVEXId: 57 } }]);
    await times.discardTyped();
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

  it('keeps the edits if the device can’t store them', async () => {
    await openPlanned();
    times.deleteTimeBlockEvent(times.openBlock!);
    vi.spyOn(table, 'updateMultiple').mockRejectedValue(new Error('full'));
    await expect(times.submit('TS')).rejects.toThrow('full');
    expect(times.hasEdits).toBe(true);
  });

  it('sends an activity of which only the notes have changed', async () => {
    const schedule = planned({ ScheduleType: 4, AssociatedId: 57, ActivityNotes: 'Old', ProjectId: null });
    schedule.jobcardBlocks = schedule.scheduleBlocks;
    await table.store([schedule]);
    await open({ projectType: 'activity' });
    await times.setActivityNotes('New');
    expect([times.hasEdits, times.hasManualEdits]).toEqual([true, false]);
    await times.submit('TS');
    expect(await sent()).toMatchObject([{ ActivityNotes: 'New' }]);
  });
});
