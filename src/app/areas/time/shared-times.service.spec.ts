import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../testing/server';
import { AlertService } from '../../base/basics/alert.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { Job } from '../projects/job';
import { Schedule } from './schedule';
import { SchedulesDbService } from './schedules-db.service';
import { SchedulesService } from './schedules.service';

const DAY = '2026-03-05';
const JACK = 21;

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

/** It waits to be sent, or the server has it. */
async function submitMorningWithJack(isSent: boolean): Promise<void> {
  schedule = await service.makeNewScheduleObject(DAY, 41, job, false);
  await add('08:00', '10:00');
  schedule.jobcardBlocks[0].employeeIds = [JACK];
  await service.submitSchedules([schedule], job, 'TS');
  if (isSent) await queue.delete();
}

const add = (startTime: string, endTime: string) =>
  service.addBlockToSchedule({ date: DAY, startTime, endTime, labourTypeId: 31 }, schedule);
function setEnd(time: string): void {
  const [block] = schedule.jobcardBlocks;
  block.setEndTime(`${DAY} ${time}`);
  service.deleteTimeBlock(schedule, block.id);
  service.addScheduleBlockToExistingSchedule(block, schedule);
}
const discard = () => service.deleteTimeBlock(schedule, schedule.jobcardBlocks[0].id);

/** What the server is told for Jack from here on, and whether the technician reads that Jack keeps his time. */
async function submit(): Promise<[string[], boolean]> {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const told = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockClear().mockResolvedValue(false);
  await service.submitSchedules([schedule], job, 'TS');
  vi.runAllTimers();
  vi.useRealTimers();
  await new Promise(resolve => setTimeout(resolve, 50));
  const ofJack = (await queue.get()).filter(({ body }) => (body as any).DuplicateEmployeeID === JACK);
  const times = ofJack.flatMap(({ body }) => (body as any).Blocks);
  return [
    times.map(({ StartTime, EndTime }) => `${StartTime.slice(11)}-${EndTime.slice(11)}`),
    !!told.mock.calls.length,
  ];
}

it.each<[string, () => unknown, string[], boolean]>([
  ['is longer', () => setEnd('11:00'), ['08:00-11:00'], true],
  ['is discarded', discard, [], true],
  ['is followed by an hour alone', () => add('10:00', '11:00'), ['08:00-10:00'], false],
])('time that was submitted for a colleague, too, %s', async (_, change, waiting, isTold) => {
  await submitMorningWithJack(false);
  await change();
  expect(await submit()).toEqual([waiting, false]);

  await TestBed.inject(SchedulesDbService).delete();
  await submitMorningWithJack(true);
  await change();
  expect(await submit()).toEqual([[], isTold]);
});

it('a colleague’s time that was changed and changed back is as it was', async () => {
  await submitMorningWithJack(true);
  setEnd('11:00');
  expect(await submit()).toEqual([[], true]);
  expect(await submit()).toEqual([[], false]);
  setEnd('10:00');
  expect(await submit()).toEqual([[], false]);
});
