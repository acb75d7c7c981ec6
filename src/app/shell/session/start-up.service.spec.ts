import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular/platform';
import { NEVER, of, throwError } from 'rxjs';
import { AttachmentUploadsService } from '../../areas/attachments/attachment-uploads.service';
import { TasksAPIService } from '../../areas/tasks/tasks-api.service';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { LanguageService } from '../../base/basics/language.service';
import { LoadingService } from '../../base/basics/loading.service';
import { LogService } from '../../base/basics/log.service';
import { SplashPluginService } from '../../base/device/splash-plugin.service';
import { StatusBarPluginService } from '../../base/device/status-bar-plugin.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { MESSAGE_KINDS } from '../../base/queue/message-kinds';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { CommonService } from '../../base/server/common.service';
import { IdempotencyKeysDbService } from '../../base/server/idempotency-keys-db.service';
import { UserService } from '../../base/server/user.service';
import { DBConnectionService } from '../../base/store/db-connection.service';
import { PushNotificationControllerService } from '../notifications/push-notification-controller.service';
import { PendoService } from '../reports/pendo.service';
import { AppEventsService } from './app-events.service';
import { AppUserService } from './app-user.service';
import { DataUpgradeService } from './data-upgrade.service';
import { ModuleNavigationService } from './module-navigation.service';
import { SideMenuService } from './side-menu.service';
import { StartUpService } from './start-up.service';

const forever = new Promise<never>(() => {});

/** What the services around the start-up do; a test replaces single steps. */
const steps = {
  ready: () => Promise.resolve(),
  is: () => false,
  requestNotificationPermission: () => forever,
  clearNotificationBadge: () => undefined,
  migrateOlderStore$: () => of(undefined) as unknown,
  connectdb$: () => of(undefined) as unknown,
  cleanUpOldRecords$: () => NEVER as unknown,
  subscribe: () => undefined,
  getLoggingConfig: () => ({}),
  init: () => forever,
  setLanguage: () => undefined,
  setMenuItems: () => forever,
  setUser: () => Promise.resolve({ appVersion: '1.0' }) as Promise<unknown>,
  setBackgroundColor$: () => NEVER as unknown,
  hide$: () => NEVER as unknown,
  runIncrements: () => Promise.resolve(),
  resume: () => Promise.resolve(),
  isShown: () => false,
  present: () => forever,
  isLoggedIn: () => Promise.resolve(true),
  intializePendo$: () => of(undefined) as unknown,
  subscribeNotifications: () => undefined,
  registerDevice: () => forever,
  openLastPage: () => forever,
  askForModule: () => Promise.resolve(false),
  clearTimesheetIgnoredMessages: () => Promise.resolve(),
  checkFailedMessages: () => Promise.resolve(),
  getIds: () => Promise.resolve([]),
  triggerSync: () => forever,
  dismiss: () => Promise.resolve(),
  sleep: () => Promise.resolve(),
  load: () => Promise.resolve(),
  err: () => undefined,
};
const SERVICES = [
  Platform,
  PushNotificationControllerService,
  DBConnectionService,
  IdempotencyKeysDbService,
  AppEventsService,
  LogService,
  LanguageService,
  SideMenuService,
  AppUserService,
  StatusBarPluginService,
  SplashPluginService,
  DataUpgradeService,
  LoadingService,
  AttachmentUploadsService,
  TasksAPIService,
  TasksDBService,
  UserService,
  PendoService,
  ModuleNavigationService,
  ApiMessageDbService,
  MESSAGE_KINDS,
  TimeSheetAPIMessageService,
  CommonService,
];

function start(replaced: Partial<typeof steps> = {}): { taken: string[]; end: Promise<void> } {
  const taken: string[] = [];
  const answers = Object.entries({ ...steps, ...replaced }).map(([name, answer]) => [
    name,
    () => {
      taken.push(name);
      return answer();
    },
  ]);
  const useValue = Object.fromEntries(answers);
  TestBed.configureTestingModule({ providers: SERVICES.map(provide => ({ provide, useValue })) });
  return { taken, end: TestBed.inject(StartUpService).run() };
}

const settle = (): Promise<void> => new Promise(resolve => setTimeout(resolve));

describe('StartUpService', () => {
  it('waits for no plugin, download or page that the next step can do without', async () => {
    const { taken, end } = start();
    await end;
    expect(taken).toEqual(
      expect.arrayContaining([
        'registerDevice',
        'openLastPage',
        'clearTimesheetIgnoredMessages',
        'triggerSync',
        'load',
      ]),
    );
  });

  it.each([
    ['the older store is taken over', { migrateOlderStore$: () => NEVER }, 'connectdb$'],
    ['the database is open', { connectdb$: () => NEVER }, 'setUser'],
    ['the user is known', { setUser: () => forever }, 'runIncrements'],
    ['the data is upgraded', { runIncrements: () => forever }, 'resume'],
    ['what was left behind is queued', { resume: () => forever }, 'isLoggedIn'],
    ['analytics run', { intializePendo$: () => NEVER }, 'openLastPage'],
  ])('waits until %s', async (_, replaced, next) => {
    const { taken } = start(replaced);
    await settle();
    expect(taken).toContain(Object.keys(replaced)[0]);
    expect(taken).not.toContain(next);
  });

  it('opens the page of whoever is logged in although other steps fail', async () => {
    const failure = () => throwError(() => 'NotNativePlatform');
    const { taken, end } = start({
      migrateOlderStore$: failure,
      connectdb$: failure,
      cleanUpOldRecords$: failure,
      setBackgroundColor$: failure,
      hide$: failure,
      runIncrements: () => Promise.reject('no table'),
      resume: () => Promise.reject('no table'),
      intializePendo$: failure,
      openLastPage: () => Promise.reject('no page'),
      clearTimesheetIgnoredMessages: () => Promise.reject('no table'),
    });
    await end;
    expect(taken).toContain('openLastPage');
    expect(taken).toContain('dismiss');
    await TestBed.inject(StartUpService).needsLogin;
  });

  it('logs why the database did not open', async () => {
    const { taken, end } = start({ connectdb$: () => throwError(() => 'disk full') });
    const err = vi.spyOn(TestBed.inject(LogService), 'err');
    await end;
    expect(taken).toContain('openLastPage');
    expect(err).toHaveBeenCalledWith(expect.any(String), 'disk full');
  });

  it('leaves no loader over the page that opens, however long the queue takes', async () => {
    const { taken, end } = start({ clearTimesheetIgnoredMessages: () => forever });
    await end;
    expect(taken).toContain('dismiss');
  });

  it('leaves the loader to a login that has begun meanwhile', async () => {
    const { taken, end } = start({ isShown: () => true, isLoggedIn: () => Promise.resolve(false) });
    await end;
    expect(taken).not.toContain('dismiss');
  });

  it('opens the login page if nobody is logged in', async () => {
    const { taken, end } = start({ isLoggedIn: () => Promise.resolve(false) });
    await end;
    expect(taken).not.toContain('intializePendo$');
    expect(taken).not.toContain('openLastPage');
    expect(taken).toContain('dismiss');
    await TestBed.inject(StartUpService).needsLogin;
  });
});
