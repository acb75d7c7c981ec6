import { TestBed } from '@angular/core/testing';
import { withSqlite } from '../../../testing/local-store';
import { APIService } from '../../base/server/api.service';
import { TimesheetConfigAPIService } from './timesheet-config-api.service';
import { TimesheetConfigService } from './timesheet-config.service';

it('downloads how each company records time', async () => {
  const get = vi.fn().mockResolvedValue({ data: [{ Id: 1, ScheduleFormat: 15, IsRestrictArchived: 1 }], headers: {} });
  TestBed.configureTestingModule({ providers: [withSqlite(), { provide: APIService, useValue: { get } }] });
  await TestBed.inject(TimesheetConfigAPIService).downloadTimesheetConfig(false);
  expect(get).toHaveBeenCalledWith('companies/0/timesheetConfig/?module=CM', expect.anything());
  const [config] = await TestBed.inject(TimesheetConfigService).get();
  expect(config).toMatchObject({
    companyId: 0,
    scheduleFormat: 15,
    // What the server says about archived jobs goes for invoiced ones that it doesn't mention.
    isRestrictInvoiced: 1,
    isEnablePOFromJobsAndQuotes: 1,
  });
});
