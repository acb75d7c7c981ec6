import { Injectable, inject } from '@angular/core';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { TimesheetConfigService } from '../company/timesheet-config.service';

export interface TimeRights {
  chooseRate: boolean;
  /** Recording the own time for someone else, too. */
  duplicate: boolean;
  /** Entering the times that others worked. */
  recordForOthers: boolean;
}

/** What a technician may do besides entering his time: what his company and his security group allow. */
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
