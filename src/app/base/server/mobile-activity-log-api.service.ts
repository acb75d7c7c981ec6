import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { LogService } from '../basics/log.service';
import { NetworkService } from '../device/network.service';
import { APIService } from './api.service';
import { CommonService } from './common.service';
import { ModuleCode } from './user';
import { UserService } from './user.service';

type Activity = 'create_site' | 'create_customer' | 'create_job' | 'create_quote' | 'create_asset';

const MOBILE_ACTIVITY_LOG_SUPPORTED_API_VERSION = '17.0';

@Injectable({ providedIn: 'root' })
export class MobileActivityLogAPIService {
  private readonly api = inject(APIService);
  private readonly commonService = inject(CommonService);
  private readonly log = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly userService = inject(UserService);

  /** Tells the office what was created on the device. It never fails, so nobody has to wait for it. */
  async submitMobileActivityLog(action: Activity, module: ModuleCode = 'SE'): Promise<void> {
    try {
      if (!(await firstValueFrom(this.networkService.isOnline$))) return;
      if (!(await this.commonService.isMobileAPIVersionGTE(MOBILE_ACTIVITY_LOG_SUPPORTED_API_VERSION))) return;
      const companyId = (await this.userService.getDefaultCompanyID()) ?? 0;
      await this.api.post(`companies/${companyId}/mobileActivityLogs/`, { action, module });
    } catch (error) {
      this.log.err('error in POST API Mobile Activity Logs', error);
    }
  }
}
