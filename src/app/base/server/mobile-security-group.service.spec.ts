import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { withSqlite } from '../../../testing/local-store';
import { APIService } from './api.service';
import { CommonService } from './common.service';
import { FeatureFlagService } from './feature-flag.service';
import { MobileSecurityGroupService } from './mobile-security-group.service';
import { UserService } from './user.service';

describe('what the technician may do', () => {
  const get = vi.fn();
  const isMobileAPIVersionGTE = vi.fn();
  let securityGroupService: MobileSecurityGroupService;

  beforeEach(async () => {
    vi.resetAllMocks();
    isMobileAPIVersionGTE.mockResolvedValue(true);
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: APIService, useValue: { get } },
        { provide: CommonService, useValue: { isMobileAPIVersionGTE } },
      ],
    });
    securityGroupService = TestBed.inject(MobileSecurityGroupService);
    await TestBed.inject(UserService).update({ securityGroupID: 5, defaultCompany: { id: 3 } });
  });

  it('comes from the server, and from the table while the server can’t be reached', async () => {
    get.mockResolvedValueOnce([{ Id: 5 }]).mockRejectedValueOnce('offline');
    expect((await securityGroupService.getUserSecurityGroup()).tarVEXId).toBe(5);
    expect(get).toHaveBeenCalledWith('companies/3/setup/securitygroup/5', { skipOfflineAlert: true });
    expect((await securityGroupService.loadUserSecurityGroup()).tarVEXId).toBe(5);
  });

  it('is what the device knows while a slow server is asked', async () => {
    get.mockResolvedValueOnce([{ Id: 5, general: { viewPricing: 0 } }]).mockReturnValue(new Promise(() => {}));
    await securityGroupService.loadUserSecurityGroup();
    const afterRestart = TestBed.runInInjectionContext(() => new MobileSecurityGroupService());
    for (const service of [securityGroupService, afterRestart]) {
      if (service === securityGroupService) void service.loadUserSecurityGroup();
      expect((await service.getUserSecurityGroup()).general.viewPricing).toBe(0);
    }
  });

  it('comes from the server once the first page shows, if the device knows it', async () => {
    get.mockResolvedValue([{ Id: 5 }]);
    await securityGroupService.loadUserSecurityGroup();
    get.mockClear();
    vi.useFakeTimers({ toFake: ['setInterval'] });
    const afterRestart = TestBed.runInInjectionContext(() => new MobileSecurityGroupService());
    expect((await afterRestart.getUserSecurityGroup()).tarVEXId).toBe(5);
    expect(get).not.toHaveBeenCalled();
    vi.advanceTimersByTime(3000);
    await vi.waitFor(() => expect(get).toHaveBeenCalledOnce());
  });

  it('is everything by default when the server has no such group, or no groups', async () => {
    get.mockResolvedValue([]);
    expect((await securityGroupService.loadUserSecurityGroup()).tarVEXId).toBeFalsy();
    get.mockClear();
    isMobileAPIVersionGTE.mockResolvedValue(false);
    expect((await securityGroupService.loadUserSecurityGroup()).tarVEXId).toBeFalsy();
    expect(get).not.toHaveBeenCalled();
  });

  it('includes no feature whose server version can’t be told', async () => {
    const isEnabled = () => firstValueFrom(TestBed.inject(FeatureFlagService).isEnabled$('editSiteNotes'));
    expect(await isEnabled()).toBe(true);
    isMobileAPIVersionGTE.mockRejectedValue('');
    expect(await isEnabled()).toBe(false);
  });
});
