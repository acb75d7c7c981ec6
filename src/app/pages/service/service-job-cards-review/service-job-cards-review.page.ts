import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { ActionSheetController } from '@ionic/angular/action-sheet-controller';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { Subscription, firstValueFrom } from 'rxjs';
import { AUDIT_AFTER } from '../../../areas/audits/audit-completion';
import { AuditsService } from '../../../areas/audits/audits.service';
import { MobileStatus } from '../../../areas/company/mobile-status';
import { MobileStatusesService } from '../../../areas/company/mobile-statuses.service';
import { ReviewParams } from '../../../areas/service/open-card';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { StopWorkResult, TimeTravelService } from '../../../areas/service/time-travel.service';
import { GeoLocationService } from '../../../areas/time/geo-location.service';
import { ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { AlertService } from '../../../base/basics/alert.service';
import { BACK_BUTTON } from '../../../base/basics/back-button';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { formatDate } from '../../../base/basics/dates';
import { failureText } from '../../../base/basics/failure-text';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { WindowService } from '../../../base/basics/window.service';
import { NetworkService } from '../../../base/device/network.service';
import { ForegroundResult, InvoiceApiMessageService } from '../../../base/queue/invoice-api-message.service';
import { CommonService } from '../../../base/server/common.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { InputTagsComponent } from '../../../components/input-tags/input-tags.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PreventDoubleClickDirective } from '../../../components/prevent-double-click/prevent-double-click.directive';
import { RecordedTimesComponent } from '../../../components/recorded-times/recorded-times.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { EmailSelectionPage } from './email-selection.page';
import { JobcardSignaturesComponent } from './jobcard-signatures.component';

/** The end of a job card: the technician looks it through, has it signed, and finishes the work. */
@Component({
  selector: 'page-service-job-cards-review',
  templateUrl: './service-job-cards-review.page.html',
  styleUrl: './service-job-cards-review.page.scss',
  imports: [
    DatePipe,
    InputTagsComponent,
    IonBadge,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonLabel,
    IonSelect,
    IonSelectOption,
    IonToggle,
    IonToolbar,
    JobcardSignaturesComponent,
    PageHeaderComponent,
    PreventDoubleClickDirective,
    RecordedTimesComponent,
    SafeHtmlPipe,
    SyncErrorIconComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceJobCardsReviewPage implements OnInit, ViewWillEnter, ViewWillLeave {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly alertService = inject(AlertService);
  private readonly auditsService = inject(AuditsService);
  private readonly commonService = inject(CommonService);
  private readonly dateTimeService = inject(DateTimeService);
  private readonly geoLocationService = inject(GeoLocationService);
  private readonly invoiceApiMessageService = inject(InvoiceApiMessageService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly mobileStatusesService = inject(MobileStatusesService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly openCards = inject(OpenCardsService);
  private readonly platform = inject(Platform);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly windowService = inject(WindowService);
  private readonly workNotesService = inject(WorkNotesService);

  /** As they are now: other pages bring their own. */
  private readonly params = { ...this.navParamsService.navParams } as unknown as ReviewParams;
  protected readonly card = this.params.servicejobCard;
  /** From whichever storage devices. */
  protected readonly materials = this.params.materialStock.filter(({ materialUsedByGroup }) => materialUsedByGroup > 0);

  @ViewChild(InputTagsComponent) private readonly emailInputTagComponent?: InputTagsComponent;

  protected jobcard = true;
  protected currentRunningBlock?: { startTime: string; labourTypeName?: string; formatRecordedHours?: string };
  protected submitRunningBlock = true;
  protected postAudits?: Awaited<ReturnType<AuditsService['getProjectAudits']>>;
  /** Required ones that nobody has done: the work can't be finished before. */
  protected mandotaryPostAudits = false;
  protected jobStopMobileStatus?: MobileStatus[];
  protected finishStatus?: number;
  protected email = false;
  protected emailAddressListSelected: string[] = [];
  protected isInvoicing = false;
  protected isDisplayEmailJobCard = 1;
  protected isAllowedViewingPricing = 1;

  /** Once the queue has it. With an invoice the server's answer may still be missing. */
  protected finished?: StopWorkResult;
  protected isFinishing = false;
  private isBackDisabled = false;
  private backButton?: Subscription;

  async ngOnInit(): Promise<void> {
    const { sitePrimaryContactEmail, primaryContactEmail, customerEmail } = this.card.projectInfo;
    const recipient = sitePrimaryContactEmail || primaryContactEmail || customerEmail;
    if (recipient) this.emailAddressListSelected = [recipient];
    const { general, serviceGeneral } = await this.securityGroupService.getUserSecurityGroup();
    this.isDisplayEmailJobCard = serviceGeneral.allowEmailJobCard;
    this.isAllowedViewingPricing = general.viewPricing;
  }

  async ionViewWillEnter(): Promise<void> {
    this.backButton = this.platform.backButton.subscribeWithPriority(BACK_BUTTON, () => void this.goBack());
    this.commonService.disableMenuFlyout();
    this.jobcard = true;
    void this.setRunningBlock();
    await this.loadChoices();
  }

  ionViewWillLeave(): void {
    this.backButton?.unsubscribe();
    this.commonService.enableMenuFlyout();
  }

  protected async openWorkNote(): Promise<void> {
    const notes = this.card.schedule.workOrderNotes;
    await this.workNotesService.open({ notes, title: translatable('Work completed notes'), isReadOnly: true });
  }

  protected async openPostAudits(): Promise<void> {
    const { projectInfo, schedule, currentDate } = this.card;
    this.logService.log('start doing post audits in service job card review ');
    if (!(await this.geoLocationService.isLocationServiceOn(projectInfo.companyId).catch(() => false))) return;
    this.navParamsService.navParams = {
      page: '/service-job-cards-review',
      auditType: AUDIT_AFTER,
      audits: this.postAudits!.audits,
      departmentId: projectInfo.getCostCenterDepartmentID(schedule.associatedId),
      projectInfo,
      schedule,
      currentDate,
    };
    await this.navController.navigateForward('/audits');
  }

  protected async selectEmailAddress(): Promise<void> {
    const { card, emailAddressListSelected } = this;
    const inputs = { projectInfo: card.projectInfo, emailAddressListSelected };
    const selected = await this.windowService.open<string[]>(EmailSelectionPage, inputs);
    if (selected) this.emailAddressListSelected = selected;
  }

  protected async goBack(): Promise<void> {
    if (this.isFinishing || this.isBackDisabled) return;
    // Nothing is left to do on the card.
    if (this.finished) return this.openAgenda();
    const { schedule } = this.card;
    if (schedule.clientSignature || schedule.techSignature) {
      const title = this.translate.instant('Signatures will be discarded.');
      const proceedText = this.translate.instant('Discard');
      if (!(await this.alertService.confirm({ type: 'discard', title, proceedText }))) return;
      // The next save of the card would send them.
      Object.assign(schedule, { clientSignature: null, techSignature: null });
    }
    this.isBackDisabled = true;
    await this.navController.pop();
  }

  protected async stopWorkAndFinish(): Promise<void> {
    this.logService.log('Stop work and finish in service job card review page');
    if (this.isFinishing) return;
    this.isFinishing = true;
    try {
      await this.processStopWorkAndFinish();
    } finally {
      this.isFinishing = false;
    }
  }

  private async processStopWorkAndFinish(): Promise<void> {
    const obstacle = await this.findObstacle();
    if (obstacle) return this.toastService.presentToast(this.translate.instant(obstacle));
    this.finished ??= await this.stopWork();
    if (!this.finished) return;
    if (this.isInvoicing) await this.sendMessages();
    else await this.openAgenda();
  }

  private async findObstacle(): Promise<string | undefined> {
    if (this.email) {
      this.emailInputTagComponent?.addEmailAddress();
      if (this.emailInputTagComponent?.emailAddressForm.invalid)
        return translatable('Please Enter valid email address.');
      if (!this.emailAddressListSelected.length) return translatable('Please add a recipient email address.');
    }
    return this.isInvoicing && !(await firstValueFrom(this.networkService.isOnline$))
      ? translatable(
          'To continue to invoicing you must be online, please establish an internet connection and try again.',
        )
      : undefined;
  }

  private async stopWork(): Promise<StopWorkResult | undefined> {
    const { card, email, emailAddressListSelected, finishStatus, isInvoicing, submitRunningBlock } = this;
    const { projectInfo, schedule } = card;
    try {
      const emails = email ? emailAddressListSelected : [];
      const report = { emails, isInvoicing };
      const result = await this.timeTravelService.stopWork(
        projectInfo,
        schedule,
        finishStatus!,
        submitRunningBlock,
        report,
      );
      card.schedule = result.schedule;
      this.currentRunningBlock = undefined;
      await this.openCards.forget(card);
      return result;
    } catch (error) {
      // Without the position that the company forces: the technician was told.
      if (error === false) return undefined;
      this.logService.err(`stopWorkAndFinish() timeTravelService.stopWork projectID: ${projectInfo.tarVEXId}`, error);
      const text = this.translate.instant(
        'Your changes could not be saved on this device. Please check its free space.',
      );
      await this.toastService.presentToast(text, new ToastOptions(true, 'bottom'));
      return undefined;
    }
  }

  /** The invoice needs the server's answer. */
  private async sendMessages(): Promise<void> {
    let result: ForegroundResult;
    do {
      await this.loadingService.updateContentOrPresent(this.translate.instant('Sending to tarVEX...'));
      result = await this.invoiceApiMessageService
        .invoiceForegroundSyncing()
        .catch(error => ({ success: false, message: failureText(error), data: null }))
        .finally(() => this.loadingService.dismiss());
    } while (!result.success && (await this.actionSheetError(result.message ?? '')));
    if (result.success) await this.navigateNextPage(result.data);
  }

  /** Whether to try again. */
  private async actionSheetError(header: string): Promise<boolean> {
    const icon = 'chevron-forward';
    const sheet = await this.actionSheetController.create({
      mode: 'md',
      cssClass: 'warning',
      header,
      subHeader: this.translate.instant('What would you like to do next?'),
      buttons: [
        { icon, text: this.translate.instant('Try again'), role: 'retry' },
        { icon, text: this.translate.instant('Cancel'), role: 'cancel' },
      ],
    });
    await sheet.present();
    return (await sheet.onDidDismiss()).role === 'retry';
  }

  private async navigateNextPage(answer: ForegroundResult['data']): Promise<void> {
    if (answer?.['IsJobFullyInvoiced'])
      await this.toastService.presentToast(this.translate.instant('Job is already fully invoiced'));
    // Without an answer the technician has given the card up on the page of data errors.
    if (!answer || answer['IsJobFullyInvoiced']) return this.openAgenda();
    const isNewBilling = await this.commonService.isMobileAPIVersionGTE('12.0');
    this.navParamsService.navParams = {
      job: answer[isNewBilling ? 'Project' : 'SalesJob'],
      accountingCategories: answer['AccountingCategories'] ?? [],
      workOrderNotes: this.card.schedule.workOrderNotes,
      isNavToCurrentDate: this.hasPassedMidnight(),
    };
    await this.navController.navigateForward(isNewBilling ? '/billing-for-invoicing' : '/service-billing-overview');
  }

  private async openAgenda(): Promise<void> {
    if (this.hasPassedMidnight()) this.navParamsService.navParams['currentDate'] = formatDate();
    await this.navController.navigateRoot('/service-tabs');
  }

  private hasPassedMidnight(): boolean {
    return !!this.finished?.hadRunningBlock && this.finished.hadMultiDayBlocks;
  }

  private async setRunningBlock(): Promise<void> {
    const { projectInfo, schedule } = this.card;
    const running = await this.scheduleBlockTSService.getDbData();
    if (!running?.schedule || !this.timeTravelService.isTimeBlockScheduleSame(running, schedule)) return;
    const { startTime, endTime } = await this.timeTravelService.getBookedTime(projectInfo, running);
    const [startDate, start] = startTime.split(' ');
    const [endDate, end] = endTime!.split(' ');
    this.currentRunningBlock = {
      startTime: this.dateTimeService.formatTime(start, await this.userService.getTimeFormat()),
      labourTypeName: running.labourTypeName,
      formatRecordedHours: this.scheduleBlockTSService.formatRecordedHours(startDate, start, endDate, end),
    };
  }

  /** Audits may have been done since. */
  private async loadChoices(): Promise<void> {
    const { projectInfo, schedule, currentDate } = this.card;
    const { associatedId } = schedule;
    const postAudits = await this.auditsService.getProjectAudits(projectInfo, associatedId, false, currentDate);
    const required = postAudits.audits.filter(audit => audit.required);
    this.mandotaryPostAudits =
      required.length > 0 &&
      (await this.auditsService.filterFailedPostAudits(projectInfo, required, associatedId, currentDate)) > 0;
    const statuses = await this.mobileStatusesService.getJobComplitionStatus(projectInfo.companyId);
    this.jobStopMobileStatus = statuses.filter(({ name }) => !required.length || name !== 'Completed');
    if (!this.jobStopMobileStatus.some(({ statusId }) => statusId === this.finishStatus)) this.finishStatus = undefined;
    this.postAudits = postAudits;
  }
}
