import { ComponentFixture, TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../testing/server';
import { textsOf } from '../../../testing/texts-of';
import { MobileStatus } from '../../areas/company/mobile-status';
import { MobileStatusesService } from '../../areas/company/mobile-statuses.service';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { Job } from '../../areas/projects/job';
import { OpenCard } from '../../areas/service/open-card';
import { NavParamsService } from '../../base/basics/nav-params.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { CostCenterOverviewComponent } from './cost-center-overview.component';

const DAY = '2030-03-04';
const costCentre = (
  DepartmentName: string,
  DepartmentID: number,
  ...logs: [StatusID: number, JobcardDate: string][]
) => ({
  DepartmentName,
  DepartmentID,
  MobileStatusLogs: logs.map(([StatusID, JobcardDate]) => ({ StatusID, JobcardDate })),
});
const PLUMBING = 501;
const DRAIN = 502;
const GAS = 503;
const job = fromServer(Job, {
  Id: 1001,
  IsService: true,
  CreatedEmployeeID: 8,
  Sections: {
    10: { SectionName: 'Extra', IsSectionVariational: true, Departments: { 504: costCentre('Valves', 101) } },
    20: {
      Departments: {
        [PLUMBING]: costCentre('Plumbing', 101, [10, DAY], [11, DAY], [10, '2030-03-05']),
        [DRAIN]: costCentre('Drain', 101),
        [GAS]: costCentre('Gas', 102),
      },
    },
  },
});

const navigateForward = vi.fn();
const pop = vi.fn();
let fixture: ComponentFixture<CostCenterOverviewComponent>;

async function show(isSingleProjectView: number, servicejobCard?: Partial<OpenCard>): Promise<string[]> {
  TestBed.configureTestingModule({
    providers: [withServer(), UserService, { provide: NavController, useValue: { navigateForward, pop } }],
  });
  vi.spyOn(TestBed.inject(TimesheetConfigService), 'getIsServiceSingleProjectView').mockResolvedValue(
    isSingleProjectView,
  );
  await TestBed.inject(UserService).update({ employeeId: 7, assignedCostCenters: [101] });
  const statuses = [
    { ID: 10, Name: 'Travelling' },
    { ID: 11, Name: 'Onsite' },
  ];
  await TestBed.inject(MobileStatusesService).store(
    statuses.map(status => fromServer(MobileStatus, status)),
    true,
  );
  fixture = TestBed.createComponent(CostCenterOverviewComponent);
  for (const [name, value] of Object.entries({ projectInfo: job, currentDate: DAY, servicejobCard }))
    fixture.componentRef.setInput(name, value);
  fixture.autoDetectChanges();
  await vi.waitFor(() => expect(rows()).toHaveLength(4));
  return textsOf(fixture.nativeElement);
}

const rows = () => [...(fixture.nativeElement as HTMLElement).querySelectorAll<HTMLIonItemElement>('ion-item[button]')];
const cardOf = (associatedId: number, more: object = {}) =>
  ({ schedule: { associatedId }, hasEdits: true, ...more }) as unknown as OpenCard;

async function tap(name: string): Promise<void> {
  rows()
    .find(row => row.textContent!.includes(name))!
    .click();
  await fixture.whenStable();
}

it('tells how far each cost centre is that day, the variations last', async () => {
  expect(await show(0)).toEqual([
    'In this job...',
    'Plumbing',
    'Onsite',
    'Drain',
    'Not Started',
    'Gas',
    'Not Started',
    'Variations',
    'Valves',
    'Not Started',
  ]);
  await tap('Gas');
  const message = expect.stringContaining('not assigned to you');
  await vi.waitFor(() => expect(document.querySelector('ion-toast')).toMatchObject({ message }));
  expect(navigateForward).not.toHaveBeenCalled();
});

it('the single project view locks all cost centres of somebody else’s job but that of the open card', async () => {
  await show(1, cardOf(DRAIN));
  expect(rows().map(({ disabled }) => disabled)).toEqual([true, false, true, true]);
});

it('saves the card below before another opens over it', async () => {
  const save = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  await show(0, cardOf(DRAIN, { save }));
  await tap('Plumbing');
  expect(navigateForward).not.toHaveBeenCalled();
  await tap('Plumbing');
  await vi.waitFor(() => expect(navigateForward).toHaveBeenCalledWith('/service-job-cards/501'));
  expect(TestBed.inject(NavParamsService).navParams).toMatchObject({ projectInfo: job, currentDate: DAY });
  pop.mockReturnValue(new Promise(() => undefined));
  await tap('Drain');
  await tap('Drain');
  expect(pop).toHaveBeenCalledOnce();
  expect(save).toHaveBeenCalledTimes(2);
});
