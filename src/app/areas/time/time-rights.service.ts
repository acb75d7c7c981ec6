import { Injectable, inject } from '@angular/core';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { TimesheetConfigService } from '../company/timesheet-config.service';

export interface TimeRights {
  chooseRate: boolean;
  /** Whether the technician may submit his own time for others who worked along. */
  duplicate: boolean;
  /** Whether the technician may enter and correct the time of others on "Edit times". */
  recordForOthers: boolean;
}

/** What a technician may do besides entering his own time. His company and his security group decide it. */
@Injectable({ providedIn: 'root' })
export class TimeRightsService {
  private readonly configService = inject(TimesheetConfigService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);

  async getRights(companyId: number | null): Promise<TimeRights> {
    const { general, timesheet } = await this.securityGroupService.getUserSecurityGroup();
    const hasRates = await this.configService.getAllowOverTimeByCompanyId(companyId);
    const hasOthers = await this.configService.isAllowAddingTimeForOtherTechnicians(companyId);
    return {
      chooseRate: !!hasRates && !!general.employeeScheduleRates,
      duplicate: !!timesheet.duplicateTimeOtherTechnicanContractorPlant,
      recordForOthers: !!hasOthers && !!general.allowAddingTimesForOtherTechnicians,
    };
  }
}
