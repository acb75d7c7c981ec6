import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { copyOf } from '../../base/store/copy-of';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { SetupService } from '../company/setup.service';
import { TimesheetConfig } from '../company/timesheet-config';
import { TimesheetConfigService } from '../company/timesheet-config.service';
import { Job } from '../projects/job';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { ScheduleRate } from './schedule-rate';
import { ScheduleRatesService } from './schedule-rates.service';
import { SchedulesDbService } from './schedules-db.service';
import { TimeSelectionUtils } from './time-selection-utils.service';
import { TimesForOthers } from './times-for-others.service';

const DAY = '2024-03-04';
const PRIYA = 22;
const JACK = 23;
const CAMERA = 61;

let times: TimesForOthers;

const block = (startTime: string, endTime: string) => ({ startTime, endTime, labourTypeId: 5 });
const find = (id: number) => times.technicians!.find(technician => technician.id === id)!;

/** What would be sent: each person with his notes and his blocks. */
const sent = () =>
  times
    .getBody()
    .map(({ EmployeeID, WorkNotes, Blocks }) => [
      EmployeeID,
      WorkNotes,
      Blocks.map(({ StartTime, EndTime }: Record<string, string>) => `${StartTime} - ${EndTime}`),
    ]);

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService, TimeSelectionUtils, TimesForOthers] });
  vi.spyOn(TestBed.inject(SetupService), 'getDefaultCompanyId').mockResolvedValue(2);
  const config = { CompanyId: 2, ScheduleFormat: 15, TimeBlockThreshold: 7 };
  await TestBed.inject(TimesheetConfigService).store(fromServer(TimesheetConfig, config));
  const rate = { Id: 5, Name: 'Normal', CompanyId: 2, ShowInMobile: true, ActivityOnly: false };
  await TestBed.inject(ScheduleRatesService).store(fromServer(ScheduleRate, rate));
  vi.spyOn(TestBed.inject(APIService), 'post');
  vi.spyOn(TestBed.inject(APIService), 'get').mockResolvedValue({
    TechnicianSchedules: [
      {
        id: PRIYA,
        name: 'Priya',
        workNotes: 'Taps',
        scheduleBlocks: [block('08:00', '10:00'), block('11:00', '12:00')],
      },
      { id: JACK, name: 'Jack', scheduleBlocks: [block('08:00', '09:00')] },
      { id: CAMERA, name: 'Drain camera', workNotes: 'Clean it', scheduleBlocks: [] },
    ],
  });
  times = TestBed.inject(TimesForOthers);
  const schedule = fromServer(Schedule, { Date: DAY, ProjectId: 57, AssociatedId: 71, ScheduleType: 3 });
  await times.open(fromServer(Job, { Id: 57, CompanyId: 2 }), schedule);
  await times.load();
});

it('sends all blocks of a changed person and an empty card for a deleted one, and nothing for the others', () => {
  expect(times.hasEdits()).toBe(false);
  const [first] = find(PRIYA).scheduleBlocks;
  times.setTimes(find(PRIYA), first, { startTime: '08:00', endTime: '10:00' });
  expect(times.hasEdits()).toBe(false);
  times.setTimes(find(PRIYA), first, { startTime: '08:00', endTime: '00:00' });
  times.deleteTimeBlock(find(JACK), find(JACK).scheduleBlocks[0]);
  expect(sent()).toEqual([
    [JACK, '', []],
    [PRIYA, 'Taps', [`${DAY} 08:00 - ${DAY} 00:00`, `${DAY} 11:00 - ${DAY} 12:00`]],
  ]);
});

it.each([
  ['14:04', '14:00', '14:15'],
  ['23:50', '23:45', '00:00'],
])('gives a new block at %s a valid end, though nobody touches it', (now, start, end) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T${now}`) });
  times.addOthers({ id: JACK, name: 'Jack' });
  expect(times.technicians).toHaveLength(2);
  times.updateNewBlock();
  expect(sent()).toEqual([[JACK, '', [`${DAY} 08:00 - ${DAY} 09:00`, `${DAY} ${start} - ${DAY} ${end}`]]]);
});

it('keeps the chosen start of a new block if no end was chosen', () => {
  times.addOthers({ id: 24, name: 'Ben' });
  times.setTimes(find(24), times.newBlock!.block, { startTime: '08:00', endTime: null });
  times.updateNewBlock();
  expect(sent()).toEqual([[24, '', [`${DAY} 08:00 - ${DAY} 08:15`]]]);
});

it('keeps a colleague’s time that has not ended yet', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T11:30`) });
  await times.load();
  times.setWorkNotes(find(PRIYA), 'Taps');
  expect(sent()).toEqual([[PRIYA, 'Taps', [`${DAY} 08:00 - ${DAY} 10:00`, `${DAY} 11:00 - ${DAY} 12:00`]]]);
});

it('gives a block the length of a step if its rounded end meets the new start', () => {
  const [, second] = find(PRIYA).scheduleBlocks;
  Object.assign(second, { startTime: '11:00', endTime: '12:05' });
  times.setTimes(find(PRIYA), second, { startTime: '12:00', endTime: '12:05' });
  expect(second).toMatchObject({ startTime: '12:00', endTime: '12:15' });
});

it.each([
  ['22:00', '02:00'],
  ['23:00', '06:00'],
])('a planned night shift can be corrected to %s - %s', (startTime, endTime) => {
  const [night] = find(JACK).scheduleBlocks;
  Object.assign(night, { startTime: '22:00', endTime: '06:00' });
  times.setTimes(find(JACK), night, { startTime, endTime });
  expect(night).toMatchObject({ startTime, endTime });
});

it('keeps the person whose new block takes the place of the only one', () => {
  times.addNewBlock(find(JACK));
  times.deleteTimeBlock(find(JACK), find(JACK).scheduleBlocks[0]);
  times.updateNewBlock();
  expect(sent()).toEqual([[JACK, '', [expect.any(String)]]]);
});

it.each(['first', 'second'])('leaves a person what was reported since the list came, on the %s try', async attempt => {
  times.setWorkNotes(find(PRIYA), 'Taps and sink');
  times.deleteTimeBlock(find(JACK), find(JACK).scheduleBlocks[0]);
  times.addOthers({ id: CAMERA, name: 'Drain camera' });
  times.updateNewBlock();
  const scheduleBlocks = [block('08:00', '10:00'), block('13:00', '15:00')];
  const current = [PRIYA, JACK].map(id => ({ id, workNotes: 'Leak', scheduleBlocks }));
  const planned = { id: CAMERA, workNotes: 'Clean it', scheduleBlocks: [] };
  const { get, post } = TestBed.inject(APIService);
  vi.mocked(get).mockResolvedValue({ TechnicianSchedules: [...current, planned] });
  vi.mocked(post).mockResolvedValue({ success: true });
  vi.spyOn(TestBed.inject(UserService), 'getAppVersion').mockResolvedValue('11.0.0');
  if (attempt === 'second') {
    vi.mocked(post).mockRejectedValueOnce('refused');
    await expect(times.submit()).rejects.toBe('refused');
  }
  await times.submit();
  const [, body] = vi.mocked(post).mock.lastCall!;
  const starts = (body as ServerRecord)['OtherTechsData'].map(({ WorkNotes, Blocks }: ServerRecord) => [
    WorkNotes,
    Blocks.map(({ StartTime }: ServerRecord) => StartTime.slice(11)).sort(),
  ]);
  expect(starts).toEqual([
    ['Leak', ['08:00', '13:00']],
    ['Taps and sink\nLeak', ['08:00', '13:00']],
    ['Clean it', [expect.any(String)]],
  ]);
});

it('brings back no time that the office has taken from a person since the list came', async () => {
  times.addOthers({ id: PRIYA, name: 'Priya' });
  Object.assign(times.newBlock!.block, block('13:00', '14:00'));
  times.updateNewBlock();
  const { get, post } = TestBed.inject(APIService);
  vi.mocked(get).mockResolvedValue({ TechnicianSchedules: [] });
  vi.mocked(post).mockResolvedValue({ success: true });
  vi.spyOn(TestBed.inject(UserService), 'getAppVersion').mockResolvedValue('11.0.0');
  await times.submit();
  const Blocks = [{ StartTime: `${DAY} 13:00`, EndTime: `${DAY} 14:00`, LabourType: 5 }];
  expect(post).toHaveBeenCalledExactlyOnceWith(expect.any(String), {
    OtherTechsData: [expect.objectContaining({ EmployeeID: PRIYA, Blocks })],
  });
});

it('deletes the time of a colleague once even if the answer got lost, so that it can be given to him again', async () => {
  const { schedule } = times as unknown as { schedule: Schedule };
  schedule.jobcardBlocks = [
    Object.assign(fromServer(ScheduleBlock, { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 09:00` }), {
      submittedFor: [JACK, PRIYA],
    }),
  ];
  const table = TestBed.inject(SchedulesDbService);
  await table.store([schedule]);
  vi.spyOn(TestBed.inject(UserService), 'getAppVersion').mockResolvedValue('11.0.0');
  times.deleteTimeBlock(find(JACK), find(JACK).scheduleBlocks[0]);
  const { get, post } = TestBed.inject(APIService);
  vi.mocked(post).mockRejectedValueOnce('lost').mockResolvedValue({ success: true });
  await expect(times.submit()).rejects.toBe('lost');
  vi.mocked(get).mockResolvedValue({ TechnicianSchedules: [] });
  await times.submit();
  // A second empty card would have the server delete what is planned for him there.
  expect(post).toHaveBeenCalledOnce();
  expect((await table.get())[0].jobcardBlocks).toMatchObject([{ submittedFor: [PRIYA] }]);
});

it.each([
  ['is shortened', [`${DAY} 08:30`]],
  ['is discarded', []],
])('time that the server took, though its answer got lost, %s', async (_, ends) => {
  vi.spyOn(TestBed.inject(UserService), 'getAppVersion').mockResolvedValue('11.0.0');
  const { get, post } = TestBed.inject(APIService);
  vi.mocked(post).mockRejectedValueOnce('lost').mockResolvedValue({ success: true });
  const ben = { id: 24, name: 'Ben' };
  times.addOthers(ben);
  Object.assign(times.newBlock!.block, block('08:00', '09:00'));
  times.updateNewBlock();
  await expect(times.submit()).rejects.toBe('lost');
  vi.mocked(get).mockResolvedValue({ TechnicianSchedules: [{ ...ben, scheduleBlocks: [block('08:00', '09:00')] }] });
  const [typed] = find(ben.id).scheduleBlocks;
  if (ends.length) times.setTimes(find(ben.id), typed, { startTime: '08:00', endTime: '08:30' });
  else times.deleteTimeBlock(find(ben.id), typed);
  await times.submit();
  const [, body] = vi.mocked(post).mock.lastCall!;
  const [{ EmployeeID, Blocks }] = (body as ServerRecord)['OtherTechsData'];
  expect([EmployeeID, Blocks.map(({ EndTime }: ServerRecord) => EndTime)]).toEqual([ben.id, ends]);
});

it.each<[string, isTaken: boolean, end: string | null, reported: string[][]]>([
  ['corrected', true, '08:15', [['08:15']]],
  ['corrected while the server refuses it', false, '08:15', [['08:15']]],
  ['discarded', true, null, [[]]],
  ['discarded while the server refuses it', false, null, []],
])('time for a colleague that is still on its way is %s', async (_, isTaken, end, reported) => {
  const { schedule } = times as unknown as { schedule: Schedule };
  const worked = fromServer(ScheduleBlock, { StartTime: `${DAY} 08:00`, EndTime: `${DAY} 10:00`, LabourTypeId: 5 });
  const forBen = { id: 'for Ben', duplicateEmployeeID: 24, jobcardBlocks: [worked] };
  const queue = TestBed.inject(ApiMessageDbService);
  const sender = TestBed.inject(TimeSheetAPIMessageService);
  vi.spyOn(sender, 'setIsMessageAvailable').mockResolvedValue(undefined);
  const intake = TestBed.inject(ApiMessageIntakeService);
  await intake.updateAndProcessApiMessageConfs({ entityObj: Object.assign(copyOf(schedule), forBen) });
  await times.load();
  const { get, post } = TestBed.inject(APIService);
  vi.spyOn(sender, 'sendNow').mockImplementation(async id => {
    if (!isTaken) return 'refused';
    await queue.deleteById(id);
    vi.mocked(get).mockResolvedValue({
      TechnicianSchedules: [{ id: 24, scheduleBlocks: [block('08:00', '10:00')] }],
    });
    return '';
  });
  vi.mocked(post).mockResolvedValue({ success: true });
  vi.spyOn(TestBed.inject(UserService), 'getAppVersion').mockResolvedValue('11.0.0');

  const [listed] = find(24).scheduleBlocks;
  if (end) times.setTimes(find(24), listed, { startTime: '08:00', endTime: end });
  else times.deleteTimeBlock(find(24), listed);
  await times.submit();
  const bodies = vi.mocked(post).mock.calls.flatMap(([, body]) => (body as ServerRecord)['OtherTechsData']);
  expect(bodies.map(({ Blocks }) => Blocks.map(({ EndTime }: ServerRecord) => EndTime.slice(11)))).toEqual(reported);
  expect(await queue.get()).toEqual([]);
});

it('still shows what was entered after a restart, but not once it was submitted or discarded', async () => {
  const { project, schedule } = times as unknown as { project: Job; schedule: Schedule };
  const restart = async () => {
    times = TestBed.runInInjectionContext(() => new TimesForOthers());
    await times.open(project, schedule);
    await times.load();
  };
  times.deleteTimeBlock(find(JACK), find(JACK).scheduleBlocks[0]);
  times.addOthers({ id: 24, name: 'Ben' });
  await times.keepTyped();
  await restart();
  expect(times.newBlock!.technician).toBe(find(24));
  times.updateNewBlock();
  expect(sent()).toEqual([
    [JACK, '', []],
    [24, '', [expect.any(String)]],
  ]);
  await times.keepTyped();
  await times.forgetTyped();
  await restart();
  expect(times.hasEdits()).toBe(false);
});

it('removes a person from the list when the only block for him is discarded, and has nothing to send', () => {
  for (const id of [24, CAMERA]) {
    times.addOthers({ id, name: 'Somebody' });
    times.deleteTimeBlock(times.newBlock!.technician, times.newBlock!.block);
  }
  expect(times.technicians!.map(({ id }) => id)).toEqual([PRIYA, JACK]);
  expect(times.hasEdits()).toBe(false);
});
