import { Injectable, inject } from '@angular/core';
import { APIService } from '../../base/server/api.service';
import { CommonService } from '../../base/server/common.service';
import { UserService } from '../../base/server/user.service';

interface NotificationDevice {
  employeeId: number;
  /** The push service knows this device by its token. */
  token: string;
}

const RETRY_INTERVAL = 10_000;
/** These requests run in the background, so they don't tell the technician that he is offline. */
const SILENT = { skipOfflineAlert: true };

/** Tells the tenant server on which devices an employee gets notifications. */
@Injectable({ providedIn: 'root' })
export class NotificationDeviceAPIService {
  private readonly api = inject(APIService);
  private readonly commonService = inject(CommonService);
  private readonly userService = inject(UserService);

  async registerDeviceToken(device: NotificationDevice, attemptsLeft = 5): Promise<void> {
    const { logouts } = this.userService;
    const { employeeId: EmployeeID, token: Token } = device;
    try {
      await this.api.post(await this.getRoute('registerDevice'), { EmployeeID, Token }, SILENT);
    } catch (error) {
      if (attemptsLeft <= 0) throw error;
      await this.commonService.sleep(RETRY_INTERVAL);
      // No further try after a logout: somebody else may have logged in, and would get this employee's notifications.
      if (this.userService.logouts !== logouts) throw error;
      await this.registerDeviceToken(device, attemptsLeft - 1);
    }
  }

  async updateDeviceToken(device: NotificationDevice & { oldToken: string }): Promise<void> {
    const { employeeId: EmployeeID, token: NewToken, oldToken: OldToken } = device;
    const route = await this.getRoute('registerDevice/multiple');
    await this.api.patch(route, { EmployeeID, OldToken, NewToken }, SILENT);
  }

  private async getRoute(resource: string): Promise<string> {
    const companyId = (await this.userService.getDefaultCompanyID()) ?? 0;
    return `companies/${companyId}/${resource}/?module=CM`;
  }
}
