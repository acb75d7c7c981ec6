import { Injectable, inject } from '@angular/core';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { copyOf } from '../../base/store/copy-of';
import { Site } from '../customers/site';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectTS } from '../projects/project-ts';

/** The description, the notes and the site's notes, by their fields. */
export type ProjectNote = 'notes' | 'jobNotes' | 'siteNotes';

/** Changes what is written about a whole job or quote. */
@Injectable({ providedIn: 'root' })
export class ProjectNotesService {
  private readonly intake = inject(ApiMessageIntakeService);
  private readonly projectTables = inject(ProjectTablesService);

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

  private getChanged(project: ProjectTS, field: ProjectNote, text: string): ProjectTS | Site {
    const { tarVEXId, companyId, isQuote, siteId } = project;
    return field === 'siteNotes'
      ? Object.assign(new Site(), {
          id: String(siteId),
          tarVEXId,
          companyId,
          isQuote,
          moduleName: 'SE',
          siteNotes: text,
        })
      : Object.assign(copyOf(project), {
          [field]: text,
          hasDescriptionChanged: field === 'notes',
          hasNotesChanged: field === 'jobNotes',
        });
  }
}
