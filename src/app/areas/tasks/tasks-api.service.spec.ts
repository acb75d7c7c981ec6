/*
 * Checks how tasks are sent and downloaded, with HTTP requests answered by hand and the tasks kept
 * in `TasksDBService`. A test typically stores a task, starts a pass, answers the requests it
 * expects and then looks at what is stored. `creation` and `change` wait for a request, an
 * `Answer` decides its outcome, and `pass` ties both to one run of `performSync`.
 */
import { HttpTestingController, TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { nextQuestion, nextRequest, refuse, withServer } from '../../../testing/server';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { Job } from '../projects/job';
import { Task, UploadStatus } from './task';
import { TasksAPIService } from './tasks-api.service';
import { TasksDBService } from './tasks-db.service';

const JOB = 1004;

let service: TasksAPIService;
let tasks: TasksDBService;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: withServer() });
  // A pass ends before sending anything when nobody is logged in.
  Object.assign(TestBed.inject(UserService), { isLoggedIn: async () => true });
  service = TestBed.inject(TasksAPIService);
  tasks = TestBed.inject(TasksDBService);
});
// Fails a test that leaves a request unanswered, so a task sent once too often is noticed.
afterEach(() => TestBed.inject(HttpTestingController).verify());

/**
 * A new task that waits to be sent. With a `tarVEXId` it goes out as a change instead, and since
 * `known` is unset, the server's list is not fetched first.
 */
const task = (fields: Partial<Task> = {}) =>
  Object.assign(new Task(), { id: 'a', projectID: JOB, projectType: 0, draft: 1, uploadStatus: 'needUpload' }, fields);
const stored = async () => (await tasks.getById('a'))!;
const informationOf = ({ request }: TestRequest) => JSON.parse(request.headers.get('X-Additional-Info')!);

const creation = () => nextRequest('companies/0/tasks/?module=SE');
const change = () => nextRequest('companies/0/tasks/77?module=SE');

type Answer = (request: TestRequest) => unknown;
const accept: Answer = request => request.flush({ TaskID: 77 });
const refuseIt: Answer = request => refuse(request, 422, { errors: [{ code: 219, message: 'No' }] });
/**
 * The second request is the check whether the server can be reached at all. It fails too, so the
 * connection is blamed and the attempt is not counted.
 */
const loseIt: Answer = async request => {
  request.error(new ProgressEvent('error'));
  (await nextQuestion()).error(new ProgressEvent('error'));
};
/**
 * Here that check succeeds, so the failure is put down to the task and counted.
 */
const loseItAlone: Answer = async request => {
  refuse(request, 504);
  (await nextQuestion()).flush({});
};
/** The technician saves the task again while it is being sent. */
const saveAnd =
  (answer: Answer): Answer =>
  async request => {
    // By now the task is marked `uploading`. The save replaces that status, which is how the
    // service notices that its answer belongs to an older state.
    await tasks.update({ uploadStatus: 'needUpload', syncAttempts: 0, notes: 'new' }, 'a');
    answer(request);
  };

/**
 * The pass can't be awaited before the answer is given, because it ends only after the answer.
 */
async function pass(request: () => Promise<TestRequest>, answer: Answer): Promise<void> {
  const end = service.performSync();
  await answer(await request());
  await end;
}

// The last two values are the expected status and count of failed attempts. A 422 gives up at the
// second failure, a 504 at the third. Success does not reset the count, hence the 1 after a
// refusal and an acceptance. In the last row the save resets the 1 to 0, and the refusal that
// follows is not counted because the status is no longer `uploading`.
it.each<[string, Answer[], UploadStatus, number]>([
  ['accepted', [accept], 'noChanges', 0],
  ['refused', [refuseIt], 'errorUpload', 1],
  ['refused, then accepted', [refuseIt, accept], 'noChanges', 1],
  ['refused twice', [refuseIt, refuseIt], 'ignore', 2],
  ['lost three times', [loseIt, loseIt, loseIt], 'errorUpload', 0],
  ['lost three times while the server answered others', [loseItAlone, loseItAlone, loseItAlone], 'ignore', 3],
  ['accepted when it had changed', [saveAnd(accept)], 'needUpload', 0],
  ['refused when it had changed', [refuseIt, saveAnd(refuseIt)], 'needUpload', 0],
])('a task that was %s', async (_, answers, uploadStatus, syncAttempts) => {
  await tasks.store(task({ tarVEXId: 77 }));
  for (const answer of answers) await pass(change, answer);
  expect(await stored()).toMatchObject({ uploadStatus, syncAttempts, tarVEXId: 77 });
  // A task in `errorUpload` still waits for its next attempt, unlike one that is ignored.
  expect((await tasks.getTasksForSync()).length).toBe(
    uploadStatus === 'noChanges' || uploadStatus === 'ignore' ? 0 : 1,
  );
});

it('a refusal is kept for the technician', async () => {
  await tasks.store(task());
  await pass(creation, refuseIt);
  expect(await tasks.getTasksError()).toMatchObject([
    { errorMessage: 'Could not submit task. Please try again later.' },
  ]);
});

it('a new task whose answer was lost is created once, and what was changed since follows', async () => {
  await tasks.store(task({ categoryId: 3 }));
  let first: string | undefined;
  await pass(creation, request => {
    first = informationOf(request).idempotencyKey;
    expect(request.request.body).toMatchObject({ ProjectType: 0, CategoryID: 3, ProjectNo: JOB, ParentTaskID: null });
    return loseIt(request);
  });
  // A refresh brings the created task, while the technician goes on with his own copy.
  await tasks.updateAPIData([{ TaskID: 77, ProjectNo: JOB }], false, Task);
  await tasks.update({ notes: 'later', uploadStatus: 'needUpload' }, 'a');
  // The same key lets the server recognise the creation and repeat its first answer. The new notes
  // are in this request too, but can't be relied on to arrive with it, so the task stays
  // `needUpload`.
  await pass(creation, request => {
    expect(informationOf(request).idempotencyKey).toBe(first);
    accept(request);
  });
  await pass(change, request => {
    expect(request.request.body).toMatchObject({ TaskID: 77, Notes: 'later' });
    expect(informationOf(request)).not.toHaveProperty('idempotencyKey');
    request.flush(null);
  });
  // One task is left: the downloaded copy with number 77 was deleted when the answer gave that
  // number to the technician's own task.
  expect(await tasks.get()).toMatchObject([{ id: 'a', tarVEXId: 77, uploadStatus: 'noChanges' }]);
});

it('the progress of a new task is sent after the task', async () => {
  await tasks.store(task({ progress: 40, notes: 'Half' }));
  const list = () => nextRequest(`companies/0/tasks/?jobID=${JOB}&isweek=1&quote=false&module=SE`);
  // The creation leaves out the progress. `known` then holds the sent fields with a progress of
  // null, and the task waits again.
  await pass(creation, accept);
  await pass(list, async request => {
    request.flush([{ TaskID: 77, ProjectNo: JOB, Notes: 'Half, and a colleague’s', Progress: 0 }]);
    const update = await change();
    // The notes still equal the known "Half", so the colleague's text is taken. The progress of 40
    // differs from the known null, so it is kept over the server's 0.
    expect(update.request.body).toMatchObject({ Progress: 40, Notes: 'Half, and a colleague’s' });
    update.flush(null);
  });
  expect(await stored()).toMatchObject({ progress: 40, uploadStatus: 'noChanges' });
});

it('a new note does not reopen a task that a colleague has closed meanwhile', async () => {
  const record = { TaskID: 77, ProjectNo: JOB, StatusID: 2, Status: 'Pending', Description: 'Test' };
  const opened = fromServer(Task, record);
  await tasks.store(opened, true);
  // Only the notes count as edited. The progress of 0 is compared as `0 || null`, which equals the
  // missing one, so the colleague's 100 replaces it.
  await tasks.saveChanges(opened, { notes: 'Two fail', progress: 0, statusID: 2, description: 'Test' });
  const end = service.performSync();
  const list = await nextRequest(`companies/0/tasks/?jobID=${JOB}&isweek=1&quote=false&module=SE`);
  list.flush([{ ...record, StatusID: 8, Status: 'Closed', Progress: 100, CompletedDate: '2026-05-04', Notes: '' }]);
  const request = await change();
  expect(request.request.body).toEqual({
    TaskID: 77,
    Notes: 'Two fail',
    Description: 'Test',
    StatusID: 8,
    Progress: 100,
    CompletedDate: '2026-05-04',
  });
  request.flush(null);
  await end;
  expect(await tasks.getBytarVEXId(77)).toMatchObject({
    status: 'Closed',
    notes: 'Two fail',
    uploadStatus: 'noChanges',
  });
});

it('no task is sent twice at a time, and one whose sending was interrupted is sent again', async () => {
  await tasks.store(task({ uploadStatus: 'uploading' }));
  // The second pass starts after the first has ended, and finds nothing left to send.
  const passes = [service.performSync(), service.performSync()];
  accept(await creation());
  await Promise.all(passes);
  expect(await stored()).toMatchObject({ tarVEXId: 77, uploadStatus: 'noChanges' });
});

it('a task that is saved while the timer is about to stop is sent all the same', async () => {
  // Only intervals are faked, so promises and other timers go on as usual while the test moves the
  // clock.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  // Saves a task in the middle of the search and still reports none. The pass then stops the timer
  // it noted at its start, not the one that `triggerSync` has just started.
  const find = vi.spyOn(tasks, 'getTasksForSync').mockImplementationOnce(async () => {
    await tasks.store(task());
    await service.triggerSync();
    return [];
  });
  await service.triggerSync();
  vi.advanceTimersByTime(6000);
  await vi.waitFor(() => expect(find).toHaveResolvedWith([]));
  vi.advanceTimersByTime(6000);
  accept(await creation());
  // Waits for the pass under way, then finds no task and stops the timer, so that none is counted
  // below.
  await service.performSync();
  expect(await stored()).toMatchObject({ uploadStatus: 'noChanges' });
  expect(vi.getTimerCount()).toBe(0);
});

it('a task that was given up and is retried without a connection goes out later', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await tasks.store(task({ tarVEXId: 77, uploadStatus: 'ignore' }));
  await service.retry('a');
  // The attempt made at once fails without being counted, and the timer started by `retry` makes
  // the next one.
  await loseIt(await change());
  vi.advanceTimersByTime(6000);
  accept(await change());
  await vi.waitFor(async () => expect(await stored()).toMatchObject({ uploadStatus: 'noChanges' }));
});

describe('a download', () => {
  // Two tasks with unsent changes and three without. The last has the same project number as the
  // others, but belongs to a quote.
  const own = () => [
    task({ id: 'new' }),
    task({ id: 'changed', tarVEXId: 1, notes: 'mine' }),
    task({ id: 'kept', tarVEXId: 2, uploadStatus: 'noChanges' }),
    task({ id: 'gone', tarVEXId: 3, uploadStatus: 'noChanges' }),
    task({ id: 'of a quote', tarVEXId: 4, uploadStatus: 'noChanges', projectType: 1 }),
  ];
  // Number 2 is already stored, 5 is new, and 3 is missing, so the task "gone" has to be deleted.
  const listed = [2, 5].map(TaskID => ({ TaskID, ProjectNo: JOB, Subject: `Task ${TaskID}` }));
  const job = fromServer(Job, { Id: JOB, CompanyId: 0 });
  const list = () => nextRequest(`companies/0/tasks/?jobID=${JOB}&isweek=1&quote=false&module=SE`);
  // A downloaded task gets an id of its own that can't be foreseen, so number 5 is shown as
  // "added".
  const ids = async () => (await tasks.get()).map(({ id, tarVEXId }) => (tarVEXId === 5 ? 'added' : id)).sort();

  beforeEach(() => tasks.store(own()));

  it('of all tasks keeps those with unsent changes, whether the server lists them or not', async () => {
    await tasks.updateAPIData([...listed, { TaskID: 1, Notes: 'theirs' }], false, Task);
    expect(await ids()).toEqual(['added', 'changed', 'kept', 'new']);
    await tasks.updateAPIData(listed, false, Task);
    expect(await tasks.getById('changed')).toMatchObject({ notes: 'mine' });
  });

  it('of a job’s tasks touches none of a quote with its number', async () => {
    const end = service.downloadProjectTasks(job, false);
    const request = await list();
    // The new task arrives on the server after the list was asked for. The list lacks number 6,
    // yet the task must not be deleted as one that the server no longer has.
    await tasks.changeStored({ filters: { id: 'new' } }, made => {
      Object.assign(made, { tarVEXId: 6, uploadStatus: 'noChanges' });
    });
    request.flush(listed);
    await end;
    expect(await ids()).toEqual(['added', 'changed', 'kept', 'new', 'of a quote']);
    expect(await tasks.getUserRelatedProjectTasks(JOB, true)).toHaveLength(1);
  });

  it('that is older than a change which has arrived since doesn’t undo it', async () => {
    await tasks.store(task({ tarVEXId: 77, notes: 'mine' }));
    const end = service.downloadProjectTasks(job, false);
    const request = await list();
    // The change is accepted between the question and its answer, so the list still shows the
    // older notes. The time noted before the request lets the store tell.
    await pass(change, accept);
    request.flush([{ TaskID: 77, ProjectNo: JOB, Notes: 'theirs' }]);
    await end;
    expect(await stored()).toMatchObject({ notes: 'mine' });
  });

  it('that fails changes nothing', async () => {
    const end = service.downloadProjectTasks(job, false);
    refuse(await list(), 500);
    await end;
    expect(await tasks.getCount()).toBe(5);
  });
});
