import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastService } from '../../base/basics/toast.service';
import { StandardResponse } from '../../base/server/standard-response';
import { AppUserService } from './app-user.service';
import { LoginService } from './login.service';
import { LogoutService } from './logout.service';

describe('LogoutService', () => {
  const navigateRoot = vi.fn();
  const presentToast = vi.fn();
  const login = { navParams: {}, performLogout: vi.fn(), autocloseOverlays: vi.fn() };
  const logoutEnds = (result: StandardResponse) => login.performLogout.mockResolvedValue(result);

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: NavController, useValue: { navigateRoot } },
        { provide: ToastService, useValue: { presentToast } },
        { provide: LoginService, useValue: login },
        { provide: AppUserService, useValue: { setUser: vi.fn() } },
      ],
    });
  });

  it('logs out once when several requests find the session expired, and tells why', async () => {
    logoutEnds({ success: true, message: '' });
    const params = TestBed.inject(NavParamsService);
    params.navParams = { currentDate: '2026-03-04' };
    const service = TestBed.inject(LogoutService);
    await Promise.all([service.logout('Expired'), service.logout('Expired'), service.logout('Expired')]);
    expect(login.performLogout).toHaveBeenCalledExactlyOnceWith('Expired');
    expect(login.navParams).toEqual({ isForcedLogout: true, errorMessage: 'Expired' });
    expect(navigateRoot).toHaveBeenCalledExactlyOnceWith('/login');
    expect(params.navParams).toEqual({});
  });

  it('stays where it is when the logout fails, and can be tried again', async () => {
    const service = TestBed.inject(LogoutService);
    logoutEnds({ success: false, message: 'Not now' });
    await service.logout();
    logoutEnds({ success: false, message: '' });
    await service.logout();
    expect(presentToast).toHaveBeenCalledExactlyOnceWith('Not now', expect.objectContaining({ showCloseButton: true }));
    expect(navigateRoot).not.toHaveBeenCalled();
    expect(login.performLogout).toHaveBeenCalledTimes(2);
  });
});
