import { Injectable, inject } from '@angular/core';
import { ApiMessage } from '../../base/queue/api-message';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { ServerRecord } from '../../base/store/server-record';
import { JobsService } from '../projects/jobs.service';
import { ProjectAudit, ProjectTS } from '../projects/project-ts';
import { QuotesService } from '../projects/quotes.service';
import { TimesheetProjectsService } from '../projects/timesheet-projects.service';

/** An audit whose upload was given up is to be done again. */
@Injectable({ providedIn: 'root' })
export class AuditMessagesService {
  private readonly jobsService = inject(JobsService);
  private readonly quotesService = inject(QuotesService);

  constructor() {
    inject(MessageHandlersService).register(['audits'], { refused: message => this.forget(message) });
  }

  private async forget({ entity }: ApiMessage): Promise<void> {
    const { tarVEXId, isQuote, costCenterId, auditComplitionData } = entity!.entityObj;
    const isGivenUp = ({ auditId, beforeAfter, date, departmentSectionID }: ProjectAudit) =>
      departmentSectionID === costCenterId &&
      auditComplitionData.some(
        ({ Categories, BeforeAfter, Date }: ServerRecord) =>
          Categories.includes(auditId) && BeforeAfter === beforeAfter && Date === date,
      );
    const change = (project: ProjectTS) =>
      (project.auditCompletions = project.auditCompletions.filter(audit => !isGivenUp(audit)));
    const table: TimesheetProjectsService<ProjectTS> = isQuote ? this.quotesService : this.jobsService;
    await table.changeStored({ filters: { tarVEXId } }, change);
    if (table.projectInfo?.tarVEXId === tarVEXId) change(table.projectInfo!);
  }
}
