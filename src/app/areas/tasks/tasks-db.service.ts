import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { TIME_STAMP, formatDate, readDate } from '../../base/basics/dates';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { Column, Condition } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { TimesheetEmployeesService } from '../company/timesheet-employees.service';
import { Task, UploadStatus, editedFieldsOf } from './task';

const IS_UNSENT: Condition = {
  where: "uploadStatus <> 'noChanges'",
  value: [],
  test: ({ uploadStatus }) => uploadStatus !== 'noChanges',
};

/** Finds the tasks of a job or quote. The type counts, too, because a job and a quote may share a number. */
const ofProject = (projectID: number, isQuote: boolean) => ({
  filters: { projectID },
  whereClauseCond: [
    {
      where: "IFNULL(json_extract(record, '$.projectType'), 0) = ?",
      value: [Number(isQuote)],
      test: ({ projectType }: ServerRecord) => Number(projectType) === Number(isQuote),
    },
  ],
});

const inStates = (...states: UploadStatus[]) => ({ findIn: { uploadStatus: states } });

const NAMES_SHOWN = 5;

@Injectable({ providedIn: 'root' })
export class TasksDBService extends TableService<Task> {
  private readonly timesheetEmployeesService = inject(TimesheetEmployeesService);
  private readonly translate = inject(TranslateService);

  readonly DB_KEY = 'Tasks';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'projectID', type: 'int', isIndex: true },
    { colName: 'sectionDepartmentID', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: true },
    { colName: 'uploadStatus', type: 'text', isIndex: false },
    { colName: 'lastModifiedDate', type: 'text', isIndex: false },
  ];
  /** A task is a draft while it waits to be sent, whatever its field `draft` says. */
  protected override readonly DRAFTS = IS_UNSENT;

  createObject(record: ServerRecord): Task {
    return new Task(record);
  }

  override getIsDraft(): boolean {
    return true;
  }

  /** The tasks that wait to be sent. They stay even if the server doesn't list them any more. */
  override getApiTarvexIds(): Promise<number[]> {
    return this.getTarvexIds({ whereClauseCond: [IS_UNSENT] });
  }

  getUserRelatedProjectTasks(projectID: number, isQuote: boolean): Promise<Task[]> {
    return this.get(ofProject(projectID, isQuote));
  }

  getUserRelatedCostCenterTasks(projectID: number, isQuote: boolean, sectionDepartmentID: number): Promise<Task[]> {
    const { filters, whereClauseCond } = ofProject(projectID, isQuote);
    return this.get({ filters: { ...filters, sectionDepartmentID }, whereClauseCond });
  }

  /**
   * The tasks that are to be sent. Between two passes nothing is under way, so a task that is marked as uploading was
   * interrupted.
   */
  getTasksForSync(): Promise<Task[]> {
    return this.get(inStates('needUpload', 'errorUpload', 'uploading'));
  }

  getTasksError(): Promise<Task[]> {
    return this.get(inStates('errorUpload', 'ignore'));
  }

  /** Replaces the tasks of a project by those that the server had when it was asked. */
  updateJobsTask(records: ServerRecord[], projectID: number, isQuote: boolean, askedAt: number): Promise<void> {
    const tasks = records.map(record => fromServer(Task, record));
    return this.replacePart(tasks, ofProject(projectID, isQuote), askedAt);
  }

  /**
   * Stores a technician's changes to a task for the next upload, even if a download has removed the task. Without a
   * server id, the task is found by its local id, because an upload may have given it one since.
   */
  async saveChanges(task: Task, changes: Partial<Task>): Promise<void> {
    const { id, tarVEXId } = task;
    const lastModifiedDate = formatDate(null, TIME_STAMP);
    const edited = { ...changes, draft: 1, uploadStatus: 'needUpload', syncAttempts: 0, lastModifiedDate };
    const filters: Record<string, string | number> = tarVEXId ? { tarVEXId } : { id };
    const edit = (record: Task) => Object.assign(record, edited, { known: record.known ?? editedFieldsOf(task) });
    const stored = await this.changeStored({ filters }, edit);
    if (!stored.length) await this.store(edit(this.createObject(task)), true);
  }

  /** Tasks that were given up are tried again on the day of their last change and the two days after. */
  async updateIgnoredTaskToNeedUpload(): Promise<void> {
    const now = new Date();
    const firstDay = Date.UTC(now.getUTCFullYear(), now.getUTCMonth(), now.getUTCDate() - 2);
    await this.changeStored(inStates('ignore'), task => {
      if (readDate(task.lastModifiedDate).valueOf() >= firstDay) task.uploadStatus = 'needUpload';
    });
  }

  async loadAssignedTechnicianNames(tasks: Task[], employeeId?: number): Promise<void> {
    const tarVEXId = tasks.flatMap(({ assignedEmpIDs }) => assignedEmpIDs);
    const employees = await this.timesheetEmployeesService.get({ findIn: { tarVEXId } });
    const names = new Map(employees.map(employee => [employee.tarVEXId, employee.name]));
    if (employeeId) names.set(employeeId, this.translate.instant('you'));
    for (const task of tasks) {
      const ids = [...task.assignedEmpIDs].sort((a, b) => Number(b === employeeId) - Number(a === employeeId));
      task.assignTechNames = ids.flatMap(id => names.get(id) ?? []).join(', ') || this.translate.instant('None');
    }
  }

  truncateAssignedTechnicianNames(text: string): string {
    const names = text.split(',');
    if (names.length <= NAMES_SHOWN) return text;
    const rest = names.length - NAMES_SHOWN;
    return `${names.slice(0, NAMES_SHOWN).join()}, + ${rest} ${this.translate.instant('more')}`;
  }
}
