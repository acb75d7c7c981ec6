import { Injectable, inject } from '@angular/core';
import type { RefresherCustomEvent } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ProjectsService } from '../../areas/sales/project.service';
import { Agenda, salesAgendaOf } from '../../areas/sales/sales-agenda';
import { SalesProject } from '../../areas/sales/sales-project';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { NetworkService } from '../../base/device/network.service';
import { ConfigService } from '../../base/server/config.service';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserAPIService } from '../../base/server/user-api.service';
import { UserService } from '../../base/server/user.service';
import { AssignedDataService, ModuleName } from './assigned-data.service';

/** An agenda page. */
export interface RefreshedPage {
  isRefreshing: boolean;
  /** Whether the page reloads at each change of its data. It doesn't during a refresh, which changes all of it. */
  getAgendaFromEvents: boolean;
  setTodaysDate?(): void;
  getAgenda(): unknown;
}

interface RefreshOptions {
  /** The pull-down that started the refresh. */
  refresher?: RefresherCustomEvent;
  /** False if the module is not on the device yet. */
  checkLocalData?: boolean;
  /**
   * Whether the page shows another week than the current one. The page then loads its agenda and closes the loader
   * itself.
   */
  isOutsideCurrentWeek?: boolean;
}

/** Refreshes the agenda pages, and lists what the sales agenda shows. */
@Injectable({ providedIn: 'root' })
export class AgendaService {
  private readonly assignedDataService = inject(AssignedDataService);
  private readonly configService = inject(ConfigService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly projectsService = inject(ProjectsService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly translate = inject(TranslateService);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  /** False if the refresh failed: the technician has been told why. Offline it is true, because nothing was tried. */
  async doRefresh(page: RefreshedPage, moduleName: ModuleName, options: RefreshOptions = {}): Promise<boolean> {
    const { refresher, checkLocalData = true, isOutsideCurrentWeek = false } = options;
    void this.logService.init(this.logService.getLoggingConfig());
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    let isRefreshed = true;
    if (isOnline) {
      page.isRefreshing = true;
      page.getAgendaFromEvents = false;
      if (moduleName === 'Sales') page.setTodaysDate?.();
      isRefreshed = await this.download(moduleName, checkLocalData);
      if (isRefreshed && !isOutsideCurrentWeek) void page.getAgenda();
    } else {
      void this.networkService.showOfflineToast();
    }

    page.getAgendaFromEvents = true;
    page.isRefreshing = false;
    void refresher?.target.complete();
    if (!isOnline || !isRefreshed || !isOutsideCurrentWeek) await this.loadingService.dismiss();
    return isRefreshed;
  }

  /** The sales agenda, made of the given jobs and quotes, or else of all. */
  async getAgendaItems(projects?: SalesProject[]): Promise<Agenda> {
    const { general } = await this.securityGroupService.getUserSecurityGroup();
    const hasSeveralCompanies = await this.configService.getIsMultipleComapniesAssigned();
    return salesAgendaOf(
      projects ?? (await this.projectsService.get()),
      general.todaysAgenda ? await this.userService.getEmployeeId() : undefined,
      hasSeveralCompanies ? (await this.userService.getCompanies()).assignedCompanies : undefined,
    );
  }

  /** The texts of an agenda that has nothing to list. */
  setEmptyStates(isService: boolean) {
    return {
      headerIcon: 'calendar',
      header: this.translate.instant('You have no work scheduled, assigned or time recorded for today.'),
      messageIcon: 'add-circle',
      message: this.translate.instant(
        isService
          ? 'You can search for an existing job, or record time against an activity by tapping'
          : 'You can record time against an existing job, quote or activity by tapping',
      ),
    };
  }

  private async download(moduleName: ModuleName, checkLocalData: boolean): Promise<boolean> {
    try {
      await this.showLoadingScreen();
      await this.userAPIService.sendLanguage();
      await this.assignedDataService.downloadAssignedData(checkLocalData, moduleName);
      return true;
    } catch {
      return false;
    }
  }

  /** The page stays visible behind the loader during a refresh that nobody asked for. */
  private async showLoadingScreen(): Promise<void> {
    const cssClass = this.userService.isAutomaticBackgroundRequest ? 'clearBackdrop' : undefined;
    this.userService.isAutomaticBackgroundRequest = false;
    await this.loadingService.present({ content: this.translate.instant('Refreshing...'), cssClass });
  }
}
