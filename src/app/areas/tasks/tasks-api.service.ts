import { Injectable, inject } from '@angular/core';
import { Subscription, exhaustMap, firstValueFrom, interval } from 'rxjs';
import { LogService } from '../../base/basics/log.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageAPIService, maxAttempts } from '../../base/queue/api-message-api.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { APIService, FormattedError, SILENT } from '../../base/server/api.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectTS } from '../projects/project-ts';
import { EDITED_FIELDS, Task, editedFieldsOf } from './task';
import { TasksDBService } from './tasks-db.service';

/** Tasks go to the server on their own, not through the queue: only their latest state counts. */
@Injectable({ providedIn: 'root' })
export class TasksAPIService {
  private readonly api = inject(APIService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly idempotencyKeys = inject(IdempotencyKeysDbService);
  private readonly logService = inject(LogService);
  private readonly messageAPI = inject(ApiMessageAPIService);
  private readonly messageSender = inject(TimeSheetAPIMessageService);
  private readonly networkService = inject(NetworkService);
  private readonly tasksDBService = inject(TasksDBService);
  private readonly userService = inject(UserService);

  private lastPass: Promise<void> = Promise.resolve();
  private timer?: Subscription;

  constructor() {
    const hasFailed = async () => (await this.tasksDBService.getTasksError()).length > 0;
    inject(MessageHandlersService).register(['tasks'], { hasFailed });
  }

  /** Replaces the stored tasks of a job or quote by those of the server. If that fails, they stay as they are. */
  async downloadProjectTasks({ tarVEXId, companyId }: ProjectTS, isQuote: boolean): Promise<void> {
    const askedAt = performance.now();
    try {
      const records = await this.getRecords(companyId, tarVEXId, isQuote);
      const tasks = records.map(record => ({ ...record, Quote: Number(isQuote) }));
      await this.tasksDBService.updateJobsTask(tasks, tarVEXId!, isQuote, askedAt);
    } catch (error) {
      this.logService.err('downloadProjectTasks()', error);
    }
  }

  private async getRecords(companyId: number | null, jobId: number | null, isQuote: boolean): Promise<ServerRecord[]> {
    const module = await this.userService.getCurrentModuleName();
    const route = `companies/${companyId}/tasks/?jobID=${jobId}&isweek=1&quote=${isQuote}&module=${module}`;
    return this.api.getAll(route, 'tasks');
  }

  async triggerSync(): Promise<void> {
    await this.tasksDBService.updateIgnoredTaskToNeedUpload();
    this.startTimer();
  }

  /**
   * Sends a task again because the technician asks for it: at once, and then at intervals until it arrives or is given
   * up.
   */
  async retry(id: string): Promise<void> {
    await this.tasksDBService.update({ uploadStatus: 'needUpload' }, id);
    this.startTimer();
    void this.performSync();
  }

  /** Sends tasks until none is waiting. */
  private startTimer(): void {
    // A new timer, because a pass under way may have looked for tasks before the latest change. If it finds none, it
    // stops the old timer only.
    this.unSubscribeInterval();
    this.timer = interval(this.messageSender.delay)
      .pipe(exhaustMap(() => this.performSync()))
      .subscribe();
  }

  unSubscribeInterval(): void {
    this.timer?.unsubscribe();
  }

  /** Sends the waiting tasks. Waits for a pass that is under way, so that no task is sent twice. */
  performSync(): Promise<void> {
    const pass = this.lastPass.then(() => this.sendWaitingTasks());
    return (this.lastPass = pass.catch(error => this.logService.err('performSync()', error)));
  }

  private async sendWaitingTasks(): Promise<void> {
    const { timer } = this;
    const tasks = await this.tasksDBService.getTasksForSync();
    if (!tasks.length) return timer?.unsubscribe();
    this.logService.log('triggerSync() got called');
    if (!(await firstValueFrom(this.networkService.isOnline$)) || !(await this.userService.isLoggedIn())) return;
    this.logService.log('We are online');
    await this.submitTasks(tasks);
  }

  private async submitTasks(tasks: Task[]): Promise<void> {
    for (const { id } of tasks) if (!(await this.submitTask(id))) break;
    await this.messageSender.checkFailedMessages();
  }

  /** Sends one task. Gives false if the next ones would fail as well. */
  private async submitTask(id: string): Promise<boolean> {
    const [task] = await this.tasksDBService.changeStored({ filters: { id } }, stored => {
      stored.uploadStatus = 'uploading';
    });
    if (!task) return true;
    // An earlier try may have created the task although its answer was lost. The server then only repeats that answer,
    // and the task is sent once more as a change.
    const isRepeated =
      !task.tarVEXId && (await firstValueFrom(this.idempotencyKeys.checkIdempotencyKeyExists$(id))) !== null;
    if (task.tarVEXId && task.known) await this.takeOtherChanges(task);
    // Somebody else may be logging in by now, and must not send this task.
    if (!(await this.userService.isLoggedIn())) return false;
    let answer: ServerRecord | null;
    try {
      answer = await this.send(task);
    } catch (error) {
      return this.handleApiFailError(task, error as FormattedError);
    }
    await this.handleSuccessResponse(answer, task, isRepeated);
    return true;
  }

  /**
   * Updates the fields that the technician left alone. A change sends all fields, and must not undo what others have
   * done since.
   */
  private async takeOtherChanges(task: Task): Promise<void> {
    const { companyID, projectID, projectType, tarVEXId } = task;
    try {
      const records = await this.getRecords(companyID, projectID, !!projectType);
      const record = records.find(({ TaskID }) => TaskID === tarVEXId);
      if (!record) return;
      const current = editedFieldsOf(fromServer(Task, record));
      for (const field of EDITED_FIELDS)
        if ((task[field] || null) === (task.known![field] || null)) Object.assign(task, { [field]: current[field] });
    } catch (error) {
      this.logService.err(`Task ${tarVEXId} is sent as it is known here`, error);
    }
  }

  private send(task: Task): Promise<ServerRecord | null> {
    const route = `companies/${task.companyID}/tasks`;
    if (task.tarVEXId) return this.api.patch(`${route}/${task.tarVEXId}?module=SE`, getTaskPatchBody(task), SILENT);
    return this.api.post(`${route}/?module=SE`, getTaskPostBody(task), { ...SILENT, apiMessageId: task.id });
  }

  private async handleSuccessResponse(answer: ServerRecord | null, task: Task, isRepeated: boolean): Promise<void> {
    const tarVEXId = answer?.['TaskID'];
    await this.tasksDBService.changeStored({ filters: { id: task.id } }, async stored => {
      // A download may have brought the new task meanwhile. That copy is deleted in this turn, before another download
      // can bring it again.
      if (tarVEXId) await this.tasksDBService.dbService.remove({ filters: { tarVEXId, uploadStatus: 'noChanges' } });
      stored.tarVEXId = tarVEXId ?? stored.tarVEXId;
      // A task that was changed while it was being sent keeps its status, and is sent again.
      if (stored.uploadStatus !== 'uploading') return;
      const sent = editedFieldsOf(task);
      // The server creates a task without its progress, which is sent afterwards as a change.
      const known = !task.tarVEXId && task.progress ? { ...sent, progress: null } : undefined;
      stored.uploadStatus = isRepeated || known ? 'needUpload' : 'noChanges';
      const draft = Number(stored.uploadStatus === 'needUpload');
      Object.assign(stored, sent, { known: isRepeated ? undefined : known, draft });
    });
    this.idempotencyKeys.deleteIdempotencyKey$(task.id);
  }

  private async handleApiFailError({ id }: Task, error: FormattedError): Promise<boolean> {
    // The task waits for the next login.
    if (this.errors.isExpiredSession(error)) return false;
    const isLineDown = await this.messageAPI.isLineDown(error);
    await this.tasksDBService.changeStored({ filters: { id } }, stored => {
      if (stored.uploadStatus !== 'uploading') return;
      stored.errorMessage = this.errors.getErrorMessageString(error);
      // A failed connection says nothing about the task.
      if (!isLineDown) stored.syncAttempts++;
      const hasGivenUp = !isLineDown && stored.syncAttempts >= maxAttempts(error.status);
      stored.uploadStatus = hasGivenUp ? 'ignore' : 'errorUpload';
    });
    return !isLineDown;
  }
}

/** The server writes `CategoryID` here, and `CategoryId` in its own records. */
const getTaskPostBody = (task: Task) => ({
  ProjectType: task.projectType,
  CategoryID: task.categoryId,
  AssignedEmployeeIDs: task.assignedEmpIDs,
  StartDate: task.startDate,
  DueDate: task.dueDate,
  EmailNotification: task.emailNotification,
  CompletedDate: task.completedDate,
  Notes: task.notes || '',
  ProjectNo: task.projectID,
  SectionDepartmentID: task.sectionDepartmentID,
  StatusID: task.statusID,
  Subject: task.subject,
  Description: task.description || '',
  ParentTaskID: task.prerequisiteID,
});

const getTaskPatchBody = (task: Task) => ({
  CompletedDate: task.completedDate,
  Description: task.description || '',
  Notes: task.notes || '',
  Progress: task.progress,
  StatusID: task.statusID,
  TaskID: task.tarVEXId,
});
