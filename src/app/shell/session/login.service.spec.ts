import { TestBed } from '@angular/core/testing';
import { Router, UrlTree } from '@angular/router';
import { defer, firstValueFrom, of, throwError } from 'rxjs';
import type { MockInstance } from 'vitest';
import { withSqlite } from '../../../testing/local-store';
import { AttachmentSaveApiDataService } from '../../areas/attachments/attachment-save-api-data.service';
import { RunningProjectService } from '../../areas/time/running-project.service';
import { Schedule } from '../../areas/time/schedule';
import { SchedulesDbService } from '../../areas/time/schedules-db.service';
import { AlertService } from '../../base/basics/alert.service';
import { LoadingService } from '../../base/basics/loading.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { APIService } from '../../base/server/api.service';
import { AuthService } from '../../base/server/auth.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { DBConnectionService } from '../../base/store/db-connection.service';
import { LocalStoreService } from '../../base/store/local-store.service';
import { StateManagementService } from '../../base/store/state-management.service';
import { UnsavedInputService } from '../../base/store/unsaved-input.service';
import { SetupDownloadService } from '../download/setup-download.service';
import { loggedIn } from './logged-in.guard';
import { LoginService } from './login.service';

describe('LoginService', () => {
  const authWithUsernameAndPassword$ = vi.fn();
  const answers: Record<string, unknown> = {};
  let requests: string[];
  let loginService: LoginService;
  let userService: UserService;

  beforeEach(() => {
    requests = [];
    Object.assign(answers, {
      currentUser: { Id: 7, Name: 'Ann', MobileAPIVersion: '21.0', SecurityGroupID: 5 },
      setup: [],
      config: { SalesforceID: 'demo' },
    });
    authWithUsernameAndPassword$.mockReset().mockReturnValue(of(undefined));
    const get = async (route: string, options?: { returnFullResponse: boolean }) => {
      const [, companyId, resource] = route.split('/');
      if (resource === 'currentUser' && companyId !== '0') throw 'No such company';
      requests.push(resource);
      const data = answers[resource];
      if (typeof data === 'string') throw data;
      return options?.returnFullResponse ? { data, headers: {}, status: 200 } : data;
    };
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: APIService, useValue: { get } },
        { provide: AuthService, useValue: { authWithUsernameAndPassword$ } },
      ],
    });
    userService = TestBed.inject(UserService);
    loginService = TestBed.inject(LoginService);
  });

  async function login(fields: Partial<User> = {}, buildIdentifier = 'demo') {
    const user = { ...userService.create(), ...fields };
    Object.assign(user.loginDetails.login, { username: 'ann', password: 'secret', buildIdentifier });
    await userService.update({ ...fields, loginDetails: user.loginDetails });
    return firstValueFrom(loginService.performLogin$(user));
  }

  const canOpen = () => TestBed.runInInjectionContext(() => loggedIn({} as never, {} as never));

  it('downloads no module before the technician has chosen one', async () => {
    expect(await login()).toEqual({ success: true, message: '', needsDefaultModule: true });
    expect(authWithUsernameAndPassword$).toHaveBeenCalledWith('ann', 'secret', 'https://demo.localhost');
    expect(new Set(requests)).toEqual(new Set(['currentUser', 'setup']));
    expect(await userService.isLoggedIn()).toBe(false);
    expect(await canOpen()).toBe(true);
  });

  it('lets the technician try another tenant after the first', async () => {
    answers['currentUser'] = { Id: 7, DefaultCompany: { Id: 3 } };
    await login();
    expect(await login({}, 'other')).toMatchObject({ success: true });
  });

  it('asks an old server for no security groups', async () => {
    answers['currentUser'] = { Id: 7, MobileAPIVersion: '17.9' };
    await login();
    expect(requests).toEqual(['currentUser']);
  });

  it.each([
    [{ isDefaultTimesheet: true }, { isTimesheetDownloaded: true }],
    [
      { isDefaultService: true },
      {
        isSalesDownloaded: true,
        isTimesheetDownloaded: true,
        isServiceDownloaded: true,
        isAssetsDataDownloaded: true,
      },
    ],
    [{ isDefaultStock: true }, { isStockDataDownloaded: true }],
  ])('with %o downloads the company’s settings and what the module needs', async (module, flags) => {
    expect(await login(module)).toEqual({ success: true, message: '' });
    expect(requests).toContain('config');
    expect(await TestBed.inject(SetupDownloadService).get()).toEqual(flags);
    expect(await userService.isLoggedIn()).toBe(true);
  });

  it('closes the loader and says nothing more when the settings can’t be had', async () => {
    const dismiss = vi.spyOn(TestBed.inject(LoadingService), 'dismiss');
    answers['config'] = 'Server error';
    expect(await login({ isDefaultSales: true })).toEqual({ success: false, message: '' });
    expect(dismiss).toHaveBeenCalled();

    authWithUsernameAndPassword$.mockReturnValue(throwError(() => 'Wrong password'));
    dismiss.mockClear();
    await expect(login()).rejects.toBe('Wrong password');
    expect(dismiss).toHaveBeenCalled();
  });

  describe('logging out', () => {
    let messages: ApiMessageDbService;
    let schedules: SchedulesDbService;
    let deleteFiles: MockInstance;
    const counts = async () => [await messages.getCount(), await schedules.getCount()];

    beforeEach(async () => {
      messages = TestBed.inject(ApiMessageDbService);
      schedules = TestBed.inject(SchedulesDbService);
      deleteFiles = vi.spyOn(TestBed.inject(AttachmentSaveApiDataService), 'deleteFileFolder');
      await login();
      await messages.store(new ApiMessage());
      const drafts = [{ id: 'unsent', draft: true }, { id: 'sent', draft: false }, { id: 'downloaded' }];
      await schedules.store(drafts.map(record => new Schedule(record)));
      await TestBed.inject(StateManagementService).store({ lastPage: '/invoice', lastAction: '', navParams: {} });
    });

    it('deletes everything when the technician wants it, even if the database can’t be compacted', async () => {
      vi.spyOn(TestBed.inject(DBConnectionService).dbRef!, 'execute').mockRejectedValue(new Error('busy'));
      expect(await loginService.performLogout()).toEqual({ success: true, message: '' });
      expect(await counts()).toEqual([0, 0]);
      expect(deleteFiles).toHaveBeenCalled();
      expect(await TestBed.inject(StateManagementService).get()).toBeNull();
      expect(await canOpen()).toBeInstanceOf(UrlTree);
      expect(TestBed.inject(Router).serializeUrl((await canOpen()) as UrlTree)).toBe('/login');
    });

    it.each(['1', "'true'"])('keeps what was never sent after an expired session: drafts marked %s', async draft => {
      await schedules.runSqlStatement(`UPDATE "Schedules-TimeSheet" SET draft = ${draft} WHERE draft = 1`);
      await schedules.updateAPIData([{ Id: 5, ProjectId: 12 }], false, Schedule);
      expect(await counts()).toEqual([1, 2]);
      expect(await loginService.performLogout('Your session has expired.')).toEqual({ success: true, message: '' });
      expect(await canOpen()).toBeInstanceOf(UrlTree);
      expect(await counts()).toEqual([1, 1]);
      expect(await TestBed.inject(StateManagementService).get()).not.toBeNull();

      await login();
      expect(await counts()).toEqual([1, 1]);
      expect(deleteFiles).not.toHaveBeenCalled();
    });

    it.each([
      ['another employee', 8, 'demo'],
      ['the same number on another tenant', 7, 'other'],
    ])('deletes unsent work at the login of %s, but only if he agrees', async (_, Id, tenant) => {
      const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(false);
      await loginService.performLogout('Your session has expired.');
      answers['currentUser'] = { Id };
      expect(await login({}, tenant)).toMatchObject({ success: false });
      expect(await counts()).toEqual([1, 1]);
      expect(await userService.getEmployeeId()).toBe(0);

      confirm.mockResolvedValue(true);
      await login({}, tenant);
      expect(await counts()).toEqual([0, 0]);
      expect(deleteFiles).toHaveBeenCalled();
      expect(await userService.getEmployeeId()).toBe(Id);
    });

    it('sends no work of one user with the tokens of the next, also if the login of the next fails', async () => {
      await login({ isDefaultTimesheet: true });
      expect(await userService.isLoggedIn()).toBe(true);
      const isLoggedIn = vi.fn(() => userService.isLoggedIn());
      authWithUsernameAndPassword$.mockReturnValue(defer(isLoggedIn));
      answers['currentUser'] = 'No connection';
      await expect(login()).rejects.toBe('No connection');
      expect([await isLoggedIn.mock.results[0].value, await userService.isLoggedIn()]).toEqual([false, false]);
      // Nobody is logged in after a restart either.
      expect(await canOpen()).toBeInstanceOf(UrlTree);
      expect(await messages.getCount()).toBe(1);
    });

    it.each([
      ['a draft', async () => messages.delete(), 1],
      [
        'a card with edits',
        async () => {
          await Promise.all([messages.delete(), schedules.delete()]);
          await TestBed.inject(RunningProjectService).store({ date: '2030-03-04' } as never);
        },
        1,
      ],
      [
        'something half-typed',
        async () => {
          await Promise.all([messages.delete(), schedules.delete()]);
          await TestBed.inject(UnsavedInputService).keep('note', 'Valve');
        },
        1,
      ],
      ['nothing but what the server has', async () => Promise.all([messages.delete(), schedules.delete()]), 0],
    ])('asks the next user only if his login would delete unsent work: %s', async (_, clear, questions) => {
      const confirm = vi.spyOn(TestBed.inject(AlertService), 'confirm').mockResolvedValue(true);
      await loginService.performLogout('Your session has expired.');
      await TestBed.inject(StateManagementService).delete();
      await clear();
      answers['currentUser'] = { Id: 8 };
      expect(await login()).toMatchObject({ success: true });
      expect(confirm).toHaveBeenCalledTimes(questions);
    });

    it('reports a failure if the data could not be deleted', async () => {
      vi.spyOn(TestBed.inject(LocalStoreService), 'clear').mockRejectedValue(new Error('disk'));
      expect(await loginService.performLogout()).toEqual({ success: false, message: '' });
    });
  });
});
