import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { TIME_STAMP, formatDate } from '../../base/basics/dates';
import { TimesheetEmployee } from '../company/timesheet-employee';
import { TimesheetEmployeesService } from '../company/timesheet-employees.service';
import { Task } from './task';
import { TasksDBService } from './tasks-db.service';

const SAM = 12;

let tasks: TasksDBService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withSqlite() });
  tasks = TestBed.inject(TasksDBService);
});

it.each([
  ['the user first', [7, SAM, 30], SAM, 'you, Ann, Ben'],
  ['the user alone', [SAM, 99], SAM, 'you'],
  ['the user by name if nobody asks for him', [SAM, 7], undefined, 'Sam, Ann'],
  ['nobody', [99], SAM, 'None'],
])('names %s', async (_, assignedEmpIDs, user, expected) => {
  const employees = Object.entries({ 7: 'Ann', 30: 'Ben', [SAM]: 'Sam' });
  await TestBed.inject(TimesheetEmployeesService).store(
    employees.map(([id, name]) => Object.assign(new TimesheetEmployee(), { tarVEXId: Number(id), name })),
  );
  const task = Object.assign(new Task(), { assignedEmpIDs });
  await tasks.loadAssignedTechnicianNames([task], user);
  expect(task.assignTechNames).toBe(expected);
});

it.each([
  ['a, b, c, d, e', 'a, b, c, d, e'],
  ['a, b, c, d, e, f, g', 'a, b, c, d, e, + 2 more'],
])('shortens "%s"', (text, expected) => expect(tasks.truncateAssignedTechnicianNames(text)).toBe(expected));

it('a task that was given up is tried again for two days', async () => {
  vi.useFakeTimers({ now: new Date('2026-03-05T22:00:00Z'), toFake: ['Date'] });
  const changed = ['2026-03-03T00:00:00Z', '2026-03-02T23:59:59Z'];
  await tasks.store(
    changed.map(date =>
      Object.assign(new Task(), { uploadStatus: 'ignore', lastModifiedDate: formatDate(date, TIME_STAMP) }),
    ),
  );
  await tasks.updateIgnoredTaskToNeedUpload();
  expect((await tasks.get()).map(({ uploadStatus }) => uploadStatus)).toEqual(['needUpload', 'ignore']);
});
