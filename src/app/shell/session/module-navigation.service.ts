import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { LogService } from '../../base/basics/log.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { UserService } from '../../base/server/user.service';
import { StateManagementService } from '../../base/store/state-management.service';
import { SingleObjectTableService } from '../../base/store/table.service';
import { DEFAULT_MODULES, ModuleEntry } from './default-modules';
import { MenuEntry } from './side-menu.service';

/** Leads to the modules: from the side menu, and at the start of the app. */
@Injectable({ providedIn: 'root' })
export class ModuleNavigationService {
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly userService = inject(UserService);
  private readonly stateManagementService = inject(StateManagementService);
  private readonly messageSender = inject(TimeSheetAPIMessageService);
  private readonly logService = inject(LogService);

  private isPreviousPageModule = true;

  async openPage(entry: MenuEntry): Promise<void> {
    this.isPreviousPageModule = false;
    await this.navController.navigateRoot(`/${entry.component}`);
  }

  /** A module that is open already stays as it is. */
  async openModule({ code, address }: Pick<ModuleEntry, 'code'> & { address: string }): Promise<void> {
    const currentModule = (await this.read(this.userService))?.currentModule;
    this.messageSender.runTimsheetDataService();
    if (code === currentModule && this.isPreviousPageModule) return;

    await this.userService.enterModule(code);
    this.navParamsService.navParams = {};
    await this.navController.navigateRoot(address);
    this.isPreviousPageModule = true;
  }

  /** Opens the page whose work wasn't finished when the app ended, or else the user's default module. */
  async openLastPage(): Promise<void> {
    const state = await this.read(this.stateManagementService);
    if (!state) return this.navigateToDefaultModule();

    this.logService.log('[AppComponent] inAppDeepLink() mobile was closed, loading precious state');
    await this.userService.onCurrentModuleChange();
    this.navParamsService.navParams = { ...state.navParams, loadLastState: true };
    await this.navController.navigateRoot(state.lastPage);
    this.messageSender.runTimsheetDataService();
  }

  /**
   * Asks for the default module if the app ended between a login and the first download. False if nobody had logged in.
   */
  async askForModule(): Promise<boolean> {
    const isLoggedIn = !!(await this.userService.getEmployeeId());
    if (isLoggedIn) await this.navController.navigateRoot('/default-module-selection');
    return isLoggedIn;
  }

  async navigateToDefaultModule(): Promise<void> {
    const user = await this.read(this.userService);
    const [sales, ...others] = DEFAULT_MODULES;
    const { code, address } = others.find(({ flag }) => user?.[flag]) ?? sales;
    await this.userService.enterModule(code);
    await this.navController.navigateRoot(address);
    this.messageSender.runTimsheetDataService();
  }

  /** A record that can't be read counts as none, so that there is always a page to open. */
  private async read<T extends object>(table: SingleObjectTableService<T>): Promise<T | null> {
    try {
      return await table.get();
    } catch (error) {
      this.logService.err(`${table.DB_KEY} could not be read.`, error);
      return null;
    }
  }
}
