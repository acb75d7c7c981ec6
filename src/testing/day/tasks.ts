import { TestBed } from '@angular/core/testing';
import fc from 'fast-check';
import { SAM } from '../../../dev/tenant/sample/company';
import type { State } from '../../../dev/tenant/sample/sample';
import { Task } from '../../app/areas/tasks/task';
import { TasksDBService } from '../../app/areas/tasks/tasks-db.service';
import { TIME_STAMP, formatDate } from '../../app/base/basics/dates';
import { Deeds, TODAY, aJob, deed } from './deeds';

/** Tasks on jobs, each with the last note that the technician has written on it. */
export class Tasks implements Deeds {
  private readonly notes = new Map<string, string>();
  private count = 0;

  readonly all = {
    'make task': deed([aJob], async job => {
      const task = Object.assign(new Task(), this.change(), {
        projectID: job,
        projectType: 0,
        subject: 'Order a valve',
        startDate: TODAY,
        dueDate: TODAY,
        statusID: 2,
        assignedEmpIDs: [SAM],
      });
      await this.table.store(task, true);
      this.notes.set(task.id, task.notes);
    }),
    'change task': deed([fc.nat(2)], async which => {
      const id = [...this.notes.keys()].at(which) ?? '';
      const [task] = await this.table.changeStored({ filters: { id } }, stored => Object.assign(stored, this.change()));
      // The phone may lack the task for a while, if a download began before the server had it.
      if (task) this.notes.set(id, task.notes);
    }),
  };

  private get table(): TasksDBService {
    return TestBed.inject(TasksDBService);
  }

  private change(): Partial<Task> {
    const lastModifiedDate = formatDate(null, TIME_STAMP);
    return { notes: `${++this.count}`, uploadStatus: 'needUpload', syncAttempts: 0, draft: 1, lastModifiedDate };
  }

  async check({ tasks }: State): Promise<void> {
    const stored = await this.table.get();
    expect(stored.filter(({ uploadStatus }) => uploadStatus !== 'noChanges')).toEqual([]);
    const notes = [...this.notes.values()].sort();
    expect(tasks.flatMap(({ Notes }) => Notes || []).sort()).toEqual(notes);
    expect(stored.flatMap(task => task.notes || []).sort()).toEqual(notes);
  }
}
