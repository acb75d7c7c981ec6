import { inject } from '@angular/core';
import { ProjectDraftsService } from './services/timesheet/project-drafts.service';
import { ScheduleMessagesService } from './services/timesheet/schedule-messages.service';

/** Each area tells the queue what becomes of its messages as soon as its service is made. */
export function registerMessageHandlers(): void {
  inject(ScheduleMessagesService);
  inject(ProjectDraftsService);
}
