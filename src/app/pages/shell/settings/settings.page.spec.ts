import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../../testing/local-store';
import { onPhone } from '../../../../testing/phone';
import { EventService } from '../../../base/basics/event.service';
import { ToastService } from '../../../base/basics/toast.service';
import { UserAPIService } from '../../../base/server/user-api.service';
import { UserService } from '../../../base/server/user.service';
import { SettingsPage } from './settings.page';

describe('SettingsPage', () => {
  const sendLanguage = vi.fn();
  const presentToast = vi.fn();

  async function openPage() {
    const fixture = TestBed.createComponent(SettingsPage);
    fixture.detectChanges();
    await vi.waitFor(() => expect(fixture.componentInstance.user.name).toBe('Ann'));
    return fixture;
  }

  beforeEach(async () => {
    vi.clearAllMocks();
    onPhone();
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: UserAPIService, useValue: { sendLanguage } },
        { provide: ToastService, useValue: { presentToast } },
      ],
    });
    await TestBed.inject(UserService).update({
      name: 'Ann',
      preferredLanguage: 'en_AU',
      prevPreferredLanguage: 'en_AU',
    });
  });

  it('goes back to what is stored when a full phone keeps no choice, and says so', async () => {
    const { componentInstance: page } = await openPage();
    const refreshed = vi.fn();
    TestBed.inject(EventService).events.EVENT_APP_REFRESH_USER.subscribe(refreshed);
    vi.spyOn(TestBed.inject(UserService), 'update').mockRejectedValue({ message: 'Error storing user info from DB' });
    await expect(page.setLanguage('de_DE')).rejects.toBeDefined();
    expect(page.user.preferredLanguage).toBe('en_AU');
    expect(refreshed).toHaveBeenCalledOnce();
    expect(presentToast.mock.lastCall?.[0]).toBe('Error storing user info from DB');
    expect(sendLanguage).not.toHaveBeenCalled();
  });

  it('leaves the maps app to Android', async () => {
    const { nativeElement } = await openPage();
    expect(nativeElement.textContent).toContain('Timesheet');
    expect(nativeElement.textContent).not.toContain('Waze');
  });
});
