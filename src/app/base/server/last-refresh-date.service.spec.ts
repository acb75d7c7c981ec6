import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { DateTimeService } from '../basics/date-time.service';
import { LastRefreshDateService } from './last-refresh-date.service';

describe('LastRefreshDateService', () => {
  let dates: LastRefreshDateService;

  beforeEach(() => {
    const timeStamp = () => '2024-05-01 10:22:33.123+05:30';
    TestBed.configureTestingModule({
      providers: [withSqlite(), { provide: DateTimeService, useValue: { timeStamp } }],
    });
    dates = TestBed.inject(LastRefreshDateService);
  });

  it('sends the clock time of the device, labelled GMT', async () => {
    await dates.setSaleRefreshDate();
    expect((await dates.getLastRefreshDate())?.salesRefreshDate).toBe('2024-05-01 10:22:33.123+05');
    expect(await dates.getFormattedLastSalesRefreshDate()).toBe('Wed, 01 May 2024 10:22:33 GMT');
    expect(await dates.getFormattedLastServiceRefreshDate()).toBeNull();
  });

  it('loses no date when two modules finish at once', async () => {
    await Promise.all([dates.setServiceRefreshDate(), dates.setServiceFullSyncDate()]);
    expect(Object.keys((await dates.getLastRefreshDate())!)).toEqual(['serviceRefreshDate', 'serviceFullSyncDate']);
    await dates.delete();
    expect(await dates.getLastRefreshDate()).toBeNull();
  });
});
