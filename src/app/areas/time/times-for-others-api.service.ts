import { Injectable, inject } from '@angular/core';
import { APIService, RequestOptions } from '../../base/server/api.service';
import { ServerRecord } from '../../base/store/server-record';
import { ProjectTS } from '../projects/project-ts';
import { Schedule } from './schedule';

/** What others have recorded on a cost centre on one day, and their notes there: only the server knows. */
@Injectable({ providedIn: 'root' })
export class TimesForOthersAPIService {
  private readonly api = inject(APIService);

  read(
    { companyId, tarVEXId, isQuote }: Pick<ProjectTS, 'companyId' | 'tarVEXId' | 'isQuote'>,
    { date, associatedId }: Schedule,
    module: string | undefined,
    options?: RequestOptions,
  ): Promise<{ TechnicianSchedules?: ServerRecord[] } | null> {
    return this.api.get(
      `companies/${companyId}/otherTechniciansTimes/?module=${module}&projectID=${tarVEXId}&date=${date}` +
        `&costcentreID=${associatedId}&isQuote=${isQuote}`,
      options,
    );
  }
}
