import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ModalController } from '@ionic/angular/modal-controller';
import { environment } from '../../../environments/environment';
import { withSqlite } from '../../../testing/local-store';
import { onPhone } from '../../../testing/phone';
import { EventService } from '../../base/basics/event.service';
import { ToastService } from '../../base/basics/toast.service';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { PushNotificationControllerService } from './push-notification-controller.service';

describe('PushNotificationControllerService', () => {
  const api = { post: vi.fn(), patch: vi.fn() };
  const register = vi.fn();
  const isBadgeSupported = vi.fn();
  const listeners = new Map<string, (notice: object) => void>();
  const tellToken = (value: string) => listeners.get('registration')!({ value });

  beforeEach(() => {
    vi.useFakeTimers();
    vi.resetAllMocks();
    api.patch.mockResolvedValue(null);
    listeners.clear();
    const addListener = async (name: string, listener: (notice: object) => void) => {
      listeners.set(name, listener);
      return { remove: async () => {} };
    };
    onPhone({
      PushNotifications: { addListener, register },
      LocalNotifications: { addListener },
      Badge: { isSupported: isBadgeSupported },
    });
    TestBed.configureTestingModule({ providers: [withSqlite(), { provide: APIService, useValue: api }] });
  });

  it('leaves the phone alone if the app is built without push notifications', async () => {
    vi.spyOn(environment, 'HAS_PUSH_NOTIFICATIONS', 'get').mockReturnValue(false);
    const service = TestBed.inject(PushNotificationControllerService);
    await service.requestNotificationPermission();
    service.clearNotificationBadge();
    service.subscribeNotifications();
    service.deviceRegisterSubscription();
    expect(await service.registerDevice()).toBe(false);
    expect([...listeners.keys(), ...register.mock.calls, ...isBadgeSupported.mock.calls]).toEqual([]);
  });

  describe('the registration', () => {
    let service: PushNotificationControllerService;
    let userService: UserService;
    const getStoredToken = async () => (await userService.get())?.deviceToken;

    beforeEach(async () => {
      service = TestBed.inject(PushNotificationControllerService);
      userService = TestBed.inject(UserService);
      await userService.update({ employeeId: 7, deviceToken: '' });
      register.mockClear();
    });

    it('asks every 30 seconds until there is a token, and tells the server', async () => {
      const registration = service.registerDevice();
      tellToken('');
      await vi.advanceTimersByTimeAsync(60_000);
      expect(register).toHaveBeenCalledTimes(3);
      expect(api.post).not.toHaveBeenCalled();
      expect(await getStoredToken()).toBe('');

      tellToken('phone');
      expect(await registration).toBe(true);
      expect(api.post.mock.lastCall?.[1]).toEqual({ EmployeeID: 7, Token: 'phone' });
      expect(await getStoredToken()).toBe('phone');
    });

    it('follows a token that the push service replaces, if not at once, then at the next start', async () => {
      await userService.update({ deviceToken: 'old' });
      api.patch.mockRejectedValueOnce('No connection');
      tellToken('new');
      service.subscribeNotifications();
      await vi.waitFor(() => expect(api.patch).toHaveBeenCalledTimes(1));
      expect(await getStoredToken()).toBe('old');

      service.subscribeNotifications();
      await vi.waitFor(async () => expect(await getStoredToken()).toBe('new'));
      tellToken('new');
      await vi.advanceTimersByTimeAsync(0);
      const change = { EmployeeID: 7, OldToken: 'old', NewToken: 'new' };
      expect(api.patch.mock.calls.map(([, body]) => body)).toEqual([change, change]);
    });

    it('ends after six tries, or with the logout', async () => {
      const [first, second] = [service.registerDevice(), service.registerDevice(Infinity)];
      await vi.advanceTimersByTimeAsync(180_000);
      expect(await first).toBe(false);
      expect(register).toHaveBeenCalledTimes(6 + 7);
      await userService.clearData();
      await vi.advanceTimersByTimeAsync(180_000);
      expect(await second).toBe(false);
      expect(register).toHaveBeenCalledTimes(6 + 7);
    });

    it('writes nothing when the server answers after the logout', async () => {
      let answer = () => {};
      api.post.mockReturnValue(new Promise<void>(resolve => (answer = resolve)));
      tellToken('phone');
      const registration = service.registerDevice();
      await vi.waitFor(() => expect(api.post).toHaveBeenCalled());
      await userService.clearData();
      answer();
      expect(await registration).toBe(false);
      expect(await getStoredToken()).toBe('');
      expect(api.patch).not.toHaveBeenCalled();
    });
  });

  it.each([
    ['/tabs/agenda', true, false],
    ['/service-tabs/service-agenda', true, true],
    ['/timesheet-tabs/agenda-ts', true, true],
    ['/Settings', false, true],
  ])('a changed schedule that is tapped on %s', async (url, isRefreshed, isNew) => {
    const refresh = vi.fn();
    const presentToast = vi.fn();
    TestBed.overrideProvider(Router, { useValue: { url } });
    TestBed.overrideProvider(ToastService, { useValue: { presentToast } });
    const service = TestBed.inject(PushNotificationControllerService);
    TestBed.inject(EventService).events.EVENT_NOTIIFCATION_RECEIEVED.subscribe(refresh);

    const tap = service.onNotificationTap({ data: '{"type": "Schedule' });
    await vi.advanceTimersByTimeAsync(100);
    await tap;
    expect(refresh).toHaveBeenCalledTimes(isRefreshed ? 1 : 0);
    expect(presentToast.mock.calls).toEqual(isRefreshed ? [] : [['Schedule will update']]);
    expect(service.newNotification).toBe(isNew);
  });

  it.each([
    ['as JSON text', { data: '{"type":"EmployeeMessage","title":"Gate","message":"Code <4711>"}' }, 'Gate'],
    ['without a title', { title: 'Riverbend', data: { type: 'EmployeeMessage', message: 'Code <4711>' } }, 'Message'],
    ['without data', { type: 'EmployeeMessage', title: 'Riverbend', message: 'Code <4711>' }, 'Riverbend'],
  ])('opens a message that comes %s', async (_, notification, title) => {
    const create = vi.fn().mockResolvedValue({ present: async () => {} });
    TestBed.overrideProvider(ModalController, { useValue: { create } });
    await TestBed.inject(PushNotificationControllerService).onNotificationTap(notification);
    expect(create.mock.lastCall?.[0].componentProps).toEqual({ title, message: 'Code &#60;4711&#62;' });
  });
});
