import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { withSqlite } from '../../../testing/local-store';
import { NetworkService } from '../device/network.service';
import { APIService } from './api.service';
import { MobileActivityLogAPIService } from './mobile-activity-log-api.service';
import { UserService } from './user.service';

describe('what was created on the device', () => {
  const post = vi.fn();

  const create = async (isOnline: boolean, mobileAPIVersion: string) => {
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: APIService, useValue: { post } },
        { provide: NetworkService, useValue: { isOnline$: of(isOnline) } },
      ],
    });
    await TestBed.inject(UserService).update({ defaultCompany: { id: 3 }, mobileAPIVersion });
    await TestBed.inject(MobileActivityLogAPIService).submitMobileActivityLog('create_site');
  };

  beforeEach(() => void post.mockReset());

  it.each([
    [true, '17.0', 1],
    [true, '16.9', 0],
    [false, '17.0', 0],
  ])('is reported when the device is online (%s) and the server (%s) takes it', async (isOnline, version, reports) => {
    await create(isOnline, version);
    expect(post).toHaveBeenCalledTimes(reports);
  });

  it('is reported under Service by default, and nobody has to care when that fails', async () => {
    post.mockRejectedValue('Server error');
    await create(true, '21.0');
    expect(post).toHaveBeenCalledWith('companies/3/mobileActivityLogs/', { action: 'create_site', module: 'SE' });
  });
});
