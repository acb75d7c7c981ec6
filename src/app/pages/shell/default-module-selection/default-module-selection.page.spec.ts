/*
 * Checks three attempts in a row on one page instance: a load that reports failure, a load that
 * rejects and a load that succeeds. Login, navigation, toasts and the timesheet queue are mocks,
 * while UserService is not replaced, so the stored flags are the outcome of the page's real
 * update. The attempts build on each other, because the call counts at the end cover the whole
 * run.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withKeyValueStorage } from '../../../../testing/local-store';
import { ToastService } from '../../../base/basics/toast.service';
import { TimeSheetAPIMessageService } from '../../../base/queue/timesheet-api-message.service';
import { UserService } from '../../../base/server/user.service';
import { LoginService } from '../../../shell/session/login.service';
import { DefaultModuleSelectionPage } from './default-module-selection.page';

describe('DefaultModuleSelectionPage', () => {
  // unLoadingLogo returns a promise, as the page waits for it before it accepts another choice.
  const loginService = { loadingLogo: vi.fn(), unLoadingLogo: vi.fn(async () => undefined), loadConfigData: vi.fn() };
  const navigateRoot = vi.fn();
  const runTimsheetDataService = vi.fn();
  const presentToast = vi.fn();
  let page: DefaultModuleSelectionPage;

  beforeEach(() => {
    // The mocks are created once for the whole describe block, so calls counted earlier have to be
    // dropped here.
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        withKeyValueStorage(),
        { provide: LoginService, useValue: loginService },
        { provide: NavController, useValue: { navigateRoot } },
        { provide: TimeSheetAPIMessageService, useValue: { runTimsheetDataService } },
        { provide: ToastService, useValue: { presentToast, dismissToast: vi.fn() } },
      ],
    });
    // Comes after the providers are set, because the page injects its services while it is being
    // created.
    page = TestBed.createComponent(DefaultModuleSelectionPage).componentInstance;
  });

  it('keeps the choice when loading fails, and replaces it by the next', async () => {
    // Reads the user anew at each call, so the expectations see what was stored and not an older
    // copy.
    const flags = async () => {
      const user = (await TestBed.inject(UserService).get())!;
      const { isDefaultTimesheet, isDefaultSales, isDefaultService, isDefaultStock, defaultModule } = user;
      return [isDefaultTimesheet, isDefaultSales, isDefaultService, isDefaultStock, defaultModule];
    };
    // An empty message means that there is nothing to tell, so this failure shows no toast.
    loginService.loadConfigData.mockResolvedValueOnce({ success: false, message: '' });
    await page.onModuleChange('SE');
    expect(await flags()).toEqual([false, false, true, false, 'defaultService']);
    expect(navigateRoot).not.toHaveBeenCalled();
    expect(presentToast).not.toHaveBeenCalled();

    loginService.loadConfigData.mockRejectedValueOnce('No connection');
    await page.onModuleChange('SE');
    expect(presentToast.mock.calls[0][0]).toBe('No connection');

    loginService.loadConfigData.mockResolvedValueOnce({ success: true, message: '' });
    await page.onModuleChange('ST');
    // Choosing ST has to clear the service flag that the two earlier attempts left behind.
    expect(await flags()).toEqual([false, false, false, true, 'defaultStock']);
    expect(navigateRoot).toHaveBeenCalledExactlyOnceWith('/stock-po-list');
    expect(runTimsheetDataService).toHaveBeenCalledTimes(1);
    // Once per attempt, so the logo goes away after a failure too.
    expect(loginService.unLoadingLogo).toHaveBeenCalledTimes(3);
  });
});
