import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Quote } from './quote';
import { ProjectTS } from './project-ts';
import { AssetId, TimesheetProjectsService } from './timesheet-projects.service';

@Injectable({ providedIn: 'root' })
export class QuotesService extends TimesheetProjectsService<Quote> {
  readonly DB_KEY = 'Quotes-TimeSheet';
  protected readonly PROJECT_TYPE = 'Quote';

  createObject(record: ServerRecord): Quote {
    return new Quote(record);
  }

  updateQuoteAssetsID({ projectId }: { projectId: number }, ids: AssetId[]): Promise<void> {
    return this.updateStoredAssetsID(projectId, ids);
  }

  /** Takes over the sections and prices of the server, and keeps what was done here. Gives the quote as it is then. */
  async updateSections(quote: ProjectTS): Promise<ProjectTS> {
    const { tarVEXId, sections, projectMembership, totals, closed, orderNo } = quote;
    const [changed] = await this.changeStored({ filters: { tarVEXId: tarVEXId! } }, stored => {
      for (const costCenter of quote.getCostCenters()) {
        const { assets, mobileStatusLogs } = stored.getCostCenterById(costCenter.tarVEXId) ?? costCenter;
        Object.assign(costCenter, { assets, mobileStatusLogs });
      }
      Object.assign(stored, { sections, projectMembership, totals, closed, orderNo });
    });
    return changed ?? quote;
  }

  updateServiceQuote(quote: Quote): Promise<Quote | undefined> {
    return this.downloadAndStore(quote);
  }
}
