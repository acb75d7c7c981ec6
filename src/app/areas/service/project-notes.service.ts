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

/** The description, the notes and the site's notes, by their fields. */
export type ProjectNote = 'notes' | 'jobNotes' | 'siteNotes';

/** Changes what is written about a whole job or quote. */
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

  /** Rejects where it can't be stored or queued; the project then stays as it was. */
  async save(project: ProjectTS, field: ProjectNote, text: string): Promise<void> {
    const { tarVEXId } = project;
    const table = this.projectTables.for(project);
    const changes = { [field]: text, draft: true };
    await this.intake.updateAndProcessApiMessageConfs({ entityObj: this.getChanged(project, field, text) });
    // Of the stored one nothing else: the project may come from a card with edits that are not saved.
    await table.changeStored({ filters: { tarVEXId: tarVEXId! } }, stored => Object.assign(stored, changes));
    Object.assign(project, changes);
  }

  /** The text takes the place of what the server has, and the office or a colleague may have written there meanwhile. */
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
