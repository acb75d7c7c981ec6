import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of, throwError } from 'rxjs';
import { withKeyValueStorage } from '../../../../testing/local-store';
import { ToastService } from '../../../base/basics/toast.service';
import { DeviceAppService } from '../../../base/device/device-app.service';
import { NetworkService } from '../../../base/device/network.service';
import { TimeSheetAPIMessageService } from '../../../base/queue/timesheet-api-message.service';
import { UserService } from '../../../base/server/user.service';
import { LoginResult, LoginService } from '../../../shell/session/login.service';
import { LoginPage } from './login.page';

const success: LoginResult = { success: true, message: '' };

describe('LoginPage', () => {
  const performLogin$ = vi.fn();
  const navController = { navigateForward: vi.fn(), navigateRoot: vi.fn() };
  const presentToast = vi.fn();
  const runTimsheetDataService = vi.fn();
  let loginService: Pick<LoginService, 'performLogin$' | 'navParams'>;
  let userService: UserService;

  beforeEach(async () => {
    // This also removes return values, so the successful answer has to be set again after it.
    vi.resetAllMocks();
    performLogin$.mockReturnValue(of(success));
    loginService = { performLogin$, navParams: {} };
    TestBed.configureTestingModule({
      providers: [
        withKeyValueStorage(),
        { provide: DeviceAppService, useValue: { getDeviceInfo: () => of({ appVersion: '2.0' }) } },
        { provide: LoginService, useValue: loginService },
        { provide: NavController, useValue: navController },
        { provide: NetworkService, useValue: { ensureOnline: async () => true } },
        { provide: TimeSheetAPIMessageService, useValue: { runTimsheetDataService } },
        { provide: ToastService, useValue: { presentToast, dismissToast: vi.fn() } },
      ],
    });
    userService = TestBed.inject(UserService);
    const { loginDetails } = userService.create();
    Object.assign(loginDetails.login, { username: 'sam', buildIdentifier: 'riverbend' });
    // The record must exist before a page is opened, as the page reads it on entry. The default
    // module gives a successful login somewhere to go.
    await userService.update({ loginDetails, isDefaultService: true });
  });

  // No Ionic outlet is at work here to call the hook, so it is called by hand.
  const open = async () => {
    const fixture = TestBed.createComponent(LoginPage);
    await fixture.componentInstance.ionViewWillEnter();
    return fixture;
  };
  const type = ({ loginForm }: LoginPage, entries: { username?: string; password?: string }) => {
    loginForm.patchValue(entries);
    // Setting a value from code leaves a control pristine, unlike typing. The page looks at that
    // state to decide what it may fill in.
    loginForm.controls.username.markAsDirty();
  };

  it('fills in the last user, but leaves what is being typed, and logs in without a blank behind it', async () => {
    const { componentInstance: page } = TestBed.createComponent(LoginPage);
    // Not awaited yet, so that the typing happens while the record is still being read.
    const opened = page.ionViewWillEnter();
    type(page, { username: 'priya ' });
    await opened;
    expect(page.loginForm.getRawValue()).toEqual({
      username: 'priya ',
      password: '',
      domainFormGroup: { buildIdentifier: 'riverbend' },
    });
    // The field keeps its blank while the user object gets the trimmed name. The untouched build
    // identifier comes from the record.
    expect(page.user.loginDetails.login).toMatchObject({ username: 'priya', buildIdentifier: 'riverbend' });
  });

  it('doesn’t store the password, and keeps what was changed in the user record meanwhile', async () => {
    const { componentInstance: page } = await open();
    // The page copied the record when it opened, so its copy lacks this change. Writing the whole
    // copy back at login would undo it.
    await userService.update({ isTime24: true });
    type(page, { password: 'plumber' });
    await page.login();
    // The request receives the page's own user object. It still holds the password here because
    // the page hasn't been left, which would clear it.
    expect(performLogin$.mock.calls[0][0].loginDetails.login.password).toBe('plumber');
    const stored = await userService.get();
    expect(stored).toMatchObject({ isTime24: true, appVersion: '2.0' });
    // The page hands its login details to the user service with the password in them, so this
    // relies on the service to keep it out of the record.
    expect(JSON.stringify(stored)).not.toContain('plumber');
  });

  it('leaves the version of data that is still to be upgraded', async () => {
    // The device reports '2.0', but a record that already has a version keeps it: '1.9' stays
    // '1.9'.
    await userService.update({ appVersion: '1.9' });
    const { componentInstance: page } = await open();
    await page.login();
    expect(await userService.getAppVersion()).toBe('1.9');
  });

  it('replaces an unreadable user record only when somebody logs in', async () => {
    const read = vi.spyOn(userService, 'get').mockRejectedValue({ message: 'unreadable' });
    const write = vi.spyOn(userService, 'store');
    const { componentInstance: page } = await open();
    expect(write).not.toHaveBeenCalled();
    // Reading works again from here on, as opening the module after the login needs the record.
    // The page still remembers the failed read and replaces the record.
    read.mockRestore();
    await page.login();
    expect(write).toHaveBeenCalledOnce();
  });

  it('logs in once, however often the button is tapped, and again after a failure', async () => {
    const { componentInstance: page } = await open();
    performLogin$.mockReturnValue(throwError(() => 'No connection'));
    // Both calls wait for the network check together, and the second one then finds the first
    // under way.
    await Promise.all([page.login(), page.login()]);
    expect(performLogin$).toHaveBeenCalledOnce();
    await page.login();
    expect(performLogin$).toHaveBeenCalledTimes(2);
  });

  it.each([
    ['a text', throwError(() => 'No connection'), 'No connection'],
    ['a record', throwError(() => ({ message: 'Not stored' })), 'Not stored'],
    ['a result', of({ success: false, message: 'Locked' }), 'Locked'],
    ['nothing', of({ success: false, message: '' }), undefined],
  ])('shows a failure that says so by %s', async (_, answer, text) => {
    const { componentInstance: page } = await open();
    performLogin$.mockReturnValue(answer);
    await page.login();
    // Comparing the whole list of messages also proves that a failure without a text shows no
    // toast.
    expect(presentToast.mock.calls.map(([message]) => message)).toEqual(text ? [text] : []);
    expect(navController.navigateRoot).not.toHaveBeenCalled();
  });

  it.each([
    ['isDefaultSales', '/tabs'],
    ['isDefaultTimesheet', '/timesheet-tabs'],
    ['isDefaultService', '/service-tabs'],
    ['isDefaultStock', '/stock-po-list'],
  ])('opens the module of %s and sends what waits', async (flag, address) => {
    // The computed key comes last, so the row of `isDefaultService` sets that flag back to true.
    await userService.update({ isDefaultService: false, [flag]: true });
    const { componentInstance: page } = await open();
    await page.login();
    expect(navController.navigateRoot).toHaveBeenCalledExactlyOnceWith(address);
    expect(runTimsheetDataService).toHaveBeenCalledTimes(1);
  });

  it('tells why the user was logged out until he goes on', async () => {
    loginService.navParams = { isForcedLogout: true, errorMessage: 'Your session has expired.' };
    const fixture = await open();
    fixture.detectChanges();
    const text = () => fixture.nativeElement.querySelector('login-warning-message-box-component').textContent.trim();
    expect(text()).toBe('Your session has expired.');
    // Going on replaces `navParams`, and the message disappears with them.
    await fixture.componentInstance.presentModal('ResetPassword');
    fixture.detectChanges();
    expect(text()).toBe('');
  });
});
