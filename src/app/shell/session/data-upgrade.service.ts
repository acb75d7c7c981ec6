import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { defer, firstValueFrom, timeout } from 'rxjs';
import { ErrorService } from '../../base/basics/error.service';
import { injectLater } from '../../base/basics/inject-lazily';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { DeviceAppService } from '../../base/device/device-app.service';
import { NetworkService } from '../../base/device/network.service';
import { UserAPIService } from '../../base/server/user-api.service';
import { UserService } from '../../base/server/user.service';
import { TableService } from '../../base/store/table.service';
import { SideMenuService } from './side-menu.service';

/** How long an upgrade waits for the server, in milliseconds. No page opens meanwhile. */
const SERVER_WAIT = 10_000;

/** Brings the data of an older app version up to date, at the first start of a newer one. */
@Injectable({ providedIn: 'root' })
export class DataUpgradeService {
  private readonly changedTables = injectLater(() =>
    import('./changed-tables.service').then(m => m.ChangedTablesService),
  );
  private readonly deviceAppService = inject(DeviceAppService);
  private readonly errorService = inject(ErrorService);
  private readonly loadingService = inject(LoadingService);
  private readonly loginService = injectLater(() => import('./login.service').then(m => m.LoginService));
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly sideMenuService = inject(SideMenuService);
  private readonly timesheetConfigAPIService = injectLater(() =>
    import('../../areas/company/timesheet-config-api.service').then(m => m.TimesheetConfigAPIService),
  );
  private readonly translate = inject(TranslateService);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  /** The new version is stored when all is done: what failed or was cut short runs again at the next start. */
  async runIncrements(): Promise<boolean> {
    try {
      const user = await this.userService.get();
      // Older versions didn't store who the unsent work on the device belongs to. It belongs to the stored user.
      if (user?.employeeId && !user.dataOwner) {
        const dataOwner = this.userService.getDataOwner(user.employeeId, this.userService.getBuildURL(user));
        await this.userService.update({ dataOwner });
      }
      const { appVersion } = await firstValueFrom(this.deviceAppService.getDeviceInfo());
      if (user?.appVersion === undefined || user.appVersion === appVersion) return true;

      const isOlderThan = (version: string) => this.userService.compareVersion(version, user.appVersion) < 0;
      const { byVersion } = await this.changedTables();
      const changes = Object.entries(byVersion).filter(([version]) => isOlderThan(version));
      const tables = changes.flatMap(([, changed]) => changed);
      if (tables.length) await this.withLoader(() => this.upgrade(tables, isOlderThan));
      if (isOlderThan('6.0')) await this.signOut();
      else await this.userService.update({ appVersion });
      await this.sideMenuService.setMenuItems();
      return true;
    } catch (error) {
      this.logService.err('The data upgrade is not complete.', error);
      return false;
    }
  }

  private async withLoader(work: () => Promise<void>): Promise<void> {
    const isOwn = !this.loadingService.isShown();
    void this.loadingService.updateContentOrPresent(this.translate.instant('Upgrading App Data'));
    try {
      await work();
    } finally {
      if (isOwn) await this.loadingService.dismiss();
    }
  }

  private async upgrade(tables: TableService<object>[], isOlderThan: (version: string) => boolean): Promise<void> {
    // The tables come first: the technician can work with them even if the server doesn't answer.
    await this.migrate(tables);
    if (isOlderThan('7.0')) {
      const defaultModule = (await this.userService.getDefaultModule()) || undefined;
      await this.userService.update({ defaultModule });
    }
    // Somebody who has to log in gets the same data with the login.
    const staysLoggedIn = !isOlderThan('6.0') && (await this.userService.getEmployeeId());
    if (isOlderThan('9.0.27') && staysLoggedIn) {
      await firstValueFrom(defer(() => this.refreshFromServer()).pipe(timeout(SERVER_WAIT)));
    }
  }

  /** Upgrades all tables, also those after one that fails, and throws at the end if any did. */
  private async migrate(tables: TableService<object>[]): Promise<void> {
    const failed: string[] = [];
    for (const table of tables) {
      try {
        await table.migrateData();
      } catch (error) {
        failed.push(table.DB_KEY);
        this.errorService.throw(this.errorService.errors.RunTimeException, { table: table.DB_KEY, error });
      }
    }
    if (failed.length) throw new Error(`Not upgraded: ${failed}`);
  }

  private async refreshFromServer(): Promise<void> {
    // Without a network, a request would warn the technician, who hasn't asked for anything.
    if (!(await firstValueFrom(this.networkService.isOnline$))) throw new Error('Offline');
    // The language is sent first. Otherwise the user record from the server would replace a language that was chosen
    // here and not sent yet.
    await this.userAPIService.sendLanguage();
    await this.userAPIService.updateCurrentUser();
    await (await this.timesheetConfigAPIService()).downloadTimesheetConfig(false);
  }

  /** Logs the user out. Work that was never sent stays on the device until the same person logs in again. */
  private async signOut(): Promise<void> {
    const { success } = await (await this.loginService()).clearData(true);
    if (!success) throw new Error('Not signed out');
    const { dataOwner } = (await this.userService.get()) ?? {};
    await this.userService.store({ ...this.userService.create(), dataOwner });
  }
}
