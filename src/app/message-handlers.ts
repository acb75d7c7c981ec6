import { inject } from '@angular/core';
import { AssetMessagesService } from './services/assets/asset-messages.service';
import { AttachmentMessagesService } from './services/attachments/attachment-messages.service';
import { ProjectAttachmentMessagesService } from './services/attachments/project-attachment-messages.service';
import { TasksAPIService } from './services/tasks/tasks-api.service';
import { ProjectDraftsService } from './services/timesheet/project-drafts.service';
import { ScheduleMessagesService } from './services/timesheet/schedule-messages.service';

/** Each area tells the queue what becomes of its messages as soon as its service is made. */
export function registerMessageHandlers(): void {
  inject(AttachmentMessagesService);
  inject(ProjectAttachmentMessagesService);
  inject(TasksAPIService);
  inject(ScheduleMessagesService);
  inject(AssetMessagesService);
  inject(ProjectDraftsService);
}
