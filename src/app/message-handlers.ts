/*
 * Creates the message handlers purely for the effect of their constructors, so the instances that
 * `inject` returns are dropped. It must be called in an injection context, such as a constructor
 * or an app initializer, because `inject` throws anywhere else. If one constructor throws, the
 * services after it aren't created by this call.
 */
import { inject } from '@angular/core';
import { AssetMessagesService } from './areas/assets/asset-messages.service';
import { AssetTestMessagesService } from './areas/assets/asset-test-messages.service';
import { AttachmentMessagesService } from './areas/attachments/attachment-messages.service';
import { ProjectAttachmentMessagesService } from './areas/attachments/project-attachment-messages.service';
import { AuditMessagesService } from './areas/audits/audit-messages.service';
import { PaymentsService } from './areas/billing/payments.service';
import { ProjectDraftsService } from './areas/projects/project-drafts.service';
import { ProjectNotesService } from './areas/service/project-notes.service';
import { TasksAPIService } from './areas/tasks/tasks-api.service';
import { ClockOnOffService } from './areas/time/clock-on-off.service';
import { ScheduleMessagesService } from './areas/time/schedule-messages.service';

/**
 * Creates the services that handle the answers to messages. Each registers itself with the queue when it is created.
 */
export function registerMessageHandlers(): void {
  inject(AttachmentMessagesService);
  inject(ProjectAttachmentMessagesService);
  inject(TasksAPIService);
  inject(ScheduleMessagesService);
  // The agenda injects this service too. Without this line, it might not exist, and so not be
  // registered, until such a page opens.
  inject(ClockOnOffService);
  inject(AssetMessagesService);
  inject(AssetTestMessagesService);
  inject(AuditMessagesService);
  inject(ProjectDraftsService);
  inject(PaymentsService);
  inject(ProjectNotesService);
}
