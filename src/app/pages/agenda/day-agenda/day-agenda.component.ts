import { DatePipe, NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  ContentChild,
  DestroyRef,
  EventEmitter,
  Input,
  OnInit,
  Output,
  TemplateRef,
  ViewChild,
  inject,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { distinctUntilChanged, filter, firstValueFrom, merge } from 'rxjs';
import { AgendaItemTS, AgendaTS } from '../../../areas/agenda/agenda-item-ts';
import { AgendaTSService } from '../../../areas/agenda/agenda-ts.service';
import { TimesheetConfigAPIService } from '../../../areas/company/timesheet-config-api.service';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { ClockOnOffService } from '../../../areas/time/clock-on-off.service';
import { OpenTime, OpenTimeTexts } from '../../../areas/time/clock-record';
import { MissingProjectsService } from '../../../areas/time/missing-projects.service';
import { RunningBlock, ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { UnsubmittedTimesService } from '../../../areas/time/unsubmitted-times.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { addDays, formatDate } from '../../../base/basics/dates';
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
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { UserWarningsComponent } from '../../../components/user-warnings/user-warnings.component';
import { WorkdayClockComponent } from '../../../components/workday-clock/workday-clock.component';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { AgendaService, RefreshedPage } from '../../../shell/download/agenda.service';
import { SetupDownloadService } from '../../../shell/download/setup-download.service';

const ADDRESSES = { Service: '/service-tabs/service-agenda', Timesheet: '/timesheet-tabs/agenda-ts' };

/** How long other work waits until a slow phone has drawn the day, in milliseconds. */
const DRAWING_TIME = 100;

/** The single-project view in which Service shows only today and tomorrow. Any other one shows later days, too. */
const NEXT_DAY_ONLY = 2;

/**
 * The technician's day on the agendas of Timesheet and Service: his clock, and the work of the day. The page around it
 * gives the template for the lists of work.
 */
@Component({
  selector: 'day-agenda',
  templateUrl: './day-agenda.component.html',
  styleUrl: './day-agenda.component.scss',
  imports: [
    DatePipe,
    DatepickerButtonComponent,
    EmptyStateComponent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    NgTemplateOutlet,
    PlaceholderRowsComponent,
    TranslatePipe,
    UserWarningsComponent,
    WorkdayClockComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DayAgendaComponent implements OnInit, RefreshedPage {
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
  private readonly missingProjects = inject(MissingProjectsService);
  private readonly navParams = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly queue = inject(TimeSheetAPIMessageService);
  private readonly router = inject(Router);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly timesheetConfigAPIService = inject(TimesheetConfigAPIService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsubmittedTimes = inject(UnsubmittedTimesService);
  private readonly userService = inject(UserService);

  @Input({ required: true }) module!: 'Service' | 'Timesheet';

  /** The technician has come back to the page. Its day is read after this, so a listener may still choose another. */
  @Output() readonly entered = new EventEmitter<void>();
  /** The agenda, the settings or the technician's rights have been read again. */
  @Output() readonly updated = new EventEmitter<void>();

  currentDate = formatDate();
  agenda: AgendaTS = { scheduled: [], assigned: [] };
  /** False until the clock, the warnings and the work have been read. Until then, placeholders stand for all three. */
  hasRead = false;
  /** Whether the work of the day was read. Before that, an empty agenda doesn't mean a free day. */
  protected isLoaded = false;
  /** Whether the schedule was never downloaded, or the last attempt failed. */
  protected isScheduleMissing = false;
  isRecording = false;
  /** The first time entry that the technician recorded or typed, but has not submitted. */
  protected unsubmitted?: OpenTime & OpenTimeTexts;
  isRefreshing = false;
  getAgendaFromEvents = true;
  isBackgroundRefreshing = false;
  protected lastRefreshDateLabel?: string;
  singleProjectView = 0;
  /** The first and the last day that can be chosen. */
  protected firstDay?: string;
  protected lastDay?: string;

  @ContentChild('list') protected readonly list!: TemplateRef<{ $implicit: AgendaItemTS[]; heading: string }>;
  @ViewChild(UserWarningsComponent, { static: true }) private readonly warnings!: UserWarningsComponent;
  @ViewChild(WorkdayClockComponent, { static: true }) private readonly clock!: WorkdayClockComponent;

  private readonly today = new Today();
  private lastLoad = 0;
  private hasPullFailed = false;

  constructor() {
    const { events } = inject(EventService);
    merge(events.EVENT_SERVICE_REFRESH_AGENDA, events.EVENT_TIMESHEET_REFRESH_AGENDA)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.getAgenda());
    events.EVENT_NOTIIFCATION_RECEIEVED.pipe(takeUntilDestroyed()).subscribe(() => void this.pullTodaySchedules(false));
    inject(Platform)
      .resume.pipe(takeUntilDestroyed())
      .subscribe(() => void this.comeBack());
    // Updates the day once there is a signal again. Not at the start, which updates it anyway.
    this.networkService.isOnline$
      .pipe(
        distinctUntilChanged(),
        filter(isOnline => isOnline && this.hasRead && this.router.url.startsWith(this.address)),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.pullTodaySchedules());
  }

  async ngOnInit(): Promise<void> {
    this.releaseData();
    if (!(await this.isDownloaded())) await this.agendaService.doRefresh(this, this.module, { checkLocalData: false });
    void this.enter();
    // The tabs keep this page while another one lies over it, so the address tells when it shows again.
    this.router.events
      .pipe(
        filter(event => event instanceof NavigationEnd && event.urlAfterRedirects.startsWith(this.address)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe(() => {
        this.releaseData();
        this.entered.emit();
        void this.enter();
      });
    await this.userService.onCurrentModuleChange();
    if (!(await firstValueFrom(this.networkService.isOnline$))) return;
    // The settings, which the office may have changed, can wait until the day shows.
    if (!this.hasRead) await firstValueFrom(this.updated);
    await this.commonService.sleep(DRAWING_TIME);
    await this.timesheetConfigAPIService
      .downloadTimesheetConfig(false)
      .catch(error => this.logService.err('The settings stay as they were', error));
    this.updated.emit();
  }

  protected get address(): string {
    return ADDRESSES[this.module];
  }

  private get isService(): boolean {
    return this.module === 'Service';
  }

  private isDownloaded(): Promise<boolean | undefined> {
    return this.isService
      ? this.setupDownloadService.getIsServiceDownloaded()
      : this.setupDownloadService.getIsTimesheetDownloaded();
  }

  /**
   * Lets refreshes store their data again, which an open card prevents. Must not wait for anything: a card that is
   * restored may open right after, and must stay protected.
   */
  private releaseData(): void {
    this.agendaRefreshService.isAnyJobCardOpened = false;
  }

  private async enter(): Promise<void> {
    await this.clockOnOffService
      .processServiceData()
      .catch(error => this.logService.err('The clock-off was not decided', error));
    await this.comeBack();
  }

  /**
   * Updates the day. Otherwise time that is submitted here would replace what the office or another device has recorded
   * since.
   */
  private async comeBack(): Promise<void> {
    await this.getAgenda();
    // The refresh waits until the day is drawn, because a slow phone can't do both at once.
    await this.commonService.sleep(DRAWING_TIME);
    await this.pullTodaySchedules();
  }

  /** Shows what the device has stored of the day. */
  async getAgenda(): Promise<void> {
    const currentDate = this.today.follow(this.currentDate);
    const isNewDay = currentDate !== this.currentDate;
    this.currentDate = currentDate;
    // After midnight, a running refresh may still be for the day before. This one waits for it.
    if (isNewDay) void this.pullDay(true);
    this.dateTimeService.setDateForTimesheet(currentDate);
    const parts = [
      this.listWork(currentDate),
      this.warnings.checkWarnings(),
      this.clock.checkClockOnOffStatus(currentDate),
    ];
    // A part that can't be read stays as it was.
    const report = (error: unknown) => this.logService.err('getAgenda() failed', error);
    await Promise.all(parts.map(part => part.catch(report)));
    this.hasRead = true;
    this.updated.emit();
  }

  private async listWork(date: string): Promise<void> {
    const load = ++this.lastLoad;
    const [{ scheduled, assigned }, running, openTimes, lastRefresh, lastDownload, singleProjectView = 0] =
      await Promise.all([
        this.agendaTSService.getAgendaForSelectedDay(date, this.isService ? 'SE' : undefined, true),
        this.scheduleBlockTSService.getDbData(),
        this.unsubmittedTimes.get(),
        this.lastRefreshDateService.getFormattedLastServiceRefreshDate(),
        this.lastRefreshDateService.getFormattedLastTimesheetRefreshDate(),
        this.timesheetConfigService.getIsServiceSingleProjectView(),
      ]);
    const label = await this.agendaRefreshService.getLastUpdatedRefreshDateTime(lastRefresh, date);
    // A newer call of `getAgenda` has later data, or is for another day. This one then shows nothing.
    if (load !== this.lastLoad) return;
    this.isLoaded = true;
    this.isScheduleMissing = this.hasPullFailed || !(lastRefresh ?? lastDownload);
    this.isRecording = !!running && (!this.isService || !!running.isServiceModule);
    // Recorded time without a job isn't offered while another recording runs, because the page that it opens would show
    // that recording instead.
    const unsubmitted = openTimes.find(({ projectInfo }) => projectInfo || !running);
    this.unsubmitted = unsubmitted && { ...unsubmitted, ...this.clockOnOffService.describe(unsubmitted) };
    this.lastRefreshDateLabel = label;
    this.singleProjectView = singleProjectView;
    this.firstDay = singleProjectView ? formatDate() : undefined;
    this.lastDay = singleProjectView === NEXT_DAY_ONLY ? addDays(formatDate(), 1) : undefined;
    this.agenda = {
      scheduled: this.agendaTSService.sortAgendaItemsByTime(scheduled),
      assigned: assigned.filter(item => !scheduled.some(other => isSameProject(item, other))),
    };
  }

  /**
   * Brings the day up to date with the server. With `isQuiet` it shows neither a loader nor that there is no network.
   */
  async pullTodaySchedules(isQuiet = true): Promise<void> {
    void this.queue.autoRetryFailedMessages();
    void this.securityGroupService.loadUserSecurityGroup().then(() => this.updated.emit());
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
    const day = [this.currentDate, this.currentDate === formatDate(), !this.isService] as const;
    try {
      // `updateServiceSchedule` does nothing while another refresh runs, which may be for another day. `updateInTurn`
      // waits for that one.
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

  /** Downloads the whole module again. False when that failed. */
  async doRefresh(refresher?: RefresherCustomEvent): Promise<boolean> {
    const isOutsideCurrentWeek = this.agendaTSService.getIsOutSideCurrentWeek(this.currentDate);
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    const isRefreshed = await this.agendaService.doRefresh(this, this.module, { refresher, isOutsideCurrentWeek });
    // If a list of the module failed, at least this day is up to date.
    if (isOnline) await this.pullTodaySchedules(!isOutsideCurrentWeek);
    return isRefreshed;
  }

  protected async changeDate(date: string): Promise<void> {
    this.showDay(this.dateTimeService.convertToDBdateFormat(date));
    void this.getAgenda();
    const isOnline = await firstValueFrom(this.networkService.isOnline$);
    if (isOnline || this.agendaTSService.getIsOutSideCurrentWeek(this.currentDate))
      return this.pullTodaySchedules(false);
    const text = this.translate.instant('Schedule may be outdated. No internet connection found.');
    await this.toastService.presentToast(text);
  }

  /** Chooses the day that the next `getAgenda` shows. */
  showDay(date: string): void {
    this.today.follow(this.currentDate);
    this.currentDate = date;
    this.hasPullFailed = false;
  }

  /** Opens recorded time. If it has no job, quote or activity yet, the technician chooses one. */
  async openRecording({
    projectInfo,
    date = this.currentDate,
  }: Pick<RunningBlock, 'projectInfo' | 'date'>): Promise<void> {
    if (projectInfo)
      return this.openTimes({ projectInfo: await this.missingProjects.getStored(projectInfo), currentDate: date });
    await this.open('/schedule-block', { currentDate: date });
  }

  openTimes(params: object): Promise<void> {
    return this.open('/project-times', params);
  }

  private async open(address: string, params: object): Promise<void> {
    const [, root] = this.address.split('/');
    this.navParams.navParams = { ...params, page: `/${root}`, ...(this.isService && { moduleName: 'SE' }) };
    await this.navController.navigateForward(address);
  }
}

/** A job and a quote may have the same id. */
const isSameProject = (a: AgendaItemTS, b: AgendaItemTS) =>
  a.tarVEXId === b.tarVEXId && a.project.isQuote === b.project.isQuote;
