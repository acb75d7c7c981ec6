import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { AlertOptions, AlertService } from '../../base/basics/alert.service';
import { EventService } from '../../base/basics/event.service';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { ApiMessageDbService } from '../../base/queue/api-message-db.service';
import { ServiceRefreshService } from './service-refresh.service';

const REQUEST = { refresher: undefined, refresh: true, callModule: 'Service' };

describe('ServiceRefreshService', () => {
  const navigateRoot = vi.fn();
  const present = vi.fn();
  const published: unknown[] = [];

  function setUp(url: string, unsent: object[] = []): ServiceRefreshService {
    vi.clearAllMocks();
    published.length = 0;
    TestBed.configureTestingModule({
      providers: [
        { provide: Router, useValue: { url } },
        { provide: NavController, useValue: { navigateRoot } },
        { provide: AlertService, useValue: { present } },
        { provide: ApiMessageDbService, useValue: { getTimesheetPendingMessages: async () => unsent } },
      ],
    });
    TestBed.inject(EventService).events.EVENT_SERVICE_PULL_DOWN_REFRESH.subscribe(data => published.push(data));
    return TestBed.inject(ServiceRefreshService);
  }

  it('asks before it refreshes while work is still to be sent', async () => {
    await setUp('/service-tabs/service-agenda', [{}]).confirmRefresh();
    expect(published).toEqual([]);
    const [options] = present.mock.lastCall as [AlertOptions];
    await options.proceedHandler?.({});
    expect(published).toEqual([REQUEST]);
  });

  it('hands the refresh to the agenda that it has to open first', async () => {
    await setUp('/service-job-overview').confirmRefresh();
    expect(present).not.toHaveBeenCalled();
    expect(published).toEqual([]);
    expect(navigateRoot).toHaveBeenCalledWith('/service-tabs');
    expect(TestBed.inject(NavParamsService).navParams).toEqual({ refreshRequired: true, refresherData: REQUEST });
  });
});
