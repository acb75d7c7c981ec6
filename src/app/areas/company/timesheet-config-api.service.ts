import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { TimesheetConfig } from './timesheet-config';
import { TimesheetConfigService } from './timesheet-config.service';

@Injectable({ providedIn: 'root' })
export class TimesheetConfigAPIService {
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);

  downloadTimesheetConfig(checkLocalData: boolean): Promise<unknown> {
    return this.assignedDataAPIService.storeAssignedData({
      type: 'timesheetConfig',
      model: TimesheetConfig,
      table: this.timesheetConfigService,
      checkLocalData,
      scope: this.api.COMPANY_SHARED_DEFAULTS,
      query: { module: 'CM' },
    });
  }
}
