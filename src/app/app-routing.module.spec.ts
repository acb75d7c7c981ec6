import { TestBed } from '@angular/core/testing';
import { ActivatedRouteSnapshot, Router } from '@angular/router';
import { UserService } from './base/server/user.service';
import { StartUpService } from './shell/session/start-up.service';
import { StartRoutingModule } from './start-routing.module';

describe('the route table', () => {
  function setUp(employeeId?: number): Router {
    const get = async () => (employeeId === undefined ? null : { employeeId });
    TestBed.configureTestingModule({
      imports: [StartRoutingModule],
      providers: [
        { provide: UserService, useValue: { get } },
        { provide: StartUpService, useValue: { needsLogin: Promise.resolve() } },
      ],
    });
    return TestBed.inject(Router);
  }

  function openPage({ routerState }: Router): ActivatedRouteSnapshot {
    let page = routerState.snapshot.root;
    while (page.firstChild) page = page.firstChild;
    return page;
  }

  it.each([
    ['/', '/login'],
    ['/timesheet-tabs', '/timesheet-tabs/agenda-ts'],
    ['/service-tabs', '/service-tabs/service-agenda'],
    ['/tabs', '/tabs/agenda'],
    ['/estimates-pricebook-tabs', '/estimates-pricebook-tabs/estimate'],
    ['/cost-centre-tabs', '/cost-centre-tabs/cost-centre'],
    ['/asset-new-v2', '/asset-new-v2'],
  ])('%s opens %s', async (address, expected) => {
    const router = setUp(7);
    // Some addresses only open from another page.
    await router.navigateByUrl('/login');
    await router.navigateByUrl(address);
    expect(router.url).toBe(expected);
  });

  it('guards ten addresses', async () => {
    const guarded = ['/billing', '/asset-new-v2', '/asset-details-v2', '/stock-po-list', '/stock-po'];
    guarded.push('/online-suppliers-list', '/audits', '/contracts', '/email', '/tabs/agenda');
    const router = setUp(0);
    for (const address of [...guarded, '/tabs/drafts', '/agenda', '/Settings']) {
      await router.navigateByUrl(address);
      expect(router.url).toBe(guarded.includes(address) ? '/login' : address);
    }
  });

  it('starts anew when the app is reloaded on a page that needs data from the page before', async () => {
    const router = setUp(7);
    for (const expected of ['/login', '/project-search']) {
      await router.navigateByUrl('/project-search');
      expect(router.url).toBe(expected);
    }
  });

  it('hands over a parameter, and matches nothing without one that is required', async () => {
    const router = setUp(7);
    await router.navigateByUrl('/Settings');
    await router.navigateByUrl('/service-job-cards/31');
    expect(openPage(router).params).toEqual({ costcenter: '31' });
    await expect(router.navigateByUrl('/service-job-cards')).rejects.toThrow();
    await expect(router.navigateByUrl('/nowhere')).rejects.toThrow();
    expect(router.url).toBe('/service-job-cards/31');
  });
});
