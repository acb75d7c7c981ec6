import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { AlertService } from '../../base/basics/alert.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Job } from '../projects/job';
import { Schedule } from './schedule';
import { ScheduleBlock } from './schedule-block';
import { SchedulesDbService } from './schedules-db.service';
import { SchedulesService } from './schedules.service';
import { SharedTimesService, applyCorrections } from './shared-times.service';

const DAY = '2026-03-05';
const JACK = 21;
const JACKS_TIME = '08:00 am - 10:00 am: #21';

let service: SchedulesService;
let queue: ApiMessageDbService;
let job: Job;
let schedule: Schedule;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'setIsMessageAvailable').mockResolvedValue(undefined);
  service = TestBed.inject(SchedulesService);
  queue = TestBed.inject(ApiMessageDbService);
  job = Object.assign(new Job(), { tarVEXId: 4, companyId: 2, customerName: 'Ann Lee' });
});

/** Submits a block for the technician and for Jack. With `isSent`, the server already has it. */
async function submitMorningWithJack(isSent: boolean): Promise<void> {
  schedule = await service.makeNewScheduleObject(DAY, 41, job, false);
  await add('08:00', '10:00');
  schedule.jobcardBlocks[0].employeeIds = [JACK];
  await service.submitSchedules([schedule], job, 'TS');
  if (isSent) await queue.delete();
}

const add = (startTime: string, endTime: string, employeeIds: number[] = []) =>
  service.addBlockToSchedule({ date: DAY, startTime, endTime, labourTypeId: 31, choices: { employeeIds } }, schedule);
function setEnd(time: string, block = schedule.jobcardBlocks[0]): void {
  block.setEndTime(`${DAY} ${time}`);
  service.deleteTimeBlock(schedule, block.id);
  service.addScheduleBlockToExistingSchedule(block, schedule);
}
const discard = () => service.deleteTimeBlock(schedule, schedule.jobcardBlocks[0].id);

/**
 * Submits the schedule. Gives the waiting times for Jack, and what the technician is told about the time that Jack has.
 */
async function submit(isDiscarded = false): Promise<[string[], string | undefined]> {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const alert = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockClear().mockResolvedValue(isDiscarded);
  await service.submitSchedules([schedule], job, 'TS');
  const isTold = vi.getTimerCount() > 0;
  vi.runAllTimers();
  vi.useRealTimers();
  if (isTold) await vi.waitFor(() => expect(alert).toHaveBeenCalled());
  const bodies = (await queue.get()).map(({ body }) => body as ServerRecord);
  const times: ServerRecord[] = bodies
    .filter(({ DuplicateEmployeeID }) => DuplicateEmployeeID === JACK)
    .flatMap(({ Blocks }) => Blocks);
  return [
    times.map(time => [time['StartTime'], time['EndTime']].map(text => text.slice(11)).join('-')),
    alert.mock.lastCall?.[0].message?.split('\n')[1],
  ];
}

const typeAgain = async () => {
  discard();
  await add('08:00', '10:00');
};

it.each<[string, () => unknown, waiting: string, toldWhileWaiting?: string, told?: string]>([
  ['got longer', () => setEnd('11:00'), '08:00-11:00', undefined, JACKS_TIME],
  ['was discarded', discard, '08:00-10:00', JACKS_TIME, JACKS_TIME],
  ['was typed again without him', typeAgain, '08:00-10:00', JACKS_TIME, JACKS_TIME],
  ['was followed by an hour alone', () => add('10:00', '11:00'), '08:00-10:00'],
])(
  'what a colleague gets, and what the technician is told, after their common time %s',
  async (_, change, waiting, toldWhileWaiting, told) => {
    await submitMorningWithJack(false);
    await change();
    expect(await submit()).toEqual([[waiting], toldWhileWaiting]);

    await TestBed.inject(ApiMessageDbService).delete();
    await TestBed.inject(SchedulesDbService).delete();
    await submitMorningWithJack(true);
    await change();
    expect(await submit()).toEqual([[], told]);
  },
);

it('when the technician discards his time, the waiting time of a colleague can be discarded with it', async () => {
  await submitMorningWithJack(false);
  discard();
  await submit(true);
  await vi.waitFor(async () =>
    expect((await queue.get()).map(({ entityId }) => entityId)).toEqual([schedule.getKey()]),
  );
});

it('time that is typed again before it was sent is reported for a colleague only once', async () => {
  await submitMorningWithJack(false);
  await typeAgain();
  schedule.jobcardBlocks[0].employeeIds = [JACK];
  expect(await submit()).toEqual([['08:00-10:00'], undefined]);
});

/** Submits two more hours with Jack, who already has the morning, while there is no signal. */
async function stayWithJack(): Promise<ScheduleBlock> {
  await submitMorningWithJack(true);
  await add('10:00', '12:00', [JACK]);
  await service.submitSchedules([schedule], job, 'TS');
  return schedule.jobcardBlocks.find(({ startTime }) => startTime === `${DAY} 10:00`)!;
}

it('a colleague keeps what still waits if the technician’s two blocks have become one', async () => {
  await stayWithJack();
  setEnd('10:15');
  expect(schedule.jobcardBlocks).toHaveLength(1);
  // The technician has discarded nothing, so he isn't asked whether to discard Jack's waiting time.
  expect(await submit(true)).toEqual([['10:00-12:00'], JACKS_TIME]);
  expect(await queue.getCount()).toBe(2);
});

it('a colleague who has the morning doesn’t get it again with the corrected hours that follow it', async () => {
  setEnd('12:30', await stayWithJack());
  expect(await submit()).toEqual([['10:00-12:30'], undefined]);
});

it('a colleague’s time that was changed and changed back is as it was', async () => {
  await submitMorningWithJack(true);
  setEnd('11:00');
  expect(await submit()).toEqual([[], JACKS_TIME]);
  expect(await submit()).toEqual([[], undefined]);
  setEnd('10:00');
  expect(await submit()).toEqual([[], undefined]);
});

const blockOf = (times: string): ScheduleBlock => {
  const [from, to] = times.split('-');
  return fromServer(ScheduleBlock, { StartTime: `${DAY} ${from}`, EndTime: `${DAY} ${to}` });
};

it.each([
  ['lost', '08:00-10:00', '08:00-10:00', [], true],
  ['lost after it was corrected', '13:00-15:00', '08:00-10:00', [], true],
  ['has as it was corrected', '13:00-15:00', '08:00-10:00', ['13:00-15:00'], false],
  ['lost with one part of a split block', '09:00-10:00', '08:00-10:00', ['08:00-09:00'], true],
  ['has a part of', '08:00-10:00', '08:00-10:00', ['08:00-09:00'], false],
  ['has beside what was lost', '11:00-12:00', '11:00-12:00', ['11:00-12:00'], false],
])('time that a colleague %s on "Edit times"', (_, own, submitted, now, isLost) => {
  const block = Object.assign(blockOf(own), { submittedFor: [JACK, 22], submittedAs: blockOf(submitted).asText() });
  const before = [blockOf('08:00-10:00'), blockOf('11:00-12:00')];
  applyCorrections([block], [{ employeeId: JACK, before, now: now.map(blockOf) }]);
  expect(block.submittedFor).toEqual(isLost ? [22] : [JACK, 22]);
});

it.each([
  ['after', true],
  ['before', false],
])('a colleague’s time that was corrected %s the technician’s was submitted is what he has', async (_, isFirst) => {
  await submitMorningWithJack(true);
  setEnd('11:00');
  if (isFirst) expect(await submit()).toEqual([[], JACKS_TIME]);
  const corrected = { employeeId: JACK, before: [blockOf('08:00-10:00')], now: [blockOf('08:00-11:00')] };
  await TestBed.inject(SharedTimesService).takeCorrections(schedule, [corrected]);
  expect(await submit()).toEqual([[], undefined]);
  setEnd('10:00');
  expect(await submit()).toEqual([[], '08:00 am - 11:00 am: #21']);
});
