import { Injectable, inject } from '@angular/core';
import { LogService } from '../../base/basics/log.service';
import { ProjectTS } from '../projects/project-ts';
import { QuotesService } from '../projects/quotes.service';

@Injectable({ providedIn: 'root' })
export class TimeTravelUtilService {
  private readonly logService = inject(LogService);
  private readonly quotesService = inject(QuotesService);

  /** Whether a job was made of a quote, and its schedule still names a cost centre of the quote. */
  async isCostcentreMismatched(
    project: ProjectTS,
    scheduleProjectId: number | null | undefined,
    costCenterId: number | null,
  ): Promise<boolean> {
    const isOf = (owner: ProjectTS) => !!owner.getCostCenterById(costCenterId);
    if (!scheduleProjectId || project.isQuote || isOf(project)) return false;
    const quote = await this.quotesService.getBytarVEXId(scheduleProjectId);
    const isMismatched = !!quote && isOf(quote);
    this.logService.log('[TimeTravelService] isCostcentreMismatched()', null, {
      projectId: project.tarVEXId,
      scheduleProjectId,
      costCenterId,
      isMismatched,
    });
    return isMismatched;
  }
}
