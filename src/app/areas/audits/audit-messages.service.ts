import { Injectable, inject } from '@angular/core';
import { ApiMessage } from '../../base/queue/api-message';
import { MessageHandlersService } from '../../base/queue/message-handlers.service';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectTablesService } from '../projects/project-tables.service';
import { ProjectAudit, ProjectTS } from '../projects/project-ts';

/** Makes an audit count as not done when its upload is given up. */
@Injectable({ providedIn: 'root' })
export class AuditMessagesService {
  private readonly projectTables = inject(ProjectTablesService);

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
    const table = this.projectTables.for({ isQuote });
    await table.changeStored({ filters: { tarVEXId } }, change);
    if (table.projectInfo?.tarVEXId === tarVEXId) change(table.projectInfo!);
  }
}
