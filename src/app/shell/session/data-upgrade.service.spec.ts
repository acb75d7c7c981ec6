import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of } from 'rxjs';
import { SqlitePlugin } from '../../../../dev/phone/sqlite';
import { withSqlite } from '../../../testing/local-store';
import { TimesheetConfigAPIService } from '../../areas/company/timesheet-config-api.service';
import { Customer } from '../../areas/customers/customer';
import { CustomersService } from '../../areas/customers/customers.service';
import { Site } from '../../areas/customers/site';
import { SitesService } from '../../areas/customers/sites.service';
import { Job } from '../../areas/projects/job';
import { JobsService } from '../../areas/projects/jobs.service';
import { ErrorService } from '../../base/basics/error.service';
import { LoadingService } from '../../base/basics/loading.service';
import { DeviceAppService } from '../../base/device/device-app.service';
import { NetworkService } from '../../base/device/network.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { LastRefreshDateService } from '../../base/server/last-refresh-date.service';
import { User } from '../../base/server/user';
import { UserAPIService } from '../../base/server/user-api.service';
import { UserService } from '../../base/server/user.service';
import { ModelClass } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { DataUpgradeService } from './data-upgrade.service';

/** For each version, one of the tables that it was the last to change. */
const TABLES = {
  '9.9.8': 'EmailForms',
  '9.10.16': 'Tasks',
  '10.1.21': 'Asset-Types',
  '10.10.0': 'APIMessages',
  '11.0.0': 'Attachments',
};

describe('DataUpgradeService', () => {
  const getDeviceInfo = vi.fn();
  const isOnline$ = new BehaviorSubject(true);
  const server = { sendLanguage: vi.fn(), updateCurrentUser: vi.fn(), downloadTimesheetConfig: vi.fn() };
  const loader = { isShown: () => false, updateContentOrPresent: vi.fn(), dismiss: vi.fn() };
  let plugin: SqlitePlugin;
  let userService: UserService;

  const execute = (statements: string) => plugin.execute({ database: 'MobileDB', statements });
  const upgrade = () => TestBed.inject(DataUpgradeService).runIncrements();
  const upgraded = () =>
    Object.entries(TABLES)
      .filter(([, table]) => {
        const statement = `SELECT name FROM pragma_table_info('${table}')`;
        return plugin.query({ database: 'MobileDB', statement, values: [] }).values.length > 1;
      })
      .map(([version]) => version);

  beforeEach(async () => {
    plugin = new SqlitePlugin();
    isOnline$.next(true);
    getDeviceInfo.mockReset().mockReturnValue(of({ appVersion: '11.0.0' }));
    loader.dismiss.mockReset();
    for (const call of Object.values(server)) call.mockReset().mockResolvedValue(true);
    TestBed.configureTestingModule({
      providers: [
        withSqlite(plugin),
        { provide: DeviceAppService, useValue: { getDeviceInfo } },
        { provide: NetworkService, useValue: { isOnline$ } },
        { provide: LoadingService, useValue: loader },
        { provide: UserAPIService, useValue: server },
        { provide: TimesheetConfigAPIService, useValue: server },
      ],
    });
    userService = TestBed.inject(UserService);
    for (const table of Object.values(TABLES)) {
      execute(`CREATE TABLE "${table}" (record text)`);
      execute(`INSERT INTO "${table}" VALUES ('{"id":"a"}')`);
    }
  });

  const storeUser = async (fields: Partial<User>) => {
    const user = { ...userService.create(), employeeId: 7, isDefaultService: true, ...fields };
    user.loginDetails.login.buildIdentifier = 'Demo';
    await userService.store(user);
  };
  const all = Object.keys(TABLES);

  it.each<[string | undefined, string[], boolean, string | undefined]>([
    [undefined, [], false, undefined],
    ['11.0.0', [], false, '11.0.0'],
    ['10.12.1', ['11.0.0'], false, '11.0.0'],
    ['10.9.3', ['10.10.0', '11.0.0'], false, '11.0.0'],
    ['9.9.9', ['9.10.16', '10.1.21', '10.10.0', '11.0.0'], false, '11.0.0'],
    ['9.0', all, false, '11.0.0'],
    ['9.0.26', all, true, '11.0.0'],
    ['6.0', all, true, '11.0.0'],
  ])('from version %o upgrades the tables of %j', async (appVersion, versions, asksServer, stored) => {
    await storeUser({ appVersion });
    expect(await upgrade()).toBe(true);
    expect(upgraded()).toEqual(versions);
    expect(server.updateCurrentUser).toHaveBeenCalledTimes(Number(asksServer));
    expect(server.downloadTimesheetConfig).toHaveBeenCalledTimes(Number(asksServer));
    expect((await userService.get())?.appVersion).toBe(stored);
    expect((await userService.get())?.dataOwner).toBe('7@demo.localhost');
    expect(await TestBed.inject(ApiMessageDbService).getIds()).toEqual(['a']);
  });

  it.each<[string, () => TableService<object>, ModelClass<object>]>([
    ['customers', () => TestBed.inject(CustomersService), Customer],
    ['sites', () => TestBed.inject(SitesService), Site],
  ])('keeps the %s that an older version made and never sent', async (_, inject, model) => {
    const table = inject();
    execute(`CREATE TABLE "${table.DB_KEY}" (tarVEXId int, id text, record text)`);
    for (const [tarVEXId, id] of [
      [0, 'made here'],
      [5, 'downloaded'],
    ])
      execute(`INSERT INTO "${table.DB_KEY}" VALUES (${tarVEXId}, '${id}', '${JSON.stringify({ id, tarVEXId })}')`);
    await storeUser({ appVersion: '10.12.1' });
    expect(await upgrade()).toBe(true);
    await table.updateAPIData([{ Id: 6 }], false, model);
    expect(await table.getTarvexIds()).toEqual([0, 6]);
  });

  it('upgrades the other tables if one fails, and tries that again at the next start', async () => {
    await storeUser({ appVersion: '10.9.3' });
    const reported = vi.spyOn(TestBed.inject(ErrorService), 'throw');
    execute(`CREATE TABLE "Projects" (record text)`);
    execute(`INSERT INTO "Projects" VALUES ('{"id":')`);
    expect(await upgrade()).toBe(false);
    expect(reported.mock.calls).toEqual([
      [expect.objectContaining({ code: 'e-007-001-001' }), expect.objectContaining({ table: 'Projects' })],
    ]);
    expect(upgraded()).toEqual(['10.10.0', '11.0.0']);
    expect(await userService.getAppVersion()).toBe('10.9.3');

    execute(`UPDATE "Projects" SET record = '{"id":"p"}'`);
    expect(await upgrade()).toBe(true);
    expect(await userService.getAppVersion()).toBe('11.0.0');
  });

  it.each<[string, () => unknown]>([
    ['is no network', () => isOnline$.next(false)],
    ['is no server', () => server.updateCurrentUser.mockRejectedValue('Error connecting')],
    ['comes no answer', () => server.updateCurrentUser.mockReturnValue(new Promise(() => {}))],
  ])('opens the app with upgraded tables when there %s, and asks again at the next start', async (_, fail) => {
    vi.useFakeTimers();
    await storeUser({ appVersion: '9.0.26' });
    fail();
    const result = upgrade();
    await vi.advanceTimersByTimeAsync(15_000);
    expect(await result).toBe(false);
    expect(upgraded()).toEqual(all);
    expect(loader.dismiss).toHaveBeenCalledTimes(1);
    expect(await userService.getAppVersion()).toBe('9.0.26');

    isOnline$.next(true);
    server.updateCurrentUser.mockResolvedValue(true);
    expect(await upgrade()).toBe(true);
    expect(server.sendLanguage.mock.invocationCallOrder[0]).toBeLessThan(
      server.updateCurrentUser.mock.invocationCallOrder[0],
    );
  });

  it.each(['5.9', ''])(
    'signs out whoever comes from version %o, and keeps his work for him alone',
    async appVersion => {
      await storeUser({ appVersion });
      await TestBed.inject(LastRefreshDateService).setSaleRefreshDate();
      const jobs = TestBed.inject(JobsService);
      await jobs.store([new Job({ tarVEXId: 1, draft: true }), new Job({ tarVEXId: 2, draft: false })]);
      expect(await upgrade()).toBe(true);
      expect(await userService.isLoggedIn()).toBe(false);
      expect(await userService.get()).toEqual({ ...userService.create(), dataOwner: '7@demo.localhost' });
      expect(await jobs.getTarvexIds()).toEqual([1]);
      expect(await TestBed.inject(ApiMessageDbService).getIds()).toEqual(['a']);
      expect(server.updateCurrentUser).not.toHaveBeenCalled();
    },
  );
});
