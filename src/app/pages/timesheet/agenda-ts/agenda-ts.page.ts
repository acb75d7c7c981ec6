import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, DestroyRef, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { filter, firstValueFrom } from 'rxjs';
import { AgendaItemTS, AgendaTS } from '../../../areas/agenda/agenda-item-ts';
import { AgendaTSService } from '../../../areas/agenda/agenda-ts.service';
import { TimesheetConfigAPIService } from '../../../areas/company/timesheet-config-api.service';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { ClockOnOffService } from '../../../areas/time/clock-on-off.service';
import { RunningBlock, ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { StoppedRecording, StoppedRecordingsService } from '../../../areas/time/stopped-recordings.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { Today } from '../../../base/basics/today';
import { NetworkService } from '../../../base/device/network.service';
import { TimeSheetAPIMessageService } from '../../../base/queue/timesheet-api-message.service';
import { CommonService } from '../../../base/server/common.service';
import { LastRefreshDateService } from '../../../base/server/last-refresh-date.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { DatepickerButtonComponent } from '../../../components/datepicker-button/datepicker-button.component';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component';
import { ListTimelineComponent } from '../../../components/list-timeline/list-timeline.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { UserWarningsComponent } from '../../../components/user-warnings/user-warnings.component';
import { WorkdayClockComponent } from '../../../components/workday-clock/workday-clock.component';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { AgendaService, RefreshedPage } from '../../../shell/download/agenda.service';
import { SetupDownloadService } from '../../../shell/download/setup-download.service';

/** The technician's day: when it begins and ends, and the work in between. */
@Component({
  selector: 'page-agenda-ts',
  templateUrl: './agenda-ts.page.html',
  imports: [
    DatePipe,
    DatepickerButtonComponent,
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonFab,
    IonFabButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    ListTimelineComponent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    SyncErrorIconComponent,
    TranslatePipe,
    UserWarningsComponent,
    WorkdayClockComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AgendaTsPage implements OnInit, RefreshedPage {
  private readonly agendaRefreshService = inject(AgendaRefreshService);
  private readonly agendaService = inject(AgendaService);
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly clockOnOffService = inject(ClockOnOffService);
  private readonly commonService = inject(CommonService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly lastRefreshDateService = inject(LastRefreshDateService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly queue = inject(TimeSheetAPIMessageService);
  private readonly router = inject(Router);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly stoppedRecordings = inject(StoppedRecordingsService);
  private readonly timesheetConfigAPIService = inject(TimesheetConfigAPIService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  currentDate = formatDate();
  agenda: AgendaTS = { scheduled: [], assigned: [] };
  /** Until then placeholders stand for the clock, the warnings and the work, which appear together. */
  protected hasRead = false;
  /** Before that, nobody can tell that a day is free. */
  isLoaded = false;
  /** The schedule of the day never came, or didn't when it was last asked for. */
  isScheduleMissing = false;
  isRecording = false;
  /** What the technician recorded and hasn't submitted, the first of it. */
  unsubmitted?: StoppedRecording;
  isRefreshing = false;
  getAgendaFromEvents = true;
  isBackgroundRefreshing = false;
  lastRefreshDateLabel?: string;
  isServiceSingleProjectView = false;

  @ViewChild(UserWarningsComponent, { static: true }) private readonly warnings!: UserWarningsComponent;
  @ViewChild(WorkdayClockComponent, { static: true }) private readonly clock!: WorkdayClockComponent;

  private readonly today = new Today();
  private lastLoad = 0;
  private hasPullFailed = false;

  constructor() {
    const { events } = inject(EventService);
    events.EVENT_TIMESHEET_REFRESH_AGENDA.pipe(takeUntilDestroyed()).subscribe(() => void this.getAgenda());
    events.EVENT_NOTIIFCATION_RECEIEVED.pipe(takeUntilDestroyed()).subscribe(() => void this.pullTodaySchedules(false));
    inject(Platform)
      .resume.pipe(takeUntilDestroyed())
      .subscribe(() => {
        const { currentDate } = this;
        void this.getAgenda();
        // A pull that the night interrupted is of the day before.
        if (this.currentDate !== currentDate) void this.pullDay(true);
      });
  }

  async ngOnInit(): Promise<void> {
    if (!(await this.setupDownloadService.getIsTimesheetDownloaded()))
      await this.agendaService.doRefresh(this, 'Timesheet', { checkLocalData: false });
    this.isServiceSingleProjectView = !!(await this.timesheetConfigService.getIsServiceSingleProjectView());
    void this.enter();
    // The tabs keep the page while others lie over it.
    this.router.events
      .pipe(
        filter(
          event => event instanceof NavigationEnd && event.urlAfterRedirects.startsWith('/timesheet-tabs/agenda-ts'),
        ),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe(() => void this.enter());
    await this.userService.onCurrentModuleChange();
    if (!(await firstValueFrom(this.networkService.isOnline$))) return;
    await this.timesheetConfigAPIService
      .downloadTimesheetConfig(false)
      .catch(error => this.logService.err('The settings stay as they were', error));
  }

  private async enter(): Promise<void> {
    this.commonService.enableMenuFlyout();
    this.agendaRefreshService.isAnyJobCardOpened = false;
    await this.clockOnOffService
      .processServiceData()
      .catch(error => this.logService.err('The clock-off was not decided', error));
    void this.getAgenda();
    void this.pullTodaySchedules();
    await this.securityGroupService.loadUserSecurityGroup();
  }

  /** Shows what the device has stored of the day. */
  async getAgenda(): Promise<void> {
    const currentDate = (this.currentDate = this.today.follow(this.currentDate));
    this.dateTimeService.setDateForTimesheet(currentDate);
    const parts = [
      this.listWork(currentDate),
      this.warnings.checkWarnings(),
      this.clock.checkClockOnOffStatus(currentDate),
    ];
    // One that can't be read stays as it was.
    const report = (error: unknown) => this.logService.err('getAgenda() failed', error);
    await Promise.all(parts.map(part => part.catch(report)));
    this.hasRead = true;
  }

  private async listWork(date: string): Promise<void> {
    const load = ++this.lastLoad;
    const isRecording = await this.scheduleBlockTSService.onIsRecording();
    const [unsubmitted] = await this.stoppedRecordings.get();
    const lastRefresh = await this.lastRefreshDateService.getFormattedLastServiceRefreshDate();
    const lastDownload = await this.lastRefreshDateService.getFormattedLastTimesheetRefreshDate();
    const label = await this.agendaRefreshService.getLastUpdatedRefreshDateTime(lastRefresh, date);
    const { scheduled, assigned } = await this.agendaTSService.getAgendaForSelectedDay(date, undefined, true);
    // A later one knows more, or is of another day.
    if (load !== this.lastLoad) return;
    this.isLoaded = true;
    this.isScheduleMissing = this.hasPullFailed || !(lastRefresh ?? lastDownload);
    this.isRecording = isRecording;
    this.unsubmitted = unsubmitted;
    this.lastRefreshDateLabel = label;
    this.agenda = {
      scheduled: this.agendaTSService.sortAgendaItemsByTime(scheduled),
      assigned: assigned.filter(item => !scheduled.some(other => isSameProject(item, other))),
    };
  }

  /** Brings the day up to date with the server. Nobody is told of it while it is quiet. */
  async pullTodaySchedules(isQuiet = true): Promise<void> {
    void this.queue.autoRetryFailedMessages();
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    if (isQuiet) {
      if (isOnline && !this.isBackgroundRefreshing) await this.pullDay();
      return;
    }
    if (isOnline) {
      await this.loadingService.updateContentOrPresent(this.translate.instant('Refreshing...'));
      await this.pullDay(true);
    } else await this.networkService.showOfflineToast();
    await this.loadingService.dismiss();
  }

  private async pullDay(waits = false): Promise<void> {
    this.isBackgroundRefreshing = true;
    const day = [this.currentDate, this.currentDate === formatDate(), true] as const;
    try {
      // One that runs may be of another day.
      const isRefreshed = await (waits
        ? this.agendaRefreshService.updateInTurn(...day)
        : this.agendaRefreshService.updateServiceSchedule(...day));
      if (isRefreshed) this.hasPullFailed = false;
    } catch (error) {
      this.logService.err('pullTodaySchedules() failed', error);
      this.hasPullFailed = true;
    }
    await this.getAgenda();
    this.isBackgroundRefreshing = false;
  }

  /** Downloads the whole module again. */
  protected async doRefresh(refresher?: RefresherCustomEvent): Promise<void> {
    const isOutsideCurrentWeek = this.agendaTSService.getIsOutSideCurrentWeek(this.currentDate);
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    await this.agendaService.doRefresh(this, 'Timesheet', { refresher, isOutsideCurrentWeek });
    // Of a list that failed the day at least.
    if (isOnline) await this.pullTodaySchedules(!isOutsideCurrentWeek);
  }

  protected async changeDate(date: string): Promise<void> {
    this.today.follow(this.currentDate);
    this.currentDate = this.dateTimeService.convertToDBdateFormat(date);
    this.hasPullFailed = false;
    void this.getAgenda();
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    if (isOnline || this.agendaTSService.getIsOutSideCurrentWeek(this.currentDate))
      return this.pullTodaySchedules(false);
    const text = this.translate.instant('Schedule may be outdated. No internet connection found.');
    await this.toastService.presentToast(text);
  }

  /** Leads to what is being recorded, or else to new time. */
  async onNavigateScheduleBlock(): Promise<void> {
    await this.openRecording((await this.scheduleBlockTSService.getDbData()) ?? {});
  }

  protected async openRecording({ projectInfo, date = this.currentDate }: RunningBlock): Promise<void> {
    if (projectInfo) return this.openTimes({ projectInfo, currentDate: date });
    this.navParams.navParams = { currentDate: date, page: '/timesheet-tabs' };
    await this.navController.navigateForward('/schedule-block');
  }

  protected openProject({ project: projectInfo, scheduleBlockId, schedule }: AgendaItemTS): Promise<void> {
    return this.openTimes({ projectInfo, scheduleBlockId, schedule, currentDate: this.currentDate });
  }

  private async openTimes(params: object): Promise<void> {
    this.navParams.navParams = { ...params, page: '/timesheet-tabs' };
    await this.navController.navigateForward('/project-times');
  }
}

/** A job and a quote may have the same id. */
const isSameProject = (a: AgendaItemTS, b: AgendaItemTS) =>
  a.tarVEXId === b.tarVEXId && a.project.isQuote === b.project.isQuote;
