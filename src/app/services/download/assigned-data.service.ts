import { Injectable, inject } from '@angular/core';
import { StandardResponse } from '../server/standard-response';
import { UserService } from '../server/user.service';
import { NumbersService } from '../shell/numbers.service';
import { LastRefreshDateService } from './last-refresh-date.service';
import { DownloadFlags, SetupDownloadService } from './setup-download.service';

interface Module {
  flag: keyof DownloadFlags;
  setRefreshDate: () => Promise<void>;
}

/** Brings onto the device what the modules need offline. Their downloads are still to come. */
@Injectable({ providedIn: 'root' })
export class AssignedDataService {
  private readonly dates = inject(LastRefreshDateService);
  private readonly numbersService = inject(NumbersService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly userService = inject(UserService);

  private readonly sales: Module = {
    flag: 'isSalesDownloaded',
    setRefreshDate: () => this.dates.setSaleRefreshDate(),
  };
  private readonly timesheet: Module = {
    flag: 'isTimesheetDownloaded',
    setRefreshDate: () => this.dates.setTimesheetRefreshDate(),
  };
  private readonly service: Module = {
    flag: 'isServiceDownloaded',
    setRefreshDate: async () => {
      await this.dates.setServiceRefreshDate();
      await this.dates.setServiceFullSyncDate();
    },
  };
  private readonly assets: Module = {
    flag: 'isAssetsDataDownloaded',
    setRefreshDate: () => this.dates.setAssetsRefreshDate(),
  };
  private readonly stock: Module = {
    flag: 'isStockDataDownloaded',
    setRefreshDate: () => this.dates.setStockRefreshDate(),
  };

  /** What the user's default module needs and the device doesn't hold yet. */
  async downloadAssignedData(): Promise<StandardResponse> {
    const downloaded = { ...(await this.setupDownloadService.get()) };
    for (const { flag, setRefreshDate } of await this.getNeededModules()) {
      if (downloaded[flag]) continue;
      await setRefreshDate();
      downloaded[flag] = true;
    }
    await this.setupDownloadService.update(downloaded);
    await this.numbersService.loadCountryCurrencies();
    return { success: true, message: '' };
  }

  private async getNeededModules(): Promise<Module[]> {
    const user = await this.userService.getDefaultSettings();
    if (user.isDefaultTimesheet) return [this.timesheet];
    if (user.isDefaultService) return [this.sales, this.timesheet, this.service, this.assets];
    return [user.isDefaultSales ? this.sales : this.stock];
  }
}
