import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe } from '@ngx-translate/core';
import { FreeTime, gapsOf, latestEnd } from '../../../areas/agenda/day-times';
import { DayTime, DayTimesService } from '../../../areas/agenda/day-times.service';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { ClockOnOffService } from '../../../areas/time/clock-on-off.service';
import { CLOCK_OFF, CLOCK_ON, ClockStatus } from '../../../areas/time/clock-record';
import { MINUTES_OF_DAY, minutesOf, timeOf } from '../../../areas/time/time-selection-utils.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { addDays, formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { Today } from '../../../base/basics/today';
import { UserService } from '../../../base/server/user.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { DatepickerButtonComponent } from '../../../components/datepicker-button/datepicker-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { DiscardTimeService } from './discard-time.service';
import { TimesReportComponent } from './times-report.component';

interface ClockTime {
  /** The time in the technician's format. */
  text: string;
  /** The time rounded to the steps of the company, in minutes since midnight. */
  minutes: number;
}

/** A day of the technician's time along a scale of hours, with its gaps and conflicts. */
@Component({
  selector: 'page-times',
  templateUrl: './times.page.html',
  styleUrl: './times.page.scss',
  imports: [
    AnimateDirective,
    DatePipe,
    DatepickerButtonComponent,
    IonButton,
    IonContent,
    IonIcon,
    PageHeaderComponent,
    SyncErrorIconComponent,
    TimesReportComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimesPage {
  private readonly agendaRefreshService = inject(AgendaRefreshService);
  private readonly clockOnOffService = inject(ClockOnOffService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly dayTimesService = inject(DayTimesService);
  private readonly discardTimeService = inject(DiscardTimeService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly userService = inject(UserService);

  @ViewChild(TimesReportComponent) private readonly report?: TimesReportComponent;

  currentDate = formatDate();
  scheduledTimeList: DayTime[] = [];
  scheduledGap: FreeTime[] = [];
  status: ClockStatus | 0 = 0;
  clockOn?: ClockTime;
  clockOff?: ClockTime;
  isServiceSingleProjectView?: number;

  protected readonly CLOCK_ON = CLOCK_ON;
  protected readonly CLOCK_OFF = CLOCK_OFF;
  protected readonly listOfDownloadWeeks = new Set<string>();
  protected hourBlocks: string[] = [];
  protected now = 0;
  /** The part of the day that the scale shows, in minutes since midnight. */
  protected scaleStart = 0;
  protected scaleEnd = MINUTES_OF_DAY;
  /** Where the last block, or the gap after it, ends. */
  protected dayEnd = 0;

  private readonly today = new Today();
  private timeFormat = 'HH:mm';
  /**
   * Whether another tab has shown since this page did. The page then takes over the day of the agenda. Otherwise it
   * keeps its own.
   */
  private hasAgendaShown = true;
  private lastLoad = 0;

  constructor() {
    inject(EventService)
      .events.EVENT_TIMESHEET_REFRESH_CLOCK.pipe(takeUntilDestroyed())
      .subscribe(() => void this.loadItems());
    inject(Platform)
      .resume.pipe(takeUntilDestroyed())
      .subscribe(() => {
        const date = this.today.follow(this.currentDate);
        if (date !== this.currentDate) void this.onChangeCurrentDate(date);
      });
    // The tabs keep this page while others lie over it, so only the router tells when it shows again.
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe(event => {
        if (!(event instanceof NavigationEnd)) return;
        const [, tab] = /^\/(?:timesheet|service)-tabs\/([\w-]+)/.exec(event.urlAfterRedirects) ?? [];
        if (tab === 'times') return void this.onEnter();
        this.hasAgendaShown ||= !!tab;
        this.listOfDownloadWeeks.clear();
      });
  }

  get isToday(): boolean {
    return this.currentDate === formatDate();
  }

  private async onEnter(): Promise<void> {
    const date = this.hasAgendaShown && this.dateTimeService.getDateForTimesheet();
    this.hasAgendaShown = false;
    this.agendaRefreshService.isAnyJobCardOpened = false;
    this.timeFormat = await this.userService.getTimeFormat();
    this.isServiceSingleProjectView = await this.timesheetConfigService.getIsServiceSingleProjectView();
    await this.clockOnOffService
      .processServiceData()
      .catch(error => this.logService.err('The clock-off was not decided', error));
    await this.onChangeCurrentDate(date || this.currentDate);
  }

  protected changeDay(days: 1 | -1): Promise<void> {
    return this.onChangeCurrentDate(addDays(this.currentDate, days));
  }

  protected changeDate(date: string): Promise<void> {
    return this.onChangeCurrentDate(this.dateTimeService.convertToDBdateFormat(date));
  }

  async onChangeCurrentDate(date: string): Promise<void> {
    this.today.follow(date);
    if (date !== this.currentDate) {
      this.scheduledTimeList = [];
      this.scheduledGap = [];
    }
    this.currentDate = date;
    await this.report?.onDateChange(date);
    if (date === this.currentDate) await this.loadItems();
  }

  protected async loadItems(): Promise<void> {
    const load = ++this.lastLoad;
    const date = this.currentDate;
    const times = await this.dayTimesService.getTimes(date);
    const status = await this.clockOnOffService.setupClock(date);
    const clockOn = await this.readClock(await this.clockOnOffService.getstartTimeClockOn());
    const clockOff = await this.readClock(await this.clockOnOffService.getendTimeClockOff());
    // The result is out of date if another call has begun meanwhile, or another day was chosen.
    if (load !== this.lastLoad || date !== this.currentDate) return;
    this.scheduledTimeList = times;
    this.status = status;
    this.clockOn = clockOn;
    this.clockOff = clockOff;
    this.setFlagsAndGaps();
  }

  /** A time of the clock as the page shows it. Undefined if it isn't of today. */
  private async readClock(dateTime: string): Promise<ClockTime | undefined> {
    if (!dateTime.startsWith(formatDate())) return undefined;
    const companyId = await this.userService.getDefaultCompanyID();
    const rounded = await this.clockOnOffService.getFormattedTime(dateTime, companyId);
    return { text: this.format(dateTime.slice(11, 16)), minutes: minutesOf(rounded) };
  }

  private setFlagsAndGaps(): void {
    const { scheduledTimeList: times, isToday, clockOn, clockOff } = this;
    const first = times[0]?.start;
    this.now = minutesOf(formatDate(null, 'HH:mm'));
    this.scaleStart = isToday ? Math.min(clockOn?.minutes || this.now, first ?? MINUTES_OF_DAY) : (first ?? 0);
    this.scheduledGap = gapsOf(times, isToday ? clockOff?.minutes : undefined);
    this.dayEnd = latestEnd([...times, ...this.scheduledGap]);
    this.scaleEnd = Math.max(MINUTES_OF_DAY, this.dayEnd);
    // With a night shift, the labels go on after midnight.
    this.hourBlocks = Array.from({ length: Math.ceil(this.scaleEnd / 30) }, (_, index) =>
      this.format(timeOf(index * 30)),
    );
  }

  /** Clocks on. The event that the clock service then publishes updates the page. */
  async startClockOn(): Promise<void> {
    await this.clockOnOffService.clockOn().catch(error => this.logService.err('Clock on failed', error));
  }

  protected async startClockOff(): Promise<void> {
    const page = `${await this.getRootPage()}/times`;
    // If the clock-off fails, the service tells the technician why he stays clocked on.
    await this.clockOnOffService
      .presentClockOffWarning(page)
      .catch(error => this.logService.err('Clock off failed', error));
  }

  protected async openProject({ project: projectInfo, scheduleBlockId, schedule }: DayTime): Promise<void> {
    const moduleName = await this.userService.getCurrentModule('TS');
    await this.open('/project-times', { projectInfo, scheduleBlockId, schedule, moduleName });
  }

  /** Opens a new time block in a gap, or after the last block. */
  protected async sendTimeBlock(gap?: FreeTime): Promise<void> {
    const startTime = gap?.startTime ?? timeOf(this.dayEnd);
    await this.open('/schedule-block', {
      scheduleTimeBlock: { startTime, endTime: gap?.endTime ?? null, date: this.currentDate },
      recordAs: true,
      page: await this.getRootPage(),
      navToRootOnSubmit: true,
    });
  }

  protected async onConflictNavigation({ conflictId }: DayTime): Promise<void> {
    const conflicts = this.scheduledTimeList.filter(time => time.conflictId === conflictId);
    await this.open('/times-conflicts', { conflicts });
  }

  protected onConfirmDiscard(time: DayTime): Promise<void> {
    return this.discardTimeService.onConfirmDiscard(time, () => {
      void this.loadItems();
      void this.report?.reloadScheduleData();
    });
  }

  private async open(page: string, params: object): Promise<void> {
    this.navParams.navParams = { ...params, currentDate: this.currentDate };
    await this.navController.navigateForward(page);
  }

  private async getRootPage(): Promise<string> {
    return (await this.userService.getCurrentModule('TS')) === 'SE' ? '/service-tabs' : '/timesheet-tabs';
  }

  private format(time: string): string {
    return this.dateTimeService.formatTime(time, this.timeFormat);
  }
}
