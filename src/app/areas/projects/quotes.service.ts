import { Injectable } from '@angular/core';
import { ServerRecord } from '../../base/store/server-record';
import { Quote } from './quote';
import { AssetId, TimesheetProjectsService } from './timesheet-projects.service';

/** The quotes that technicians work on in Timesheet and Service. Those of Sales are in `ProjectsService`. */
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

  updateServiceQuote(quote: Quote): Promise<Quote | undefined> {
    return this.downloadAndStore(quote);
  }
}
