/*
 * Checks the timesheet agenda mainly through `page.day`, calling its methods directly and reading
 * the resulting agenda instead of the rendered text. Network and navigation are replaced by mocks,
 * and the signal is a subject that starts as offline in each test. The cases cover opening
 * offline, refreshing after a return, merging the two lists of a day, answers that arrive out of
 * order, and the way to a running recording.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { BehaviorSubject, of } from 'rxjs';
import { nextRequest, withServer } from '../../../../testing/server';
import { AgendaItemTS } from '../../../areas/agenda/agenda-item-ts';
import { AgendaTSService } from '../../../areas/agenda/agenda-ts.service';
import { Job } from '../../../areas/projects/job';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { Quote } from '../../../areas/projects/quote';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { formatDate } from '../../../base/basics/dates';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { NetworkService } from '../../../base/device/network.service';
import { UserService } from '../../../base/server/user.service';
import { fromServer } from '../../../base/store/from-server';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { SetupDownloadService } from '../../../shell/download/setup-download.service';
import { AgendaTsPage } from './agenda-ts.page';

/**
 * Builds just the fields these tests need, hence the cast. Job and quote numbers are independent
 * here, so a job and a quote can both have number 2.
 */
const itemOf = (tarVEXId: number, { isQuote = false, startTime = '' } = {}) => {
  const project = fromServer<ProjectTS>(isQuote ? Quote : Job, { Id: tarVEXId, IsQuote: isQuote });
  return { tarVEXId, project, startTime, endTime: startTime, address: '' } as unknown as AgendaItemTS;
};

describe('AgendaTsPage', () => {
  const navigateForward = vi.fn();
  const showOfflineToast = vi.fn();
  const isOnline$ = new BehaviorSubject(false);
  let page: AgendaTsPage;

  beforeEach(async () => {
    // The subject is shared by the tests, and one of them switches it to true.
    isOnline$.next(false);
    // `UserService` comes after `withServer()`. The last provider of a token wins, so the tests
    // use the actual class.
    TestBed.configureTestingModule({
      providers: [
        withServer(),
        UserService,
        { provide: NetworkService, useValue: { isOnline$, showOfflineToast } },
        { provide: NavController, useValue: { navigateForward } },
      ],
    });
    // The setup has to count as downloaded before the page is created.
    await TestBed.inject(SetupDownloadService).update({ isTimesheetDownloaded: true });
    page = TestBed.createComponent(AgendaTsPage).componentInstance;
    page.day.module = 'Timesheet';
  });

  it('opens in a cellar without asking for a signal', async () => {
    const userService = TestBed.inject(UserService);
    vi.spyOn(userService, 'getBuildURL').mockReturnValue('demo.example.com');
    await userService.update({ mobileAPIVersion: '18.0', securityGroupID: 3 });
    await page.day.ngOnInit();
    // Waiting for this request proves that `ngOnInit` got as far as loading the security group.
    // Otherwise the missing toast could just mean that nothing had happened.
    await nextRequest('setup/securitygroup/3');
    expect(showOfflineToast).not.toHaveBeenCalled();
  });

  it.each([
    ['app', () => TestBed.inject(Platform).resume.next()],
    ['signal', () => isOnline$.next(true)],
  ])('refreshes the day when the %s comes back, so that a submit deletes no time of others', async (_, comeBack) => {
    vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/timesheet-tabs/agenda-ts');
    // The day is loaded once while offline, so the refresh checked below can come only from the
    // return of the app or the signal.
    await page.day.getAgenda();
    // From here on, whoever reads `isOnline$` anew finds a signal. The case with the app needs
    // this, because the shared subject stays false there. Code that subscribed earlier still
    // listens to that subject, which the other case uses.
    Object.assign(TestBed.inject(NetworkService), { isOnline$: of(true) });
    const refresh = vi.spyOn(TestBed.inject(AgendaRefreshService), 'updateServiceSchedule').mockResolvedValue(true);
    comeBack();
    // Exactly one call is expected, so a return must not trigger a second refresh.
    await vi.waitFor(() => expect(refresh).toHaveBeenCalledExactlyOnceWith(formatDate(), true, true));
  });

  // The scheduled items arrive as 13:00, 09:30 and have to be turned round. Job 1 is in both lists
  // and is dropped from the assigned ones. Quote 2 stays although a job 2 is scheduled, so the
  // comparison has to include the kind of project as well as the number.
  it('lists a job once that is both scheduled and due, and the hours in their order', async () => {
    vi.spyOn(TestBed.inject(AgendaTSService), 'getAgendaForSelectedDay').mockResolvedValue({
      scheduled: [itemOf(2, { startTime: '13:00' }), itemOf(1, { startTime: '09:30' })],
      assigned: [itemOf(1), itemOf(2, { isQuote: true })],
    });
    await page.day.getAgenda();
    expect(page.day.agenda.scheduled.map(({ startTime }) => startTime)).toEqual(['09:30', '13:00']);
    expect(page.day.agenda.assigned).toMatchObject([{ tarVEXId: 2, project: { isQuote: true } }]);
  });

  it('shows the day that was chosen last, whichever is read first', async () => {
    // Holds a function for each requested day that delivers its answer, so the test decides which
    // one arrives first. The item's number is the last digit of the date: 2026-03-05 gives 5.
    const days: Record<string, () => void> = {};
    vi.spyOn(TestBed.inject(AgendaTSService), 'getAgendaForSelectedDay').mockImplementation(
      date =>
        new Promise(
          resolve => (days[date] = () => resolve({ scheduled: [itemOf(Number(date.slice(-1)))], assigned: [] })),
        ),
    );
    // Both loads start before either is answered, and the chosen day is then 2026-03-05.
    const loads = ['2026-03-04', '2026-03-05'].map(date => {
      page.day.currentDate = date;
      return page.day.getAgenda();
    });
    await vi.waitFor(() => expect(Object.keys(days)).toHaveLength(2));
    // The later day is answered first. The answer for 2026-03-04 arrives last and must not replace
    // it, so item 5 has to remain.
    days['2026-03-05']();
    days['2026-03-04']();
    await Promise.all(loads);
    expect(page.day.agenda.scheduled).toMatchObject([{ tarVEXId: 5 }]);
  });

  // A recording with a project leads to the times of that project, one without to the schedule
  // block. In both cases the day of the recording, 2026-03-04, is handed over as `currentDate`.
  it.each([
    ['a job', { projectInfo: { tarVEXId: 4 } }, '/project-times'],
    ['no job yet', {}, '/schedule-block'],
  ])('leads to the day of a recording on %s', async (_, running, address) => {
    // The recording is stored before navigating, since the page has to find the running one by
    // itself.
    await TestBed.inject(ScheduleBlockTSService).store({ date: '2026-03-04', ...running });
    await page.onNavigateScheduleBlock();
    expect(navigateForward).toHaveBeenLastCalledWith(address);
    expect(TestBed.inject(NavParamsService).navParams).toMatchObject({ ...running, currentDate: '2026-03-04' });
  });
});
