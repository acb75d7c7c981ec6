import { TestBed } from '@angular/core/testing';
import { withKeyValueStorage } from '../../../testing/local-store';
import { UserService } from '../../base/server/user.service';
import { SideMenuService } from './side-menu.service';

describe('SideMenuService', () => {
  let menu: SideMenuService;
  let users: UserService;
  const titles = () => [...menu.products, ...menu.menuNavItems].map(({ title }) => title);
  const modules = ['Quote and Sales', 'Timesheet', 'Service', 'Stock'];

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: withKeyValueStorage() });
    menu = TestBed.inject(SideMenuService);
    users = TestBed.inject(UserService);
  });

  it.each([
    ['nobody', undefined, ['Settings', 'Contact support']],
    ['whoever has logged out', { employeeId: 0 }, ['Settings', 'Contact support']],
    ['an older server', { employeeId: 7, mobileAPIVersion: '2.9' }, [...modules, 'Settings', 'Contact support']],
    [
      'a newer server',
      { employeeId: 7, mobileAPIVersion: '3.0' },
      [...modules, 'Notifications', 'Settings', 'Contact support'],
    ],
  ])('shows what there is for %s', async (_, user, expected) => {
    if (user) await users.update(user);
    await menu.setMenuItems();
    expect(titles()).toEqual(expected);
  });

  it('shows every entry once, for the latest user, when builds overlap', async () => {
    await users.update({
      employeeId: 7,
      name: 'Ann',
      defaultCompany: { name: 'Lee & Co', multiCompanyLabel: 'North' },
    });
    const early = menu.setMenuItems();
    const late = users.update({ name: 'Bea' }).then(() => menu.setMenuItems());
    await Promise.all([early, late, menu.setMenuItems()]);
    expect(titles()).toEqual([...modules, 'Settings', 'Contact support']);
    expect([menu.userName, menu.companyName]).toEqual(['Bea', 'North']);
  });
});
