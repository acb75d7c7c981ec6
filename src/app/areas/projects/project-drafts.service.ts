import { Injectable, inject } from '@angular/core';
import { EventService } from '../../base/basics/event.service';
import type { ApiMessage } from '../../base/queue/api-message';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { ProjectTablesService } from './project-tables.service';
import { UnsentWorkService } from './unsent-work.service';

/**
 * A job or quote stays a draft as long as changes to it wait to be sent. This service ends the draft after the last
 * one.
 */
@Injectable({ providedIn: 'root' })
export class ProjectDraftsService {
  private readonly eventService = inject(EventService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly unsentWork = inject(UnsentWorkService);

  constructor() {
    const end = (message: ApiMessage) => this.setProjectDraftFalse(message);
    inject(MessageHandlersService).register(
      [
        'schedule',
        'stock-material',
        'assets',
        'assets-test',
        'mobile-status-log',
        'audits',
        'site',
        'service-project',
        'attachment',
      ],
      { refused: end, succeeded: end },
    );
  }

  /**
   * Ends the draft while the message is still queued. If the message left the queue first, an app that stopped in
   * between would leave the project a draft for good.
   */
  private async setProjectDraftFalse({ id, projectId, messageType }: ApiMessage): Promise<void> {
    if (!projectId || !messageType || messageType === 'Activity') return;
    const table = this.projectTables.for({ isQuote: messageType === 'Quote' });
    let hasEnded = false;
    await table.changeStored({ filters: { tarVEXId: projectId } }, async project => {
      const waiting = await this.unsentWork.getProjectMessages({ projectId, messageType });
      if (!waiting.every(other => other.id === id)) return;
      hasEnded = !!project.draft;
      project.draft = false;
    });
    // Refreshes the open agenda, which would go on showing the project as a draft.
    if (hasEnded) this.eventService.publish('EVENT_SERVICE_REFRESH_AGENDA');
  }
}
