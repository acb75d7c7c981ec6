import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, EventEmitter, Input, OnChanges, Output, inject } from '@angular/core';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { ToDoAudit } from '../../areas/audits/to-do-audit';
import { MobileStatus, MobileStatusName } from '../../areas/company/mobile-status';
import { MobileStatusesService } from '../../areas/company/mobile-statuses.service';
import { OpenCard } from '../../areas/service/open-card';
import { OpenCardsService } from '../../areas/service/open-cards.service';
import { ServiceCardsService } from '../../areas/service/service-cards.service';
import { TimeTravelService } from '../../areas/service/time-travel.service';
import { forgottenLengthOf } from '../../areas/time/forgotten-length';
import { RunningBlockActionsService } from '../../areas/time/running-block-actions.service';
import { RunningBlock, ScheduleBlockTSService } from '../../areas/time/schedule-block-ts.service';
import { ScheduleRatesService } from '../../areas/time/schedule-rates.service';
import { TimeRightsService } from '../../areas/time/time-rights.service';
import { TravelRatesService } from '../../areas/time/travel-rates.service';
import { AlertService } from '../../base/basics/alert.service';
import { DateTimeService } from '../../base/basics/date-time.service';
import { formatDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { Once } from '../../base/basics/once';
import { UserService } from '../../base/server/user.service';
import { PreventDoubleClickDirective } from '../prevent-double-click/prevent-double-click.directive';
import { RateSelectComponent } from '../rate-select/rate-select.component';

type Rate = Pick<RunningBlock, 'labourTypeId' | 'labourTypeName'>;
type OfferedRate = RateSelectComponent['rates'][number];

/**
 * Starts travel and work on an open card, and pauses the work. Whatever the card puts between the tags stands beside
 * the rate.
 */
@Component({
  selector: 'time-travel',
  templateUrl: './time-travel.component.html',
  styleUrl: './time-travel.component.scss',
  imports: [DatePipe, IonButton, PreventDoubleClickDirective, RateSelectComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimeTravelComponent implements OnChanges {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly alertService = inject(AlertService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly eventService = inject(EventService);
  private readonly mobileStatusesService = inject(MobileStatusesService);
  private readonly navController = inject(NavController);
  private readonly openCards = inject(OpenCardsService);
  private readonly runningBlockActions = inject(RunningBlockActionsService);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly scheduleRatesService = inject(ScheduleRatesService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly timeRights = inject(TimeRightsService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly translate = inject(TranslateService);
  private readonly travelRatesService = inject(TravelRatesService);
  private readonly userService = inject(UserService);

  @Input({ required: true }) card!: OpenCard;
  @Input() preAudits?: { audits: ToDoAudit[]; requiredAuditCount: number };
  /** A number that the card raises whenever the running recording may have changed. */
  @Input() reloadComponent = 0;
  @Input() isRunningTimerClicked = false;

  /** The name of the status that the technician has now. */
  @Output() readonly mobileStatustype = new EventEmitter<string>();
  @Output() readonly setIsPaused = new EventEmitter<boolean>();

  private readonly once = new Once();
  protected isReady = false;
  protected ccNameDisplay = '';
  protected sectionNameDisplay = '';
  protected running: RunningBlock | null = null;
  protected startTimeFormatted = '';
  protected showStartBtns = true;
  protected travelRates: OfferedRate[] = [];
  protected scheduleRates: OfferedRate[] = [];
  protected allowScheduleRate = false;
  protected jobPauseMobileStatus: MobileStatus[] = [];

  async ngOnChanges(): Promise<void> {
    const { projectInfo, schedule } = this.card;
    const { companyId, isQuote, isService } = projectInfo;
    this.ccNameDisplay = projectInfo.getCostCenterById(schedule.associatedId)?.name ?? '';
    this.sectionNameDisplay = isService ? '' : (projectInfo.getSectionName(schedule.associatedId) ?? '');
    this.travelRates = await this.travelRatesService.getTravelRateByCompanyId(companyId!);
    this.scheduleRates = await this.scheduleRatesService.getScheduleRates(companyId);
    this.allowScheduleRate = (await this.timeRights.getRights(companyId)).chooseRate;
    this.jobPauseMobileStatus = await this.mobileStatusesService.getPauseStatuses(companyId, isQuote);
    await this.readRunning();
    this.isReady = true;
  }

  protected onRestartTravel(): Promise<void> {
    return this.start(() => this.onStartTravel());
  }

  protected onnRestartWork(): Promise<void> {
    return this.start(() => this.onStartWork());
  }

  private async onStartTravel(): Promise<void> {
    const { projectInfo, schedule, currentDate: date, scheduleBlockId } = this.card;
    const travel = this.timeTravelService.startTravel(projectInfo, schedule, { date, scheduleBlockId });
    if (await this.runningBlockActions.write(travel)) await this.tellStart(MobileStatusName.Travelling);
  }

  /** Starts the work, which ends the travel to the job. */
  protected async onStartWork(): Promise<void> {
    const { projectInfo, schedule, currentDate: date, scheduleBlockId } = this.card;
    const rate = this.getScheduledRate();
    const hasTravelled = !!this.running;
    const warning = hasTravelled && (await this.getWarning());
    const work = this.timeTravelService.startWork(projectInfo, schedule, { date, scheduleBlockId }, rate);
    if (await this.runningBlockActions.write(work)) {
      if (warning) await this.alertService.present({ title: warning });
      if (hasTravelled) {
        this.card.hasEdits = true;
        this.eventService.publish('SAVE_CHANGES');
      }
      await this.tellStart(MobileStatusName.Onsite);
    }
    const { audits, requiredAuditCount } = this.preAudits ?? { audits: [], requiredAuditCount: 0 };
    if (requiredAuditCount && !projectInfo.isQuote)
      await this.navController.navigateForward(this.serviceCards.toPreAudits(this.card, audits));
  }

  protected async showPauseStatusList(): Promise<void> {
    const { projectInfo } = this.card;
    const question = this.translate.instant(projectInfo.isQuote ? 'Choose a quote status' : 'Choose a job status');
    const warning = await this.getWarning();
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      ...(warning ? { cssClass: 'warning', header: warning, subHeader: question } : { header: question }),
      buttons: [
        ...this.jobPauseMobileStatus.map(status => ({ text: status.name, data: status })),
        { text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    const { data: status } = await sheet.onDidDismiss<MobileStatus>();
    if (status) await this.onPauseRecording(status);
  }

  /** The question that a recording of more than half a day raises, such as a drive that nobody ended in the evening. */
  private async getWarning(): Promise<string | undefined> {
    const booked = await this.timeTravelService.getBookedTime(this.card.projectInfo, this.running!);
    const length = forgottenLengthOf(booked);
    return (
      length && this.translate.instant('This recording is {{length}} long. Did you forget to stop it?', { length })
    );
  }

  private async onPauseRecording({ name, statusId }: MobileStatus): Promise<void> {
    const { projectInfo, schedule } = this.card;
    if (!(await this.runningBlockActions.write(this.timeTravelService.pauseWork(projectInfo, schedule, statusId!))))
      return;
    this.mobileStatustype.emit(name);
    this.setIsPaused.emit(true);
  }

  protected setTravelRate(id: number): Promise<void> {
    return this.setRate(id, this.travelRates);
  }

  protected setWorkRate(id: number): Promise<void> {
    return this.setRate(id, this.scheduleRates);
  }

  private async setRate(labourTypeId: number, offered: OfferedRate[]): Promise<void> {
    const rate = offered.find(({ tarVEXId }) => tarVEXId === labourTypeId);
    if (rate) await this.runningBlockActions.change({ labourTypeId, labourTypeName: rate.name });
    await this.readRunning();
  }

  /** Begins a recording. One that runs elsewhere must be discarded first, and its time is no part of the new one. */
  private start(begin: () => Promise<void>): Promise<void> {
    return this.once.take('start', async () => {
      // The card may have been open overnight, and work can start only on the current day.
      await this.readRunning();
      if (!this.showStartBtns) return;
      const leave = async () => !this.card.hasEdits || this.card.save();
      if (!(await this.runningBlockActions.makeWay(leave))) return;
      if (await this.runningBlockActions.write(this.scheduleBlockTSService.delete())) await begin();
    });
  }

  private async tellStart(status: string): Promise<void> {
    await this.readRunning();
    this.mobileStatustype.emit(status);
    this.setIsPaused.emit(false);
  }

  private async readRunning(): Promise<void> {
    this.running = await this.openCards.getRunning(this.card);
    const start = this.running?.startTime?.slice(-'HH:mm'.length);
    this.startTimeFormatted = start
      ? this.dateTimeService.formatTime(start, await this.userService.getTimeFormat())
      : '';
    this.showStartBtns = this.isRunningTimerClicked || this.card.currentDate === formatDate();
  }

  /** The rate of the scheduled block from which the card was opened. Undefined if that block is travel. */
  private getScheduledRate(): Rate | undefined {
    const { schedule, scheduleBlockId } = this.card;
    const block = schedule.scheduleBlocks.find(({ id }) => id === scheduleBlockId);
    const isWork = block?.labourTypeId && !this.travelRates.some(({ tarVEXId }) => tarVEXId === block.labourTypeId);
    return isWork ? { labourTypeId: block.labourTypeId, labourTypeName: block.labourTypeName } : undefined;
  }
}
