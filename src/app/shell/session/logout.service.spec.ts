import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { withServer } from '../../../testing/server';
import { AlertService } from '../../base/basics/alert.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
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
        withServer(),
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

  it('asks with the number of changes that were never sent, if there are any', async () => {
    const translate = TestBed.inject(TranslateService);
    const text = 'Changes that were never sent and will be lost: {{count}}';
    translate.setTranslation('de_DE', { [text]: 'Verloren gehen: {{count}}' });
    translate.use('de_DE');
    const present = vi.spyOn(TestBed.inject(AlertService), 'present').mockResolvedValue();
    const service = TestBed.inject(LogoutService);
    const asked = async () => {
      await service.confirmLogout();
      return present.mock.lastCall![0].message;
    };
    expect(await asked()).toMatch(/^You will lose/);
    const states = ['pending', 'archive'] as const;
    const waiting = states.map(
      backgroundSyncStatusTS => new ApiMessage({ id: backgroundSyncStatusTS, backgroundSyncStatusTS }),
    );
    await TestBed.inject(ApiMessageDbService).store(waiting);
    expect(await asked()).toMatch(/^Verloren gehen: 2\n\nYou will lose/);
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
