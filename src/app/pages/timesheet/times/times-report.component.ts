import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { isChartHasConflicts } from '../../../areas/time/schedule-conflicts';
import { SchedulesDbService } from '../../../areas/time/schedules-db.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { addDays, formatDate, readDate } from '../../../base/basics/dates';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { DateFormatPipe } from '../../../components/date-format/date-format.pipe';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';

interface ReportDay {
  date: string;
  letter: string;
  scheduleHours: number;
  jobHours: number;
  hasConflicts: boolean;
}

/** The hours of a week, Sunday to Saturday, as bars. A tap on a day picks it. */
@Component({
  selector: 'page-times-report',
  templateUrl: './times-report.component.html',
  styleUrl: './times-report.component.scss',
  imports: [AnimateDirective, DateFormatPipe, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimesReportComponent {
  private readonly agendaRefreshService = inject(AgendaRefreshService);
  private readonly commonService = inject(CommonService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly networkService = inject(NetworkService);
  private readonly schedulesDbService = inject(SchedulesDbService);
  private readonly translate = inject(TranslateService);

  /** The weeks that were downloaded since the technician came to the page, by their first day. */
  @Input({ required: true }) listOfDownloadWeeks!: Set<string>;

  /** The day that was picked. */
  @Output() readonly messageEvent = new EventEmitter<string>();
  /** Emitted when a download may have changed the stored days. */
  @Output() readonly refreshed = new EventEmitter<void>();

  protected currentDate = formatDate();
  protected startDateOfWeek = sundayOf(this.currentDate);
  protected week = '';
  protected days: ReportDay[] = [];
  protected weekTotalHours = 0;
  /** The top of the chart, in hours. */
  protected scale = 8;
  protected toggleShowDetails = true;
  /** Whether the server can give a whole week at once, as it does since mobile API 15.0. */
  protected isCompatibleVersion?: boolean;

  /** Shows the week of a date, and refreshes it from the server if necessary. */
  async onDateChange(date: string): Promise<void> {
    this.currentDate = date;
    this.isCompatibleVersion ??= await this.commonService.isMobileAPIVersionGTE('15.0');
    const start = sundayOf(date);
    if (!this.isCompatibleVersion) await this.handleUnCompatibleVersionDateChange(date);
    else if (!this.listOfDownloadWeeks.has(start)) {
      if (start === this.startDateOfWeek) void this.refreshShownWeek(start);
      else await this.downloadWeekAgendaInfo(start);
    }
    // If another date was chosen meanwhile, the week of this one is not shown any more.
    if (date !== this.currentDate) return;
    this.startDateOfWeek = start;
    await this.reloadScheduleData();
  }

  async reloadScheduleData(): Promise<void> {
    const first = this.startDateOfWeek;
    const last = addDays(first, 6);
    const schedules = await this.schedulesDbService.getScheduleByDates(first, last);
    if (first !== this.startDateOfWeek) return;
    this.week = [first, last].map(date => this.dateTimeService.formatNumberDate(date)).join(' - ');
    this.days = this.dateTimeService.getBetweenDates(first, last).map((date, index) => {
      const ofDay = schedules.filter(schedule => schedule.date === date);
      const hours = ofDay.map(schedule => schedule.getScheduleBlockHours());
      return {
        date,
        letter: 'smtwtfs'[index],
        scheduleHours: sum(hours.map(({ scheduleHours }) => scheduleHours)),
        jobHours: sum(hours.map(({ jobHours }) => jobHours)),
        hasConflicts: isChartHasConflicts(ofDay),
      };
    });
    this.weekTotalHours = sum(this.days.map(({ scheduleHours }) => scheduleHours));
    const longest = Math.max(...this.days.flatMap(({ scheduleHours, jobHours }) => [scheduleHours, jobHours]));
    this.scale = Math.max(8, Math.ceil(longest / 4) * 4);
  }

  protected changeWeek(weeks: 1 | -1): void {
    this.messageEvent.emit(addDays(this.currentDate, 7 * weeks));
  }

  /**
   * Refreshes the week that shows, because the office may have corrected one of its days. Until then, the stored week
   * shows.
   */
  private async refreshShownWeek(start: string): Promise<void> {
    if (!(await firstValueFrom(this.networkService.isOnline$))) return;
    this.listOfDownloadWeeks.add(start);
    try {
      await this.agendaRefreshService.updateWeekAgendaInfo(start, addDays(start, 6));
      await this.reloadScheduleData();
      this.refreshed.emit();
    } catch (error) {
      this.logService.err('refreshShownWeek() inside time-report.page', error);
    }
  }

  private downloadWeekAgendaInfo(start: string): Promise<void> {
    return this.refresh('downloadWeekAgendaInfo()', async () => {
      // The week is noted first, so that a download that fails isn't tried again at every tap.
      this.listOfDownloadWeeks.add(start);
      await this.agendaRefreshService.updateWeekAgendaInfo(start, addDays(start, 6));
    });
  }

  private handleUnCompatibleVersionDateChange(date: string): Promise<void> {
    return this.refresh('handleUnCompatibleVersionDateChange()', () =>
      this.agendaRefreshService.updateServiceSchedule(date, false, true),
    );
  }

  /** Runs a download. If it fails, the page shows what the device has stored. */
  private async refresh(name: string, download: () => Promise<unknown>): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.loadingService.updateContentOrPresent(this.translate.instant('Refreshing...'));
    await download().catch(error => this.logService.err(`${name} inside time-report.page`, error));
    await this.loadingService.dismiss();
  }
}

const sundayOf = (date: string) => addDays(date, -readDate(date).day());

const sum = (hours: number[]) => Math.round(hours.reduce((total, one) => total + one, 0) * 100) / 100;
