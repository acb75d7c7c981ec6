import { Task } from '../../tasks/task';
import { PatchMessage } from '../api-message';
import { entityOf } from '../message-entity';

class TaskEntity extends entityOf('tasks', Task) {
  override getURL(withId: boolean): string {
    return `/tasks/${withId ? this.tarVEXId : ''}?module=SE`;
  }
}

/** Of older apps: tasks go their own way today. */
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
