import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonNote } from '@ionic/angular/ion-note';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { DayTime, DayTimesService } from '../../../areas/agenda/day-times.service';
import { ClockOnOffService } from '../../../areas/time/clock-on-off.service';
import { Gap, OpenTime, OpenTimeTexts } from '../../../areas/time/clock-record';
import { RunningBlockActionsService } from '../../../areas/time/running-block-actions.service';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { spanOf } from '../../../areas/time/schedule-conflicts';
import { onBackButton } from '../../../base/basics/back-button';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { formatDate } from '../../../base/basics/dates';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { UserService } from '../../../base/server/user.service';

/**
 * Warns a technician who clocks off with gaps in the day, or with time that isn't submitted. He can see to them first,
 * clock off anyway or stay clocked on.
 */
@Component({
  selector: 'page-clock-off-warning',
  templateUrl: './clock-off-warning.page.html',
  styleUrl: './clock-off-warning.page.scss',
  imports: [
    IonButton,
    IonContent,
    IonFooter,
    IonHeader,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonNote,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ClockOffWarningPage implements ViewWillEnter {
  private readonly clockOnOffService = inject(ClockOnOffService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly dayTimesService = inject(DayTimesService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly runningBlockActions = inject(RunningBlockActionsService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly userService = inject(UserService);

  /** Scheduled work that lies in the gaps and isn't confirmed yet. */
  protected visits: DayTime[] = [];
  protected gaps: Gap[] = [];
  protected openTimes: (OpenTime & OpenTimeTexts)[] = [];
  protected endTimeHrs = 0;
  protected endClockTime = '';
  protected totalWorkDay = '';

  /** The page to which the technician returns. */
  private readonly page = this.clockOnOffService.unanswered!.page;

  constructor() {
    onBackButton(() => this.onDontClockOff());
  }

  /**
   * Lists what is missing, and lists it again when the technician comes back from recording a gap. The page may be a
   * new one then, so the clock service keeps the clock-off.
   */
  async ionViewWillEnter(): Promise<void> {
    const { clockOnOffData, tClockData } = this.clockOnOffService.unanswered!;
    const { startTimeClockOn, endTimeClockOff } = clockOnOffData;
    this.endClockTime = this.clockOnOffService.convertAmPmTime(formatDate(endTimeClockOff, 'HH:mm'));
    this.totalWorkDay = this.clockOnOffService.getTimeDiff(endTimeClockOff, startTimeClockOn).duration ?? '-0-';
    const { gapTime, recordedHrs, openTimes } = await this.clockOnOffService.getScheduleBlockGaps(
      tClockData.startTimeClockOn,
      tClockData.endTimeClockOff,
    );
    if (!gapTime.length && !openTimes.length) return this.onClockOffAnyway();
    this.visits = await this.findVisits(gapTime, openTimes).catch(error => {
      this.logService.err('The visits of the day can’t be read', error);
      return [];
    });
    this.endTimeHrs = recordedHrs;
    this.openTimes = openTimes.map(time => ({ ...time, ...this.clockOnOffService.describe(time) }));
    this.gaps = gapTime;
  }

  private async findVisits(gaps: Gap[], openTimes: OpenTime[]): Promise<DayTime[]> {
    const days = [...new Set(gaps.map(({ date }) => date))].map(date => this.dayTimesService.getTimes(date));
    const visits = (await Promise.all(days)).flat().filter(({ isJobCard }) => !isJobCard);
    const overlaps = (visit: DayTime, startTime: string, endTime: string | null) => {
      const { start, end } = spanOf(startTime, endTime);
      return visit.start < end && visit.end > start;
    };
    const isWithin = (visit: DayTime, gap: Gap) => {
      const { date, startTime, endTime } = this.blockOf(gap);
      return visit.schedule.date === date && overlaps(visit, `${date} ${startTime}`, `${date} ${endTime}`);
    };
    // Scheduled work with recorded time is left out: that time is listed already, and leads to the same page.
    const isRecorded = (visit: DayTime) =>
      openTimes.some(
        time =>
          this.scheduleBlockTSService.isScheduleBlockRunning(time, visit.project, visit.schedule.date) &&
          overlaps(visit, time.startTime, time.endTime),
      );
    return visits.filter(visit => !isRecorded(visit) && gaps.some(gap => isWithin(visit, gap)));
  }

  /**
   * Opens one new time block for all gaps of the first day. Gaps after midnight are left out, because they belong to
   * the next day.
   */
  protected recordAllAs(): Promise<void> {
    const [first] = this.gaps;
    const isRecordAllArray = this.gaps.filter(({ date }) => date === first.date).map(gap => this.blockOf(gap));
    return this.sendTimeBlock(first, { recordAs: false, recordAllAs: true, isRecordAllArray });
  }

  protected async sendTimeBlock(gap: Gap, options: object = { recordAs: true }): Promise<void> {
    this.navParams.navParams = {
      scheduleTimeBlock: this.blockOf(gap),
      currentDate: gap.date,
      page: 'clock-off-warning',
      navToRootOnSubmit: true,
      ...options,
    };
    await this.navController.navigateForward('/schedule-block');
  }

  /** Opens the page on which the scheduled work can be confirmed with "Done". */
  protected openVisit({ project, schedule, scheduleBlockId }: DayTime): Promise<void> {
    return this.open('/project-times', { projectInfo: project, schedule, scheduleBlockId, currentDate: schedule.date });
  }

  /** Work that runs in Service is stopped on its card. */
  protected async openTime({ projectInfo, date, endTime }: OpenTime): Promise<void> {
    if (!endTime && (await this.scheduleBlockTSService.getDbData())?.schedule)
      return this.runningBlockActions.openRunningBlock();
    await this.open(projectInfo ? '/project-times' : '/schedule-block', { projectInfo, currentDate: date });
  }

  private async open(address: string, params: object): Promise<void> {
    const moduleName = await this.userService.getCurrentModule('TS');
    this.navParams.navParams = { ...params, moduleName, page: 'clock-off-warning', navToRootOnSubmit: true };
    await this.navController.navigateForward(address);
  }

  protected onClockOffAnyway(): Promise<void> {
    return this.decide({ isClockContinue: true, endClockTime: this.endClockTime, workDay: this.totalWorkDay });
  }

  protected onDontClockOff(): Promise<void> {
    return this.decide({ isClockContinue: false });
  }

  /** Returns with the decision. The page to which the technician returns has the clock service carry it out. */
  private async decide(decision: object): Promise<void> {
    this.navParams.navParams = decision as Record<string, unknown>;
    await this.navController.navigateRoot(this.page);
  }

  private blockOf({ date, startTime, endTime }: Gap) {
    const timeOfDay = (time: string) => this.dateTimeService.formatTime(time, 'HH:mm');
    return { date, startTime: timeOfDay(startTime), endTime: timeOfDay(endTime) };
  }
}
