import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, DoCheck, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewWillLeave } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { DiscardQuestionService } from '../../../areas/time/discard-question.service';
import { ProjectTimes, ProjectTimesParams } from '../../../areas/time/project-times.service';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { TimeSelectionUtils } from '../../../areas/time/time-selection-utils.service';
import { AlertOptions, AlertService } from '../../../base/basics/alert.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { CommonService } from '../../../base/server/common.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { DatepickerButtonComponent } from '../../../components/datepicker-button/datepicker-button.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { WarningMessageBoxComponent } from '../../../components/warning-message-box/warning-message-box.component';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { OpenBlockComponent } from './open-block.component';
import { ProjectDetailsComponent } from './project-details.component';
import { ProjectPhotos } from './project-photos.service';
import { NOT_SAVED, ProjectTimesActions, STILL_PLANNED } from './project-times-actions.service';
import { ScheduleCardComponent } from './schedule-card.component';

interface PageParams extends ProjectTimesParams {
  moduleName?: 'SE' | 'TS';
  /** Whether "Submit" opens `page`, with no other page beneath it. */
  navToRootOnSubmit?: boolean;
  page?: string;
  /** Whether the page was opened for one gap of the day, from the tab "Times" or from the clock-off warning. */
  recordAs?: boolean;
  /** Whether the page was opened from the page of conflicts, which then looks for conflicts again. */
  isConflictEditing?: boolean;
}

/** Records, corrects and submits the time of a day on one job, quote or activity. */
@Component({
  selector: 'page-project-times',
  templateUrl: './project-times.page.html',
  styleUrl: './project-times.page.scss',
  imports: [
    AnimateDirective,
    AttachmentButtonComponent,
    DatePipe,
    DatepickerButtonComponent,
    IonButton,
    IonCard,
    IonContent,
    OpenBlockComponent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    PreventDoubleClickDirective,
    ProjectDetailsComponent,
    ScheduleCardComponent,
    SyncErrorIconComponent,
    TranslatePipe,
    WarningMessageBoxComponent,
  ],
  providers: [ProjectPhotos, ProjectTimes, ProjectTimesActions, TimeSelectionUtils],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ProjectTimesPage implements OnInit, DoCheck, ViewWillLeave {
  private readonly actions = inject(ProjectTimesActions);
  private readonly agendaRefreshService = inject(AgendaRefreshService);
  private readonly alertService = inject(AlertService);
  private readonly commonService = inject(CommonService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly discardQuestion = inject(DiscardQuestionService);
  private readonly eventService = inject(EventService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly openCards = inject(OpenCardsService);
  protected readonly photos = inject(ProjectPhotos);
  protected readonly times = inject(ProjectTimes);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  /** A copy of the parameters, because pages that open later replace them. */
  private readonly params: PageParams = { ...this.navParamsService.navParams };

  @ViewChild(IonContent) private readonly content!: IonContent;
  @ViewChild(DatepickerButtonComponent) private readonly datePicker!: DatepickerButtonComponent;

  protected isReady = false;
  protected areDetailsShown = false;
  protected isDateFixed = true;
  /** Older servers have no folders for the files of a project. */
  protected hasFolders = true;
  /** The schedule of the service card and the typed block, as they were when the card was last kept. */
  private keptCard?: string;

  constructor() {
    // No refresh may change the schedules on this page until an agenda or the tab "Times" shows again.
    this.agendaRefreshService.isAnyJobCardOpened = true;
    this.eventService.events.EVENT_SCHEDULE_SENT.pipe(takeUntilDestroyed()).subscribe(() => {
      this.times.catchUp().catch(error => this.logService.err('The page shows the times as they were sent', error));
    });
  }

  async ngOnInit(): Promise<void> {
    try {
      await this.times.open(this.params);
    } catch (error) {
      await this.actions.tellFailure(error, translatable('The times could not be opened. Please try again.'));
      return this.close();
    }
    this.isDateFixed = !this.times.isTimesheet || !!(await this.timesheetConfigService.getIsServiceSingleProjectView());
    this.hasFolders = await this.commonService.isMobileAPIVersionGTE('13.0');
    this.isReady = true;
  }

  ngDoCheck(): void {
    if (!this.isReady) return;
    if (this.times.isTimesheet) void this.times.keepTyped();
    else this.keepCard();
  }

  private keepCard(): void {
    const { schedules, hasTyped, openBlock } = this.times;
    const typed = hasTyped ? openBlock : null;
    const text = JSON.stringify([schedules, typed]);
    if (text === this.keptCard) return;
    this.keptCard = text;
    this.openCards.keepTimes(typed).catch(error => this.logService.err('The card can’t be kept', error));
  }

  ionViewWillLeave(): void {
    void this.actions.dismissSheet();
  }

  async navigateBack(): Promise<void> {
    const { openBlock, hasEdits, hasTyped, isTimesheet } = this.times;
    if (!isTimesheet) {
      // On a service card, this page has no "Submit". What was entered counts when the page is left.
      if (!openBlock || (await this.actions.finish(openBlock))) await this.leave();
      return;
    }
    // Recorded time is not lost, because the agenda leads back to it.
    if (!hasEdits && !hasTyped) return this.leave();
    if (!(await this.confirmDiscardingEdits())) return;
    this.navParamsService.navParams['scheduleBlock'] = new ScheduleBlock();
    await this.times.discardTyped();
    await this.close();
  }

  protected async changeDate(dateChange: string): Promise<void> {
    const date = this.dateTimeService.convertToDBdateFormat(dateChange);
    if (this.times.hasTyped) {
      this.datePicker.updateDate(this.dateTimeService.formatDatePicker(this.times.currentDate));
      if (!(await this.confirmDiscardingEdits())) return;
    }
    await this.refresh(date);
    await this.times.filterSchedulesListToCurrentDate(date);
  }

  /**
   * Downloads a day before it is edited. The office may have changed its time, and the next submit replaces all of it.
   */
  private async refresh(date: string): Promise<void> {
    await this.loadingService.updateContentOrPresent(this.translate.instant('Refreshing...'));
    this.agendaRefreshService.isAnyJobCardOpened = false;
    const isRefreshed = await this.agendaRefreshService
      .updateInTurn(date, false, this.params.moduleName !== 'SE')
      .catch(error => this.logService.err('The day stays as it is stored', error));
    this.agendaRefreshService.isAnyJobCardOpened = true;
    await this.loadingService.dismiss();
    if (isRefreshed) return;
    const text = this.translate.instant('Schedule may be outdated. No internet connection found.');
    await this.toastService.presentToast(text);
  }

  protected async submitAndNext(): Promise<void> {
    const { isConflictEditing, moduleName = 'TS', navToRootOnSubmit, page } = this.params;
    let isSaved = false;
    try {
      await this.photos.submit();
      isSaved = await this.times.submit(moduleName);
    } catch (error) {
      await this.actions.tellFailure(error, NOT_SAVED);
      return;
    }
    const isLeft = navToRootOnSubmit || isConflictEditing || moduleName === 'SE';
    // If the page stays open, the question after "Submit" tells the technician that the visit is still planned.
    if (isLeft && this.times.isToConfirm) await this.toastService.presentToast(this.translate.instant(STILL_PLANNED));
    if (navToRootOnSubmit) return void (await this.navController.navigateRoot(page!));
    if (isConflictEditing) this.eventService.publish('UPDATED_SCHEDULES');
    if (isLeft) await this.close();
    else await this.actions.actionSheetNext(isSaved, () => void this.addBlock());
  }

  private async addBlock(): Promise<void> {
    this.times.newTimeBlock();
    await this.content.scrollToTop(300);
  }

  protected async onConfirmDiscard(block: ScheduleBlock): Promise<void> {
    if (await this.discardQuestion.ask()) await this.times.deleteTimeBlockEvent(block);
  }

  private confirmDiscardingEdits(): Promise<boolean> {
    const options: AlertOptions = {
      type: 'discard',
      title: this.translate.instant('You have unsaved changes.'),
      message: this.translate.instant('Discard the changes to continue or cancel and press DONE when complete.'),
      proceedText: this.translate.instant('Discard changes'),
    };
    return this.alertService.confirm(options, true);
  }

  /**
   * Leaves the page. If its time was entered before the job was chosen, this leads back to where that began, past the
   * search.
   */
  private async leave(): Promise<void> {
    const { isConflictEditing, moduleName, page, recordAs, scheduleBlock } = this.params;
    if (!scheduleBlock || isConflictEditing) return this.close();
    // In the clock-off warning, the technician still has to say whether he clocks off.
    if (page === 'clock-off-warning') return void (await this.navController.navigateBack(page));
    const isService = moduleName === 'SE' || !this.times.isTimesheet;
    const agenda = isService ? '/service-tabs/service-agenda' : '/timesheet-tabs/agenda-ts';
    const tab = isService ? '/service-tabs/times' : '/timesheet-tabs/times';
    await this.navController.navigateBack(recordAs ? tab : agenda);
  }

  private async close(): Promise<void> {
    // If a notification has opened the app, there is no page to go back to.
    const first = this.params.moduleName === 'SE' ? '/service-tabs' : '/timesheet-tabs';
    if (!(await this.navController.pop())) await this.navController.navigateRoot(first);
  }
}
