import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { formatDate, readDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { LogService } from '../../base/basics/log.service';
import { ApiMessageService } from '../../base/queue/api-message.service';
import { UserService } from '../../base/server/user.service';
import { ProjectsService } from './project.service';
import { SalesProject } from './sales-project';

/** A job or quote whose changes the server doesn't have yet. */
export interface Draft {
  id: string;
  project: SalesProject;
  customerName: string;
  address: string;
  /** The translated word for "Job" or "Quote". */
  type: string;
  tarVEXId: number;
  /** The times of the first planned visit (HH:mm). Both are empty if there is none. */
  startTime: string;
  endTime: string;
  createdOffline: boolean;
  /** The last change in three formats: the day to sort by, the day to show, and the day with the time. */
  sortDate: string;
  date: string;
  modified: string;
}

const DAY = 'Do MMMM YYYY';

/**
 * Lists the drafts, and says when there are too many. Each page provides its own instance, because `draftOverLimit` is
 * about the last listing.
 */
@Injectable()
export class DraftsService {
  private readonly apiMessageService = inject(ApiMessageService);
  private readonly eventService = inject(EventService);
  private readonly logService = inject(LogService);
  private readonly projectsService = inject(ProjectsService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  readonly MAX_LIMIT = 50;
  /** The numbers of drafts at which the technician is warned that the limit is near. */
  readonly CRITICAL_QTY_LIST = [40, 45];

  draftOverLimit = false;

  /** Returns the drafts that were changed last, newest first and no more than `MAX_LIMIT`. */
  async get(): Promise<Draft[]> {
    const format = await this.userService.getTimeFormat();
    const drafts = await this.projectsService.get({ filters: { draft: true } });
    const changedAt = ({ lastModifiedDate }: SalesProject) => readDate(lastModifiedDate).valueOf();
    const listed = drafts.sort((a, b) => changedAt(b) - changedAt(a)).slice(0, this.MAX_LIMIT);
    this.draftOverLimit = listed.length >= this.MAX_LIMIT;
    return listed.map(project => this.createDraft(project, format));
  }

  async deleteDraft({ project }: Draft): Promise<void> {
    await this.projectsService.delete({ filters: { id: project.id, draft: true } });
    await this.apiMessageService
      .deleteProjectMessages(project)
      .catch(error => this.logService.err('deleteDraft()', error));
    this.eventService.publish('EVENT_PROJECT_MODIFIED');
  }

  private createDraft(project: SalesProject, timeFormat: string): Draft {
    const { id, tarVEXId, lastModifiedDate } = project;
    const block = project.schedules[0]?.scheduleBlocks[0];
    const timeOf = (value?: string) => (value ? formatDate(value, 'HH:mm') : '');
    return {
      id,
      project,
      tarVEXId,
      customerName: project.customerDetails?.getFullName() ?? '',
      address: project.siteDetails?.addressDetails.getFullAddress() ?? '',
      type: this.translate.instant(project.isQuote ? 'Quote' : 'Job'),
      startTime: timeOf(block?.startTime),
      endTime: timeOf(block?.endTime),
      createdOffline: !(tarVEXId > 0),
      sortDate: formatDate(lastModifiedDate),
      date: formatDate(lastModifiedDate, DAY),
      modified: formatDate(lastModifiedDate, `${DAY} ${timeFormat}`),
    };
  }
}
