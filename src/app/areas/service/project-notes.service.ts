import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { mergeNotes } from '../../base/basics/notes';
import { ApiMessage } from '../../base/queue/api-message';
import { mayTellLater } from '../../base/queue/api-message-api.service';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { RequestOptions } from '../../base/server/api.service';
import { copyOf } from '../../base/store/copy-of';
import { Site } from '../customers/site';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';
import { TimesheetProjectsAPIService } from '../projects/timesheet-projects-api.service';

/** The field of a job or quote that holds its description, its notes, or the notes on its site. */
export type ProjectNote = 'notes' | 'jobNotes' | 'siteNotes';

/** Changes the notes that belong to a whole job or quote. */
@Injectable({ providedIn: 'root' })
export class ProjectNotesService {
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly logService = inject(LogService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly projectTables = inject(ProjectTablesService);

  constructor() {
    inject(MessageHandlersService).register(['service-project', 'site'], {
      load: (message, options) => this.keepOthersNotes(message, options),
    });
  }

  /** Fails if the text can't be queued or stored. The project then stays as it was. */
  async save(project: ProjectTS, field: ProjectNote, text: string): Promise<void> {
    const { tarVEXId } = project;
    const table = this.projectTables.for(project);
    const changes = { [field]: text, draft: true };
    await this.intake.updateAndProcessApiMessageConfs({ entityObj: this.getChanged(project, field, text) });
    // Nothing else of the stored project changes: `project` may come from a card with changes that are not saved.
    await table.changeStored({ filters: { tarVEXId: tarVEXId! } }, stored => Object.assign(stored, changes));
    Object.assign(project, changes);
  }

  /**
   * Merges what the office or a colleague has written meanwhile into the text that is sent, because it replaces the
   * text on the server.
   */
  private async keepOthersNotes(message: ApiMessage, options: RequestOptions): Promise<unknown> {
    const { companyId, tarVEXId, entityObj: changed } = message.entity!;
    const { earlierText, isQuote, hasDescriptionChanged } = changed;
    if (earlierText === undefined) return undefined;
    const field: ProjectNote = changed instanceof Site ? 'siteNotes' : hasDescriptionChanged ? 'notes' : 'jobNotes';
    try {
      const current = await this.projectsAPI.getProject(companyId, tarVEXId, !!isQuote, 'SE', !!isQuote, options);
      if (!current) return undefined;
      changed[field] = mergeNotes(changed[field], [earlierText], current[field]);
      message.mapBody();
      return message.body;
    } catch (error) {
      if (mayTellLater(error, message)) throw error;
      this.logService.err(`The server's notes of project ${tarVEXId} are unknown`, error);
      return undefined;
    }
  }

  private getChanged(project: ProjectTS, field: ProjectNote, text: string): ProjectTS | Site {
    const { tarVEXId, companyId, isQuote, siteId, [field]: earlierText } = project;
    return field === 'siteNotes'
      ? Object.assign(new Site(), {
          id: String(siteId),
          tarVEXId,
          companyId,
          isQuote,
          moduleName: 'SE',
          siteNotes: text,
          earlierText,
        })
      : Object.assign(copyOf(project), {
          [field]: text,
          earlierText,
          hasDescriptionChanged: field === 'notes',
          hasNotesChanged: field === 'jobNotes',
        });
  }
}
