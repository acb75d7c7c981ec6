import { TestBed } from '@angular/core/testing';
import { APIService } from '../../base/server/api.service';
import { UserService } from '../../base/server/user.service';
import { NotificationDeviceAPIService } from './notification-device-api.service';

describe('NotificationDeviceAPIService', () => {
  const device = { employeeId: 7, token: 'phone' };
  const userService = { logouts: 0, getDefaultCompanyID: async () => 3 };
  const post = vi.fn();
  let service: NotificationDeviceAPIService;

  beforeEach(() => {
    vi.useFakeTimers();
    post.mockReset().mockRejectedValue('No connection');
    TestBed.configureTestingModule({
      providers: [
        { provide: APIService, useValue: { post } },
        { provide: UserService, useValue: userService },
      ],
    });
    service = TestBed.inject(NotificationDeviceAPIService);
  });

  it('registers again after ten seconds, until the server takes it', async () => {
    post.mockRejectedValueOnce('No connection').mockRejectedValueOnce('No connection').mockResolvedValue(null);
    const registration = service.registerDeviceToken(device);
    await vi.advanceTimersByTimeAsync(19_999);
    expect(post).toHaveBeenCalledTimes(2);
    await vi.advanceTimersByTimeAsync(1);
    await registration;
    expect(post).toHaveBeenCalledTimes(3);
    const request = ['companies/3/registerDevice/?module=CM', { EmployeeID: 7, Token: 'phone' }];
    for (const call of post.mock.calls) expect(call.slice(0, 2)).toEqual(request);
  });

  it.each([
    ['after its last attempt', 5, () => {}, 6],
    ['at once without another attempt', 0, () => {}, 1],
    ['when the employee has logged out', 5, () => userService.logouts++, 1],
  ])('gives up %s', async (_, attemptsLeft, meanwhile, requests) => {
    const failure = service.registerDeviceToken(device, attemptsLeft).catch(error => error);
    await vi.advanceTimersByTimeAsync(5_000);
    meanwhile();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await failure).toBe('No connection');
    expect(post).toHaveBeenCalledTimes(requests);
  });
});
