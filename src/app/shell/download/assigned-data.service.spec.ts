import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { MissingTranslationHandler } from '@ngx-translate/core';
import { withSqlite } from '../../../testing/local-store';
import { AuditsTreeService } from '../../areas/audits/audits-tree.service';
import { Customer } from '../../areas/customers/customer';
import { CustomersService } from '../../areas/customers/customers.service';
import { ZonesService } from '../../areas/customers/zones.service';
import { ProjectsService } from '../../areas/sales/project.service';
import { EnglishText } from '../../base/basics/english-text';
import { EventService } from '../../base/basics/event.service';
import { LoadingService } from '../../base/basics/loading.service';
import { ToastService } from '../../base/basics/toast.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ApiMessageErrorService, UNREACHABLE } from '../../base/server/api-message-error.service';
import { APIService } from '../../base/server/api.service';
import { LastRefreshDateService } from '../../base/server/last-refresh-date.service';
import { UserService } from '../../base/server/user.service';
import { TableService } from '../../base/store/table.service';
import { AppEventsService } from '../session/app-events.service';
import { asDefault, DEFAULT_MODULES } from '../session/default-modules';
import { AssignedDataService } from './assigned-data.service';
import { SetupDownloadService } from './setup-download.service';

const [, TIMESHEET, SERVICE, STOCK] = DEFAULT_MODULES;

describe('AssignedDataService', () => {
  /** What the server answers for each resource: records or a failure. */
  let answers: Record<string, unknown>;
  let requests: { resource: string; since?: string | null }[];
  let texts: string[];
  let assignedDataService: AssignedDataService;
  let dates: LastRefreshDateService;
  let userService: UserService;
  let presentToast: ReturnType<typeof vi.spyOn>;
  let dismiss: ReturnType<typeof vi.spyOn>;

  const get = async (route: string, options?: { returnFullResponse?: boolean; modifiedSinceDate?: string }) => {
    const resource = route.replace(/^companies\/\d+\/|\/?\?.*$/g, '');
    requests.push({ resource, since: options?.modifiedSinceDate });
    const answer = answers[resource] ?? [];
    const data = typeof answer === 'function' ? await answer() : answer;
    if ('status' in data) throw data;
    return options?.returnFullResponse ? { data, headers: {}, status: 200 } : data;
  };
  const asked = (...resources: string[]) =>
    requests.map(({ resource }) => resource).filter(resource => resources.includes(resource));
  const failure = (status: number, message: string) => ({ status, message });
  const flags = () => TestBed.inject(SetupDownloadService).get();

  beforeEach(async () => {
    answers = { currentUser: { Id: 7 }, config: {} };
    requests = [];
    texts = [];
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: APIService, useValue: { get } },
        { provide: MissingTranslationHandler, useClass: EnglishText },
      ],
    });
    const loadingService = TestBed.inject(LoadingService);
    vi.spyOn(loadingService, 'updateContentOrPresent').mockImplementation(async text => void texts.push(text));
    dismiss = vi.spyOn(loadingService, 'dismiss').mockResolvedValue();
    presentToast = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue();
    assignedDataService = TestBed.inject(AssignedDataService);
    dates = TestBed.inject(LastRefreshDateService);
    userService = TestBed.inject(UserService);
    await userService.update({ ...asDefault(SERVICE), employeeId: 7, downloadImages: false });
  });

  it('downloads for the first time what the default module needs and the device lacks', async () => {
    await TestBed.inject(SetupDownloadService).update({ isTimesheetDownloaded: true });
    await assignedDataService.downloadAssignedData();
    const oneOfEach = ['currentUser', 'plants', 'customers', 'storageDevices', 'departmentAssets'];
    expect(asked(...oneOfEach)).toEqual(['customers', 'storageDevices', 'departmentAssets']);
    expect(await flags()).not.toHaveProperty('isStockDataDownloaded');
    requests = [];
    await assignedDataService.downloadAssignedData();
    await userService.update(asDefault(STOCK));
    await assignedDataService.downloadAssignedData();
    expect(requests).toEqual([]);
    expect(await flags()).toHaveProperty('isStockDataDownloaded', true);
  });

  it('asks which companies there are before the first module, also if the menu opened it', async () => {
    await assignedDataService.downloadAssignedData(false, 'Timesheet');
    expect(asked('config', 'plants')).toEqual(['config', 'plants']);
  });

  it('refreshes the rights and the user before a module, and tells what it is updating', async () => {
    await assignedDataService.downloadAssignedData(true, 'Service');
    expect(
      asked(
        'setup/securitygroup',
        'currentUser',
        'config',
        'plants',
        'customers',
        'storageDevices',
        'departmentAssets',
      ),
    ).toEqual([
      'setup/securitygroup',
      'currentUser',
      'config',
      'plants',
      'customers',
      'storageDevices',
      'departmentAssets',
    ]);
    expect(texts.slice(0, 3)).toEqual(['Updating Mobile Security Group', 'Updating User...', 'Updating Activities...']);
    expect(asked('catalogs')).toHaveLength(1);

    await userService.update({ downloadImages: true });
    requests = [];
    await assignedDataService.downloadAssignedData(true, 'Timesheet');
    await assignedDataService.downloadAssignedData(true, 'Sales');
    await assignedDataService.downloadAssignedData(true, 'Sales');
    const images = requests.filter(({ resource }) => ['catalogs', 'prebuilds'].includes(resource));
    // The first refresh with images has to ask for all items, because those that haven't changed lack theirs, too.
    expect(images.map(({ since }) => !since)).toEqual([true, true, true, true, false, false, false, false]);
  });

  it.each([
    [false, '2 of 3', 'Downloading customers: Package 2 of 3'],
    [true, '2 of 3', 'Updating customers: package 2 of 3'],
    [true, 'saving', 'Saving customers for use offline.'],
  ])('tells of the pages of a list (refresh: %s, %s)', async (isRefresh, counter, text) => {
    const publish = () => TestBed.inject(EventService).publish('EVENT_PAGE_COUNTER', { counter, type: 'customers' });
    answers['customers'] = () => {
      publish();
      return [];
    };
    await assignedDataService.downloadAssignedData(isRefresh, 'Sales');
    expect(texts).toContain(text);
    texts = [];
    publish();
    expect(texts).toEqual([]);
  });

  it('asks next for what has changed since it began, and again for that when a request failed', async () => {
    const since = () => requests.find(({ resource }) => resource === 'customers')?.since;
    const refresh = async (time: string) => {
      requests = [];
      vi.spyOn(dates, 'getTimeStamp').mockReturnValue(`2024-05-01 ${time}.000+10`);
      await assignedDataService.downloadAssignedData(true, 'Sales');
    };
    await refresh('08:00:00');
    expect(since()).toBeNull();
    answers['setup/zones'] = failure(500, 'Server error');
    await refresh('09:00:00');
    expect(since()).toBe('Tue, 30 Apr 2024 06:00:00 GMT');
    answers['setup/zones'] = [];
    await refresh('10:00:00');
    expect(since()).toBe('Tue, 30 Apr 2024 06:00:00 GMT');
    await refresh('11:00:00');
    expect(since()).toBe('Tue, 30 Apr 2024 08:00:00 GMT');
    expect(presentToast).not.toHaveBeenCalled();
  });

  it('leaves the technician logged in when the first download was not complete', async () => {
    answers['plants'] = failure(503, 'Busy');
    await userService.update(asDefault(TIMESHEET));
    await assignedDataService.downloadAssignedData();
    expect(await userService.isLoggedIn()).toBe(true);
    expect(await dates.getFormattedLastTimesheetRefreshDate()).toBeNull();
  });

  describe('when a download fails', () => {
    const customer = (Id: number) => ({ Id, CompanyName: 'Acme' });
    let customers: CustomersService;

    beforeEach(async () => {
      customers = TestBed.inject(CustomersService);
      answers['setup/zones'] = [{ Id: 1 }];
      answers['customers'] = [customer(5)];
      answers['prebuilds'] = failure(0, UNREACHABLE);
      await customers.store(Object.assign(new Customer(), { companyName: 'Made here' }));
      await TestBed.inject(ApiMessageDbService).store(new ApiMessage());
      await TestBed.inject(SetupDownloadService).update({ isTimesheetDownloaded: true });
    });

    it('for the first time, takes back what came of the module, but nothing that is still to be sent', async () => {
      await expect(assignedDataService.downloadAssignedData(false, 'Sales')).rejects.toEqual({
        success: false,
        message: UNREACHABLE,
      });
      expect(asked('serviceFees', 'taskcategory')).toEqual([]);
      expect((await customers.get()).map(({ companyName }) => companyName)).toEqual(['Made here']);
      expect(await TestBed.inject(ZonesService).getCount()).toBe(0);
      expect(await TestBed.inject(ApiMessageDbService).getCount()).toBe(1);
      expect(await flags()).toEqual({ isTimesheetDownloaded: true });
      expect(await userService.isLoggedIn()).toBe(false);
      expect(dismiss).toHaveBeenCalled();
      expect(presentToast).toHaveBeenCalledExactlyOnceWith('You need to be online', expect.anything());
    });

    it.each([
      ['audits', { AuditsTree: [{ Id: 1 }] }, 'stock', AuditsTreeService],
      ['runsheet', { Jobs: [{ Id: 1 }] }, 'taskcategory', ProjectsService],
    ])('for the first time, leaves no %s without the rest of its module', async (resource, answer, next, table) => {
      answers = { ...answers, prebuilds: [], [resource]: answer, [next]: failure(0, 'No connection') };
      await expect(assignedDataService.downloadAssignedData()).rejects.toMatchObject({ success: false });
      expect(asked(resource)).toHaveLength(1);
      expect(await TestBed.inject<TableService<object>>(table).getCount()).toBe(0);
    });

    it('later on, keeps what is there', async () => {
      await expect(assignedDataService.downloadAssignedData(true, 'Sales')).rejects.toMatchObject({ success: false });
      expect(await customers.getCount()).toBe(2);
    });

    it('as the session has expired, leaves it to the logout to say so', async () => {
      const { message } = TestBed.inject(ApiMessageErrorService).apiErrorCodes.INVALID_REFRESH_TOKEN;
      answers['customers'] = failure(400, message);
      await expect(assignedDataService.downloadAssignedData()).rejects.toEqual({ success: false, message });
      expect(asked('storageDevices')).toEqual([]);
      expect(await flags()).toEqual({ isTimesheetDownloaded: true });
      expect(presentToast).not.toHaveBeenCalled();
    });
  });

  it('puts nothing into the tables that a logout has emptied meanwhile', async () => {
    answers['taskcategory'] = async () => {
      await userService.clearData();
      return [];
    };
    await expect(assignedDataService.downloadAssignedData(false, 'Sales')).rejects.toMatchObject({ success: false });
    expect(await userService.isLoggedIn()).toBe(false);
    expect(await flags()).toBeNull();
  });

  it('does one thing after the other, and nothing twice', async () => {
    const runs = [
      assignedDataService.downloadAssignedData(true, 'Timesheet'),
      assignedDataService.downloadAssignedData(true, 'Timesheet'),
      assignedDataService.downloadAssignedData(true, 'Sales'),
    ];
    await Promise.all(runs);
    expect(asked('currentUser', 'plants', 'customers')).toEqual(['currentUser', 'plants', 'currentUser', 'customers']);
    requests = [];
    await assignedDataService.downloadAssignedData(true, 'Sales');
    expect(asked('customers')).toHaveLength(1);
  });

  it('lets whoever has no default module choose one', async () => {
    const navigateForward = vi.spyOn(TestBed.inject(NavController), 'navigateForward').mockResolvedValue(true);
    await userService.update({ isDefaultService: false, currentModule: 'TS' });
    await assignedDataService.downloadAssignedData(true, 'Timesheet');
    expect(navigateForward).toHaveBeenCalledWith('/default-module-selection');
    expect((await userService.get())?.currentModule).toBe('');
  });

  it('downloads the stock again when materials were booked, without a word', async () => {
    TestBed.inject(AppEventsService).subscribe();
    TestBed.inject(EventService).publish('UPDATE_STOCK');
    await vi.waitFor(() => expect(asked('stock')).toHaveLength(1));
    expect(texts).toEqual([]);
  });
});
