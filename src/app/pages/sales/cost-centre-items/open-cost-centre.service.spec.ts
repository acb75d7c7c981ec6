import { TestBed } from '@angular/core/testing';
import { withServer } from '../../../../testing/server';
import { Job } from '../../../areas/projects/job';
import { JobsService } from '../../../areas/projects/jobs.service';
import { TimesheetProjectsAPIService } from '../../../areas/projects/timesheet-projects-api.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { fromServer } from '../../../base/store/from-server';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';
import { OpenCostCentreService } from './open-cost-centre.service';

const jobOf = (totalInc: number) =>
  fromServer(Job, {
    Id: 1,
    Sections: { 2: { Departments: { 3: { DepartmentName: 'Drain', Totals: { totalInc } } } } },
  });

it('the job is read until it shows the last change, for the page that bills it next', async () => {
  const downloadProject = vi.fn().mockResolvedValueOnce(undefined).mockResolvedValue(jobOf(90));
  TestBed.configureTestingModule({
    providers: [
      withServer(),
      FormatCurrencyPipe,
      OpenCostCentreService,
      { provide: JobsService, useValue: { updateSections: async () => undefined } },
      { provide: TimesheetProjectsAPIService, useValue: { downloadProject } },
    ],
  });
  const { navParams } = TestBed.inject(NavParamsService);
  const [selectedSection] = jobOf(100).sections;
  const [selectedCostCentre] = selectedSection.costCenters;
  Object.assign(navParams, { projectInfo: jobOf(100), selectedSection, selectedCostCentre });
  const open = TestBed.inject(OpenCostCentreService);
  await open.getProjectInfo();
  expect(navParams['selectedCostCentre']).toBe(selectedCostCentre);
  await open.readMissed();
  expect(navParams['selectedCostCentre']).toMatchObject({ totals: { totalInc: 90 } });
  await open.readMissed();
  expect(downloadProject).toHaveBeenCalledTimes(2);
});
