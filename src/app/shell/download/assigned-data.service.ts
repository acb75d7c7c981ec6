import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { NumbersService } from '../../areas/prices/numbers.service';
import { EventService } from '../../base/basics/event.service';
import { failureText } from '../../base/basics/failure-text';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { ApiMessageErrorService } from '../../base/server/api-message-error.service';
import { AssignedDataAPIService } from '../../base/server/assigned-data-api.service';
import { ConfigAPIService } from '../../base/server/config-api.service';
import { ConfigService } from '../../base/server/config.service';
import { LastRefreshDateService } from '../../base/server/last-refresh-date.service';
import { MobileSecurityGroupAPIService } from '../../base/server/mobile-security-group-api.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { StandardResponse, standardResponse } from '../../base/server/standard-response';
import { UserAPIService } from '../../base/server/user-api.service';
import { UserService } from '../../base/server/user.service';
import { LocalStoreService } from '../../base/store/local-store.service';
import { ModuleDownload, ModuleDownloadsService } from './module-downloads.service';
import { DownloadFlags, SetupDownloadService } from './setup-download.service';

export type ModuleName = 'Timesheet' | 'Sales' | 'Service';

interface Run {
  /** True to refresh what is on the device, false to download it for the first time. */
  checkLocalData: boolean;
  /** If missing, the run downloads what the user's default module needs and the device doesn't hold yet. */
  moduleName?: ModuleName;
  logouts: number;
}

/** Brings onto the device what the modules need offline. Whoever starts it shows the loader, and closes it afterwards. */
@Injectable({ providedIn: 'root' })
export class AssignedDataService {
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly configAPIService = inject(ConfigAPIService);
  private readonly configService = inject(ConfigService);
  private readonly dates = inject(LastRefreshDateService);
  private readonly errors = inject(ApiMessageErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly localStore = inject(LocalStoreService);
  private readonly log = inject(LogService);
  private readonly modules = inject(ModuleDownloadsService);
  private readonly navController = inject(NavController);
  private readonly numbersService = inject(NumbersService);
  private readonly securityGroupAPIService = inject(MobileSecurityGroupAPIService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly translate = inject(TranslateService);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  private lastAsked?: { what: string; result: Promise<StandardResponse> };
  private run?: Run;

  constructor() {
    inject(EventService).events.EVENT_PAGE_COUNTER.subscribe(({ type, counter }) => this.updateLoader(type, counter));
  }

  /** One download waits for the other. A second call for the same one gets the result of the first. */
  downloadAssignedData(checkLocalData = false, moduleName?: ModuleName): Promise<StandardResponse> {
    const run = { checkLocalData, moduleName, logouts: this.userService.logouts };
    const what = JSON.stringify(run);
    if (this.lastAsked?.what === what) return this.lastAsked.result;

    const before = this.lastAsked?.result.catch(() => undefined);
    const asked = { what, result: Promise.resolve(before).then(() => this.download(run)) };
    this.lastAsked = asked;
    return asked.result.finally(() => {
      if (this.lastAsked === asked) this.lastAsked = undefined;
    });
  }

  /** Tells the technician why the download fails. If his session has expired, the logout that follows does so. */
  private async download(run: Run): Promise<StandardResponse> {
    this.log.log(`downloadAssignedData() is called ${run.moduleName ?? ''}`);
    this.run = run;
    try {
      this.checkLogin(run);
      if (run.moduleName) await this.updateMobileSecurityGroup(run);
      this.checkLogin(run);
      // The settings name the companies to ask. They are missing if the menu opens a module before a default module was
      // chosen.
      if (run.checkLocalData || (run.moduleName && !(await this.configService.get()))) await this.updateUser();
      await this.downloadModules(run);
      void this.numbersService.loadCountryCurrencies();
      if (run.moduleName && !(await this.userService.getDefaultModule())) await this.chooseDefaultModule();
      return { success: true, message: '' };
    } catch (error) {
      const message = failureText(error);
      if (!this.errors.isExpiredSession(error)) {
        await this.loadingService.dismiss();
        this.errors.tell(message);
      }
      throw { ...standardResponse(), message };
    } finally {
      this.run = undefined;
    }
  }

  private async updateMobileSecurityGroup({ checkLocalData }: Run): Promise<void> {
    void this.loadingService.updateContentOrPresent(this.translate.instant('Updating Mobile Security Group'));
    await this.securityGroupAPIService.downloadMobileSecurityGroup(checkLocalData);
    void this.securityGroupService.loadUserSecurityGroup();
  }

  private async updateUser(): Promise<void> {
    this.updateLoader(this.translate.instant('User'));
    await this.userAPIService.updateCurrentUser();
    await this.configAPIService.updateConfig();
  }

  private async downloadModules(run: Run): Promise<void> {
    const downloaded = { ...(await this.setupDownloadService.get()) };
    for (const module of await this.getModules(run, downloaded)) {
      await this.downloadModule(module, run, downloaded);
      downloaded[module.flag] = true;
    }
    this.checkLogin(run);
    await this.setupDownloadService.update(downloaded);
  }

  private async getModules({ checkLocalData, moduleName }: Run, downloaded: DownloadFlags): Promise<ModuleDownload[]> {
    const { timesheet, sales, service, assets, stock } = this.modules;
    switch (moduleName) {
      case 'Timesheet':
        return [timesheet];
      case 'Sales':
        return [sales];
      case 'Service':
        return [timesheet, ...(checkLocalData || !downloaded.isSalesDownloaded ? [sales] : []), service, assets];
    }
    const user = await this.userService.getDefaultSettings();
    const isMissing = ({ flag }: ModuleDownload) => !downloaded[flag];
    if (user.isDefaultTimesheet) return [timesheet].filter(isMissing);
    if (user.isDefaultService) return [sales, timesheet, service, assets].filter(isMissing);
    return [user.isDefaultSales ? sales : stock].filter(isMissing);
  }

  private async downloadModule(module: ModuleDownload, run: Run, downloaded: DownloadFlags): Promise<void> {
    const { downloadImages } = await this.userService.getDownloadImages();
    const { failures } = this.assignedDataAPIService;
    const began = this.dates.getTimeStamp();
    const { checkLocalData } = run;
    try {
      // The download replaces what the device holds, so the date of the last refresh is no longer true.
      if (!checkLocalData && (await this.dates.getLastRefreshDate())) await module.setRefreshDate(null);
      for (const step of module.steps) {
        if (step.hasImages && !downloadImages) continue;
        this.checkLogin(run);
        this.updateLoader(this.translate.instant(step.label));
        await step.download(step.checkLocalData ?? checkLocalData);
      }
      this.checkLogin(run);
      // After a failed request the date stays, so that the next refresh brings what is missing. `update` makes sure
      // that there is a record of dates, without which nobody counts as logged in.
      if (failures !== this.assignedDataAPIService.failures) return await this.dates.update({});
      await module.setRefreshDate(began);
      // Remembers whether all items now have their images. If not, the next refresh with images asks for all items, and
      // not only for those that have changed.
      if (module === this.modules.sales) await this.userService.update({ prevDownloadImages: downloadImages });
    } catch (error) {
      this.log.err(`The download of a module failed: ${module.flag}`, error);
      if (!checkLocalData && !downloaded[module.flag]) await this.clear(module);
      throw error;
    }
  }

  /** Takes back what a failed first download has brought. Work that waits to be sent stays. */
  private async clear({ steps }: ModuleDownload): Promise<void> {
    const tables = steps.flatMap(({ download }) => download.table ?? []);
    await this.localStore
      .clearOnly(tables)
      .catch(error => this.log.err('Half a download could not be taken back.', error));
  }

  /** Ends the run after a logout: that has emptied the tables, and nothing may come into them before the next login. */
  private checkLogin({ logouts }: Run): void {
    if (this.userService.logouts !== logouts) throw this.errors.apiErrorCodes.INVALID_REFRESH_TOKEN;
  }

  private async chooseDefaultModule(): Promise<void> {
    await this.userService.update({ currentModule: '' });
    await this.navController.navigateForward('/default-module-selection');
  }

  /** Shows what `downloadAssignedData` is doing. Other downloads show nothing: nobody would close their loader. */
  private updateLoader(itemName: string, counter?: string): void {
    if (this.run) void this.loadingService.updateContentOrPresent(this.progressOf(this.run, itemName, counter));
  }

  private progressOf({ checkLocalData }: Run, itemName: string, counter?: string): string {
    if (counter === 'saving') return this.translate.instant('Saving {{itemName}} for use offline.', { itemName });
    if (!counter)
      return this.translate.instant(checkLocalData ? 'Updating {{itemName}}...' : 'Getting {{itemName}} ready...', {
        itemName,
      });
    return this.translate.instant(
      checkLocalData ? 'Updating {{itemName}}: package {{counter}}' : 'Downloading {{itemName}}: Package {{counter}}',
      { itemName, counter },
    );
  }
}
