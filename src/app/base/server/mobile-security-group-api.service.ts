import { Injectable, inject } from '@angular/core';
import { LogService } from '../basics/log.service';
import { fromServer } from '../store/from-server';
import { ServerRecord } from '../store/server-record';
import { APIService } from './api.service';
import { AssignedDataAPIService } from './assigned-data-api.service';
import { MobileSecurityGroup } from './mobile-security-group';
import { MobileSecurityGroupDBService } from './mobile-security-group-db.service';
import { UserService } from './user.service';

@Injectable({ providedIn: 'root' })
export class MobileSecurityGroupAPIService {
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly groups = inject(MobileSecurityGroupDBService);
  private readonly log = inject(LogService);
  private readonly userService = inject(UserService);

  downloadMobileSecurityGroup(checkLocalData: boolean): Promise<unknown> {
    return this.assignedDataAPIService.storeAssignedData({
      type: 'setup/securitygroup',
      model: MobileSecurityGroup,
      table: this.groups,
      checkLocalData,
      scope: this.api.COMPANY_SHARED_DEFAULTS,
      query: { module: 'CM' },
    });
  }

  /** Updates the stored group. Never fails, and gives no warning when offline: the stored group then stays in use. */
  async downloadMobileSecurityGroupById(groupId: number): Promise<void> {
    try {
      const companyId = (await this.userService.getDefaultCompanyID()) ?? 0;
      const route = `companies/${companyId}/setup/securitygroup/${groupId}`;
      const [record] = await this.api.get<ServerRecord[]>(route, { skipOfflineAlert: true });
      if (!record) return;
      await this.groups.updateOrInsertBulkWithTarvexId([fromServer(MobileSecurityGroup, record)]);
    } catch (error) {
      this.log.err('downloadMobileSecurityGroupById() is failed', error);
    }
  }
}
