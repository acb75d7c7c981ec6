import { TestBed } from '@angular/core/testing';
import { LoadingController } from '@ionic/angular/loading-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { withServer } from '../../../testing/server';
import { AgendaItemTS } from '../../areas/agenda/agenda-item-ts';
import { AgendaTSService } from '../../areas/agenda/agenda-ts.service';
import { TimesheetConfig } from '../../areas/company/timesheet-config';
import { TimesheetConfigService } from '../../areas/company/timesheet-config.service';
import { Job } from '../../areas/projects/job';
import { STAGE_ARCHIVED, STAGE_INVOICED } from '../../areas/projects/project-stage';
import { Quote } from '../../areas/projects/quote';
import { ToastService } from '../../base/basics/toast.service';
import { MobileSecurityGroup } from '../../base/server/mobile-security-group';
import { MobileSecurityGroupService } from '../../base/server/mobile-security-group.service';
import { UserService } from '../../base/server/user.service';
import { fromServer } from '../../base/store/from-server';
import { ServerRecord } from '../../base/store/server-record';
import { AgendaRefreshService } from '../download/agenda-refresh.service';
import { SetupDownloadService } from '../download/setup-download.service';
import { Notification } from './notification';
import { NotificationOpenerService } from './notification-opener.service';

const loader = { present: vi.fn(), dismiss: vi.fn(), onDidDismiss: () => new Promise(() => {}) };
const Sections = { 1: { Departments: { 71: {} } } };
const notification: Notification = {
  type: 'ProjectScheduled',
  titleText: '',
  time: '',
  data: { project: 'Job', projectID: 57, scheduledDepartmentID: 71 },
};

/** What the technician gets: the address that opens, or the reason why none does. */
async function open(project: Job | Quote, config: ServerRecord = {}, rights: ServerRecord = {}): Promise<unknown> {
  await TestBed.inject(TimesheetConfigService).store(fromServer(TimesheetConfig, { CompanyId: 0, ...config }));
  const group = fromServer(MobileSecurityGroup, { general: rights, serviceQuotes: rights });
  vi.spyOn(TestBed.inject(MobileSecurityGroupService), 'getUserSecurityGroup').mockResolvedValue(group);
  const item = { tarVEXId: 57, associatedId: 71, project } as unknown as AgendaItemTS;
  const agenda = { scheduled: [item], assigned: [] };
  vi.spyOn(TestBed.inject(AgendaTSService), 'getAgendaForSelectedDay').mockResolvedValue(agenda);
  const navigate = vi.spyOn(TestBed.inject(NavController), 'navigateForward').mockResolvedValue(true);
  const tell = vi.spyOn(TestBed.inject(ToastService), 'presentToast').mockResolvedValue(undefined);
  const data = { ...notification.data, project: project.isQuote ? ('Quote' as const) : ('Job' as const) };
  await TestBed.inject(NotificationOpenerService).open({ ...notification, data }, 'SE');
  return [...navigate.mock.calls, ...tell.mock.calls].map(([first]) => first).join();
}

const job = (record: ServerRecord = {}) => fromServer(Job, { Id: 57, Sections, ...record });
const quote = (record: ServerRecord) => fromServer(Quote, { Id: 57, IsQuote: true, Sections, ...record });

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [withServer(), UserService] });
  const userService = TestBed.inject(UserService);
  await userService.update({ ...userService.create(), defaultCompany: { id: 0 } });
  vi.spyOn(TestBed.inject(LoadingController), 'create').mockResolvedValue(loader as never);
  await TestBed.inject(SetupDownloadService).update({ isServiceDownloaded: true });
  vi.spyOn(TestBed.inject(AgendaRefreshService), 'updateServiceSchedule').mockResolvedValue(true);
});

const ARCHIVED = { Stage: STAGE_ARCHIVED };
const INVOICED = { Stage: STAGE_INVOICED, IsFullyInvoiced: true };
const forbidden = { allowEditingArchivedJobs: 0, allowEditingInvoicedJobs: 0, allowEditingArchivedQuotes: 0 };
const allowed = { allowEditingArchivedJobs: 1, allowEditingInvoicedJobs: 1, allowEditingArchivedQuotes: 1 };

it.each<[string, Job | Quote, ServerRecord, ServerRecord, string]>([
  ['a job', job(), {}, {}, '/service-job-cards/71'],
  ['an archived job', job(ARCHIVED), {}, allowed, "This job is archived and can't be opened"],
  [
    'an archived job of a company that allows it',
    job(ARCHIVED),
    { IsRestrictArchived: 1 },
    allowed,
    '/service-job-cards/71',
  ],
  [
    'an archived job for a technician without the right to it',
    job(ARCHIVED),
    { IsRestrictArchived: 1 },
    forbidden,
    "This job is archived and can't be opened",
  ],
  ['an invoiced job', job(INVOICED), {}, allowed, "This job is fully invoiced and can't be opened"],
  ['a closed quote', quote({ Closed: true }), {}, allowed, "This quote is archived and can't be opened"],
  [
    'a closed quote of a company that allows it',
    quote({ Closed: true }),
    { IsAllowEditingArchivedQuotes: 1 },
    allowed,
    '/service-quote-cards/71',
  ],
  ['a job without its cost centre', job({ Sections: {} }), {}, {}, 'This is no longer available'],
])('opens %s only as company and rights allow', async (_, project, config, rights, expected) => {
  expect(await open(project, config, rights)).toBe(expected);
});

it('leads into the module in which it opens', async () => {
  const userService = TestBed.inject(UserService);
  await userService.setCurrentModule('TS');
  await open(job());
  expect([await userService.getCurrentModuleName(), userService.isServiceModule]).toEqual(['SE', true]);
});

it.each([['Server error'], [{ status: 500, message: 'Server error' }]])(
  'closes the loader and tells of %o',
  async failure => {
    vi.mocked(TestBed.inject(AgendaRefreshService).updateServiceSchedule).mockRejectedValue(failure);
    expect(await open(job())).toBe('Server error');
    expect(loader.dismiss).toHaveBeenCalled();
  },
);
