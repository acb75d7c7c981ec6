import { PatchMessage } from '../../base/queue/api-message';
import { entityOf } from '../../base/queue/message-entity';
import { Task } from './task';

class TaskEntity extends entityOf('tasks', Task) {
  override getURL(withId: boolean): string {
    return `/tasks/${withId ? this.tarVEXId : ''}?module=SE`;
  }
}

/** A changed task as the queue would send it. Nothing queues one: `TasksAPIService` sends tasks itself. */
export class TaskPatchMessage extends PatchMessage(TaskEntity) {
  override bodyOf({ tarVEXId, statusID, description, notes, progress, completedDate }: Task): object {
    return {
      TaskID: tarVEXId,
      StatusID: statusID,
      Description: description,
      Notes: notes,
      Progress: progress,
      CompletedDate: completedDate,
    };
  }
}
