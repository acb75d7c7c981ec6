import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { NetworkService } from '../../base/device/network.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { Notification } from './notification';

@Injectable({ providedIn: 'root' })
export class NotificationsAPIService {
  private readonly api = inject(APIService);
  private readonly networkService = inject(NetworkService);
  private readonly userService = inject(UserService);

  /** Today's notifications. If they can't be had, tells the technician that he must be online, and throws. */
  async downloadNotifications(): Promise<Notification[]> {
    try {
      if (!(await firstValueFrom(this.networkService.isOnline$))) throw new Error('There is no network');
      const user = await this.userService.get();
      const { employeeId, defaultCompany } = user!;
      const route = `companies/${defaultCompany.id}/notifications/?employeeID=${employeeId}&module=CM`;
      return (await this.api.get<Notification[] | null>(route)) ?? [];
    } catch (error) {
      void this.networkService.showOfflineToast();
      throw error;
    }
  }
}
