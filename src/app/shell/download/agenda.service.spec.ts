import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { withSqlite } from '../../../testing/local-store';
import { LoadingService } from '../../base/basics/loading.service';
import { NetworkService } from '../../base/device/network.service';
import { UserAPIService } from '../../base/server/user-api.service';
import { UserService } from '../../base/server/user.service';
import { AgendaService } from './agenda.service';
import { AssignedDataService } from './assigned-data.service';

describe('AgendaService', () => {
  const isOnline$ = new BehaviorSubject(true);
  const showOfflineToast = vi.fn();
  const downloadAssignedData = vi.fn();
  const sendLanguage = vi.fn();
  const complete = vi.fn();
  let agendaService: AgendaService;
  let loadingService: LoadingService;
  let steps: string[];

  const page = {
    isRefreshing: false,
    getAgendaFromEvents: true,
    setTodaysDate: () => steps.push('today'),
    getAgenda: () => steps.push('agenda'),
  };
  const refresher = { target: { complete } } as never;

  beforeEach(() => {
    vi.resetAllMocks();
    isOnline$.next(true);
    steps = [];
    TestBed.configureTestingModule({
      providers: [
        withSqlite(),
        { provide: AssignedDataService, useValue: { downloadAssignedData } },
        { provide: NetworkService, useValue: { isOnline$, showOfflineToast } },
        { provide: UserAPIService, useValue: { sendLanguage } },
      ],
    });
    agendaService = TestBed.inject(AgendaService);
    loadingService = TestBed.inject(LoadingService);
    vi.spyOn(loadingService, 'present').mockImplementation(async () => void steps.push('loader'));
    vi.spyOn(loadingService, 'dismiss').mockImplementation(async () => void steps.push('closed'));
    sendLanguage.mockImplementation(async () => steps.push('language'));
    downloadAssignedData.mockImplementation(async () => {
      steps.push('download');
      expect(page).toMatchObject({ isRefreshing: true, getAgendaFromEvents: false });
    });
  });

  afterEach(() => expect(page).toMatchObject({ isRefreshing: false, getAgendaFromEvents: true }));

  it('downloads the module again and shows it', async () => {
    expect(await agendaService.doRefresh(page, 'Sales', { refresher })).toBe(true);
    expect(steps).toEqual(['today', 'loader', 'language', 'download', 'agenda', 'closed']);
    expect(downloadAssignedData).toHaveBeenCalledWith(true, 'Sales');
    expect(complete).toHaveBeenCalled();
  });

  it('leaves it to a page that shows another week to load its agenda and close the loader', async () => {
    const options = { checkLocalData: false, isOutsideCurrentWeek: true };
    expect(await agendaService.doRefresh(page, 'Timesheet', options)).toBe(true);
    expect(steps).toEqual(['loader', 'language', 'download']);
    expect(downloadAssignedData).toHaveBeenCalledWith(false, 'Timesheet');
  });

  it('asks the server for nothing while it is out of reach', async () => {
    isOnline$.next(false);
    expect(await agendaService.doRefresh(page, 'Sales', { refresher })).toBe(true);
    expect(steps).toEqual(['closed']);
    expect(showOfflineToast).toHaveBeenCalled();
    expect(complete).toHaveBeenCalled();
  });

  it.each([sendLanguage, downloadAssignedData])('keeps what the page shows when it fails', async failing => {
    failing.mockRejectedValue('Server error');
    expect(await agendaService.doRefresh(page, 'Service', { isOutsideCurrentWeek: true })).toBe(false);
    expect(steps).not.toContain('agenda');
    expect(steps.at(-1)).toBe('closed');
  });

  it('keeps the page in sight during a refresh that nobody asked for', async () => {
    TestBed.inject(UserService).isAutomaticBackgroundRequest = true;
    await agendaService.doRefresh(page, 'Service');
    await agendaService.doRefresh(page, 'Service');
    const [[first], [second]] = vi.mocked(loadingService.present).mock.calls;
    expect([first?.cssClass, second?.cssClass]).toEqual(['clearBackdrop', undefined]);
  });
});
