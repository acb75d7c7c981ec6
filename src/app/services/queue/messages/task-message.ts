import { Task } from '../../tasks/task';
import { PatchMessage } from '../api-message';
import { MessageConfiguration } from '../message-configuration';
import { entityOf } from '../message-entity';

export class TaskEntity extends entityOf('tasks', Task) {
  override take(configuration: MessageConfiguration): void {
    super.take(configuration);
    this.companyId = this.entityObj['companyID'] ?? 0;
  }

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
