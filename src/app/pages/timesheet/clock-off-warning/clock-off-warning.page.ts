import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ClockOnOffService } from '../../../areas/time/clock-on-off.service';
import { Gap } from '../../../areas/time/clock-record';
import { onBackButton } from '../../../base/basics/back-button';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { formatDate } from '../../../base/basics/dates';
import { NavParamsService } from '../../../base/basics/nav-params.service';

/** Who clocks off with gaps in the day records them, clocks off anyway, or stays clocked on. */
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
    IonNote,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ClockOffWarningPage implements ViewWillEnter {
  private readonly clockOnOffService = inject(ClockOnOffService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);

  protected gaps: Gap[] = [];
  protected endTimeHrs = 0;
  protected endClockTime = '';
  protected totalWorkDay = '';

  /** Where the technician comes back to. */
  private readonly page = this.clockOnOffService.unanswered!.page;

  constructor() {
    onBackButton(() => this.onDontClockOff());
  }

  /** Also after a gap was recorded, when the page may be a new one: the service knows the clock-off. */
  async ionViewWillEnter(): Promise<void> {
    const { clockOnOffData, tClockData } = this.clockOnOffService.unanswered!;
    const { startTimeClockOn, endTimeClockOff } = clockOnOffData;
    this.endClockTime = this.clockOnOffService.convertAmPmTime(formatDate(endTimeClockOff, 'HH:mm'));
    this.totalWorkDay = this.clockOnOffService.getTimeDiff(endTimeClockOff, startTimeClockOn).duration ?? '-0-';
    const { gapTime, recordedHrs } = await this.clockOnOffService.getScheduleBlockGaps(
      tClockData.startTimeClockOn,
      tClockData.endTimeClockOff,
    );
    this.gaps = gapTime;
    this.endTimeHrs = recordedHrs;
    if (!gapTime.length) return this.onClockOffAnyway();
  }

  /** Those of one day: time past midnight belongs to the next one. */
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

  protected onClockOffAnyway(): Promise<void> {
    return this.decide({ isClockContinue: true, endClockTime: this.endClockTime, workDay: this.totalWorkDay });
  }

  protected onDontClockOff(): Promise<void> {
    return this.decide({ isClockContinue: false });
  }

  /** The page that the technician comes back to has the clock service carry it out. */
  private async decide(decision: object): Promise<void> {
    this.navParams.navParams = decision as Record<string, unknown>;
    await this.navController.navigateRoot(this.page);
  }

  private blockOf({ date, startTime, endTime }: Gap) {
    const timeOfDay = (time: string) => this.dateTimeService.formatTime(time, 'HH:mm');
    return { date, startTime: timeOfDay(startTime), endTime: timeOfDay(endTime) };
  }
}
