import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withKeyValueStorage } from '../../../testing/local-store';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { TimeSheetAPIMessageService } from '../../base/queue/timesheet-api-message.service';
import { User } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { StateManagementService } from '../../base/store/state-management.service';
import { DEFAULT_MODULES } from './default-modules';
import { ModuleNavigationService } from './module-navigation.service';

const SERVICE = DEFAULT_MODULES.find(({ code }) => code === 'SE')!;
const SETTINGS = { title: 'Settings', component: 'Settings', icon: '' };

describe('ModuleNavigationService', () => {
  let service: ModuleNavigationService;
  let users: UserService;
  let opened: string[];

  beforeEach(() => {
    opened = [];
    const navigateRoot = async (address: string) => void opened.push(address);
    TestBed.configureTestingModule({
      providers: [withKeyValueStorage(), { provide: NavController, useValue: { navigateRoot } }],
    });
    service = TestBed.inject(ModuleNavigationService);
    users = TestBed.inject(UserService);
  });

  it('doesn’t open a module again, unless another page was opened since', async () => {
    const params = TestBed.inject(NavParamsService);
    await users.update({ employeeId: 7, currentModule: 'TS' });
    params.navParams = { asset: 1 };
    await service.openModule(SERVICE);
    expect(params.navParams).toEqual({});
    expect(users.isServiceModule).toBe(true);

    await service.openModule(SERVICE);
    await service.openPage(SETTINGS);
    await service.openModule(SERVICE);
    await service.openModule(SERVICE);
    expect(opened).toEqual(['/service-tabs', '/Settings', '/service-tabs']);
  });

  it('keeps what changes about the user while the module opens', async () => {
    await users.update({ employeeId: 7, name: 'Ann' });
    await Promise.all([service.openModule(SERVICE), users.update({ name: 'Bea' })]);
    expect(await users.get()).toMatchObject({ name: 'Bea', currentModule: 'SE' });
  });

  it('opens a module although a full phone keeps nothing', async () => {
    await users.update({ employeeId: 7, isDefaultTimesheet: true });
    vi.spyOn(users, 'setCurrentModule').mockRejectedValue('disk full');
    await service.openLastPage();
    await service.openModule(SERVICE);
    expect(opened).toEqual(['/timesheet-tabs', '/service-tabs']);
  });

  it.each<[string, Partial<User>, string]>([
    ['Timesheet before all others', { isDefaultTimesheet: true, isDefaultService: true }, '/timesheet-tabs'],
    ['Service before Stock', { isDefaultService: true, isDefaultStock: true }, '/service-tabs'],
    ['Stock', { isDefaultStock: true }, '/stock-po-list'],
    ['Sales when there is no other', {}, '/tabs'],
  ])('starts with %s', async (_, flags, address) => {
    await users.update({ employeeId: 7, ...flags });
    const send = vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'runTimsheetDataService');
    await service.openLastPage();
    expect(opened).toEqual([address]);
    expect(send).toHaveBeenCalled();
    expect(users.isServiceModule).toBe(address === '/service-tabs');
  });

  it('returns to the page that was left for another app', async () => {
    const state = { lastPage: '/invoice-payment', lastAction: 'takePayment', navParams: { invoiceId: 3 } };
    await TestBed.inject(StateManagementService).store(state);
    await users.update({ employeeId: 7, currentModule: 'SE' });
    const send = vi.spyOn(TestBed.inject(TimeSheetAPIMessageService), 'runTimsheetDataService');
    await service.openLastPage();
    expect(opened).toEqual(['/invoice-payment']);
    expect(send).toHaveBeenCalled();
    expect(TestBed.inject(NavParamsService).navParams).toEqual({ invoiceId: 3, loadLastState: true });
    expect(users.isServiceModule).toBe(true);
  });
});
