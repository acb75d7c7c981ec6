/*
 * Starts the download of the audits and hands the answers to `AuditSaveApiDataService`, which
 * spreads them over the audit tables.
 */
import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { AuditSaveApiDataService } from './audit-save-api-data.service';

@Injectable({ providedIn: 'root' })
export class AuditsApiService {
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly auditSaveApiDataService = inject(AuditSaveApiDataService);

  /**
   * The function also carries the names of the tables it fills, readable without a call. They are
   * read at once, so the injected fields must stand above.
   */
  readonly downloadAudits = Object.assign(
    (checkLocalData: boolean): Promise<unknown> =>
      this.assignedDataAPIService.storeAssignedData({
        type: 'audits',
        scope: this.api.COMPANY_SHARED_DEFAULTS,
        table: this.auditSaveApiDataService,
        checkLocalData,
        query: { module: 'SE' },
      }),
    { table: this.auditSaveApiDataService.tableNames },
  );
}
