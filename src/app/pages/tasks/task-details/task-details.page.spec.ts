/*
 * Drives the task details page through its rendered controls and checks what ends up in the task
 * database. `open` stores a task and a possible predecessor, hands the task over as navigation
 * parameters and waits for the page. `choose` and `complete` send the events of the status list
 * and the switch, and `done` presses the header button and waits for the outcome. The mocks for
 * navigation and toasts are shared by the tests, and their call counts tell `done` whether saving
 * worked.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer, withoutLoader } from '../../../../testing/server';
import { Job } from '../../../areas/projects/job';
import { Task } from '../../../areas/tasks/task';
import { TasksAPIService } from '../../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../../areas/tasks/tasks-db.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { TaskDetailsPage } from './task-details.page';

const TODAY = '2025-02-03';
const ACTIVE = 5;
const CLOSED = 8;
/**
 * A second closed status, different from the one the switch sets by itself, shows that a closed
 * task keeps its own status.
 */
const CLOSED_AHEAD = 9;

describe('TaskDetailsPage', () => {
  const navigateBack = vi.fn();
  const presentToast = vi.fn();
  let tasks: TasksDBService;
  let fixture: ComponentFixture<TaskDetailsPage>;

  beforeEach(() => {
    // Only `Date` is faked, so the timers behind the asynchronous waits keep running. The time has
    // no zone and is therefore local, which keeps the day at 2025-02-03 wherever the tests run.
    vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(new Date(`${TODAY}T10:00:00`));
    // `done` adds up the calls of both mocks, so calls left from an earlier test would spoil its
    // count.
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        withoutLoader,
        { provide: NavController, useValue: { navigateBack } },
        { provide: TasksAPIService, useValue: { triggerSync: async () => {} } },
        { provide: ToastService, useValue: { presentToast } },
      ],
    });
    tasks = TestBed.inject(TasksDBService);
  });

  /** A task of the user, with another one that has to be done before. */
  async function open(record: ServerRecord, prerequisite?: ServerRecord): Promise<void> {
    // This task is stored in each case, but the opened one refers to it only if `prerequisite` is
    // given. The argument is spread last and can override the defaults.
    const before = { TaskID: 11, Subject: 'Get the key', ProjectNo: 4, AssignedEmployeeIDs: [7], ...prerequisite };
    const task = fromServer(Task, {
      Subject: 'Label',
      ProjectNo: 4,
      ParentTaskID: prerequisite ? 11 : null,
      ...record,
    });
    await tasks.store([task, fromServer(Task, before)]);
    // The page reads its parameters while it is constructed, so they have to be in place before
    // `createComponent`.
    TestBed.inject(NavParamsService).navParams = { task, projectInfo: new Job(), page: '/task-list' };
    fixture = TestBed.createComponent(TaskDetailsPage);
    fixture.autoDetectChanges();
    // The page loads from the database first. Its controls can be used once the range is there.
    await vi.waitFor(() => expect(find('ion-range')).toBeTruthy());
  }

  // The fixture is looked up at each call, so after a second `open` the same helpers work on the
  // new page.
  const find = (selector: string) => (fixture.nativeElement as HTMLElement).querySelector<HTMLElement>(selector);
  const change = (selector: string, detail: object) =>
    find(selector)!.dispatchEvent(new CustomEvent('ionChange', { detail }));
  const choose = (value: number) => change('ion-select', { value });
  const complete = (checked: boolean) => change('ion-toggle', { checked });

  // Saving ends either with the way back or with a toast, so one call in total means that it is
  // over. The counts aren't reset in between, which limits this helper to one use per test.
  async function done(): Promise<void> {
    find('ion-header > ion-toolbar ion-buttons[slot=end] ion-button')!.click();
    await vi.waitFor(() => expect(navigateBack.mock.calls.length + presentToast.mock.calls.length).toBe(1));
  }

  // Each row gives a name, the fields from the server, the action and the part of the stored task
  // to expect. Closing an active task, 5 to 8, also brings 100 percent and today's date. Switching
  // off completion on a closed task clears the date but leaves status 8 and the 100 percent. The
  // last row shows that "Done" marks the task for upload even without a change.
  it.each<[string, ServerRecord, () => unknown, Partial<Task>]>([
    [
      'closing it',
      { StatusID: ACTIVE },
      () => choose(CLOSED),
      { statusID: CLOSED, progress: 100, completedDate: TODAY },
    ],
    ['the switch closes it', { StatusID: ACTIVE }, () => complete(true), { statusID: CLOSED, status: 'Closed' }],
    ['one that is closed stays so', { StatusID: CLOSED_AHEAD }, () => complete(true), { statusID: CLOSED_AHEAD }],
    [
      'the switch takes back only the date',
      { StatusID: CLOSED, Progress: 100, CompletedDate: '2025-01-31' },
      () => complete(false),
      { statusID: CLOSED, progress: 100, completedDate: null },
    ],
    ['nothing was changed', { StatusID: ACTIVE }, () => {}, { statusID: ACTIVE, uploadStatus: 'needUpload' }],
  ])('stores what follows: %s', async (_, record, act, expected) => {
    await open({ TaskID: 12, ...record });
    act();
    await done();
    // The task is read back from the database, so the check covers what was stored and not just
    // the fields of the page.
    expect(await tasks.getBytarVEXId(12)).toMatchObject({ draft: 1, syncAttempts: 0, ...expected });
    expect(navigateBack).toHaveBeenCalledWith('/task-list');
  });

  // Task 11 is still active, so the page offers no switch for task 12. Choosing the closed status
  // still sets 100 percent, but the date stays null.
  it('gives no date to a task that waits for another, and shows that one on the same page', async () => {
    await open({ TaskID: 12, StatusID: ACTIVE }, { StatusID: ACTIVE });
    expect(find('ion-toggle')).toBeNull();
    choose(CLOSED);
    await done();
    expect(await tasks.getBytarVEXId(12)).toMatchObject({ statusID: CLOSED, progress: 100, completedDate: null });

    // A fresh page has no edits yet, so the click leads straight to task 11 without the question
    // about saving. Task 11 waits for no other task, which is why the switch appears there.
    await open({ TaskID: 12, StatusID: ACTIVE }, { StatusID: ACTIVE });
    find('ion-list.warning ion-item[button], ion-list.warning ion-item:last-child')!.click();
    await vi.waitFor(() => expect(find('ion-title')!.textContent).toContain('#11'));
    expect(find('ion-toggle')).toBeTruthy();
  });

  // The page holds a task without a number while its stored record receives number 15. Saving from
  // the page has to reach that record: a count of 2, this task and the other one from `open`,
  // proves that no duplicate was added.
  it('keeps the number that a new task gets from the server meanwhile', async () => {
    await open({ StatusID: ACTIVE });
    await tasks.changeStored({}, task => {
      // The callback can also be given the other stored task, so the subject picks out the right
      // one.
      if (task.subject === 'Label') Object.assign(task, { tarVEXId: 15, uploadStatus: 'noChanges' });
    });
    complete(true);
    await done();
    expect(await tasks.getBytarVEXId(15)).toMatchObject({ statusID: CLOSED, uploadStatus: 'needUpload' });
    expect(await tasks.getCount()).toBe(2);
  });

  it('keeps what was entered on the page if the phone is full', async () => {
    await open({ TaskID: 12, StatusID: ACTIVE });
    complete(true);
    // The rejection stands in for a failed write. The page then has to stay open and show the
    // toast instead of navigating.
    vi.spyOn(tasks, 'saveChanges').mockRejectedValue(new Error('full'));
    await done();
    expect(navigateBack).not.toHaveBeenCalled();
    expect(presentToast).toHaveBeenCalledWith('Something went wrong. Please try again later.', expect.anything());
  });
});
