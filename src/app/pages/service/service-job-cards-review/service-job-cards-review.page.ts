import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import type { ViewWillEnter, ViewWillLeave } from '@ionic/angular';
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
import { AuditsService } from '../../../areas/audits/audits.service';
import { MobileStatus } from '../../../areas/company/mobile-status';
import { MobileStatusesService } from '../../../areas/company/mobile-statuses.service';
import { ReviewParams } from '../../../areas/service/open-card';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { MaterialGroup, groupsInUse } from '../../../areas/stock/material-lines';
import { forgottenLengthOf } from '../../../areas/time/forgotten-length';
import { GeoLocationService } from '../../../areas/time/geo-location.service';
import { Schedule } from '../../../areas/time/schedule';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { RunningBlock, ScheduleBlockTSService } from '../../../areas/time/schedule-block-ts.service';
import { AlertService } from '../../../base/basics/alert.service';
import { DateTimeService } from '../../../base/basics/date-time.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { WindowService } from '../../../base/basics/window.service';
import { NetworkService } from '../../../base/device/network.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { copyOf } from '../../../base/store/copy-of';
import { sortedBy } from '../../../base/store/sorted-by';
import { UnsavedInputService } from '../../../base/store/unsaved-input.service';
import { InputTagsComponent } from '../../../components/input-tags/input-tags.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RecordedTimesComponent } from '../../../components/recorded-times/recorded-times.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { ServiceInvoiceCardComponent } from '../../../components/service-invoice-card/service-invoice-card.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { QuoteConversionComponent } from '../service-quote-card-review/quote-conversion.component';
import { EmailSelectionPage } from './email-selection.page';
import { FinishCardService } from './finish-card.service';
import { JobcardSignaturesComponent, SignedWork, unsavedSignOffOf } from './jobcard-signatures.component';

/** The running recording as it would be if it ended now. */
interface RecordedNow {
  startTime: string;
  labourTypeName?: string;
  formatRecordedHours?: string;
  forgottenLength?: string;
}

/** The end of a card: the technician looks it through, has it signed, and finishes the work. A quote may become a job. */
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
    QuoteConversionComponent,
    RecordedTimesComponent,
    SafeHtmlPipe,
    ServiceInvoiceCardComponent,
    SyncErrorIconComponent,
    TranslatePipe,
  ],
  providers: [FinishCardService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceJobCardsReviewPage implements OnInit, ViewWillEnter, ViewWillLeave {
  private readonly alertService = inject(AlertService);
  private readonly auditsService = inject(AuditsService);
  private readonly dateTimeService = inject(DateTimeService);
  protected readonly ending = inject(FinishCardService);
  private readonly geoLocationService = inject(GeoLocationService);
  private readonly logService = inject(LogService);
  private readonly mobileStatusesService = inject(MobileStatusesService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly openCards = inject(OpenCardsService);
  private readonly platform = inject(Platform);
  private readonly scheduleBlockTSService = inject(ScheduleBlockTSService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly unsavedInput = inject(UnsavedInputService);
  private readonly userService = inject(UserService);
  private readonly windowService = inject(WindowService);
  private readonly workNotesService = inject(WorkNotesService);

  protected readonly params = this.navParamsService.read<ReviewParams>();
  protected readonly card = this.params.servicejobCard;
  protected readonly isQuote = this.card.projectInfo.isQuote;
  private readonly costCenterId = this.card.schedule.associatedId;
  protected readonly sectionName = this.card.projectInfo.getSectionName(this.costCenterId);
  protected readonly costCenterName = this.card.projectInfo.getCostCenterName(this.costCenterId);
  /** The materials that were used, from whichever storage device. */
  protected materials?: MaterialGroup[];

  @ViewChild(InputTagsComponent) private readonly emailInputTagComponent?: InputTagsComponent;
  @ViewChild(QuoteConversionComponent) private readonly conversion?: QuoteConversionComponent;

  protected jobcard = true;
  protected currentRunningBlock?: RecordedNow;
  protected submitRunningBlock = true;
  /** The card with the time that the finish will report, except for what is still being recorded. */
  protected reported?: Schedule;
  protected signed?: SignedWork;
  protected postAudits?: Awaited<ReturnType<AuditsService['getProjectAudits']>>;
  /** Whether required post-audits are still to be done. Until then, the work can't be finished. */
  protected mandotaryPostAudits = false;
  protected jobStopMobileStatus?: MobileStatus[];
  protected finishStatus?: number;
  protected email = false;
  protected emailAddressListSelected: string[] = [];
  protected isInvoicing = false;
  protected isDisplayEmailJobCard = 1;
  protected isAllowedViewingPricing = 1;

  protected isFinishing = false;
  private isBackDisabled = false;
  private resume?: Subscription;

  async ngOnInit(): Promise<void> {
    const { projectInfo: quote } = this.params;
    if (quote) await this.openCards.takeOver(quote);
    const { sitePrimaryContactEmail, primaryContactEmail, customerEmail } = this.card.projectInfo;
    const recipient = sitePrimaryContactEmail || primaryContactEmail || customerEmail;
    if (recipient) this.emailAddressListSelected = [recipient];
    const { general, serviceGeneral } = await this.securityGroupService.getUserSecurityGroup();
    this.isDisplayEmailJobCard = serviceGeneral.allowEmailJobCard;
    this.isAllowedViewingPricing = general.viewPricing;
  }

  async ionViewWillEnter(): Promise<void> {
    // The running recording goes on while the app is in the background.
    this.resume = this.platform.resume.subscribe(() => void this.readCard());
    this.jobcard = true;
    await Promise.all([this.readCard(), this.loadChoices()]);
  }

  ionViewWillLeave(): void {
    this.resume?.unsubscribe();
  }

  protected async openWorkNote(): Promise<void> {
    const notes = this.card.schedule.workOrderNotes;
    await this.workNotesService.open({ notes, title: translatable('Work completed notes'), isReadOnly: true });
  }

  protected async openPostAudits(): Promise<void> {
    const { companyId } = this.card.projectInfo;
    this.logService.log('start doing post audits in service job card review ');
    if (await this.geoLocationService.isLocationServiceOn(companyId).catch(() => false))
      await this.navController.navigateForward(this.serviceCards.toPostAudits(this.card, this.postAudits!.audits));
  }

  protected async selectEmailAddress(): Promise<void> {
    const { card, emailAddressListSelected } = this;
    const inputs = { projectInfo: card.projectInfo, emailAddressListSelected };
    const selected = await this.windowService.open<string[]>(EmailSelectionPage, inputs);
    if (selected) this.emailAddressListSelected = selected;
  }

  protected async edit(): Promise<void> {
    if (this.isQuote) await this.navController.navigateBack(this.serviceCards.getAddress(this.card));
    else await this.goBack();
  }

  protected async goBack(): Promise<void> {
    if (this.isFinishing || this.isBackDisabled) return;
    this.isBackDisabled = true;
    // A finished card has nothing left to edit, so the way back leads to the agenda.
    if (this.ending.finished) await this.ending.openAgenda();
    else if (await this.discardSignatures()) await this.navController.pop();
    else this.isBackDisabled = false;
  }

  /**
   * Discards the signatures, which the next save of the card would otherwise send. False if the technician wants to
   * keep them.
   */
  private async discardSignatures(): Promise<boolean> {
    const { schedule } = this.card;
    if (schedule.clientSignature || schedule.techSignature) {
      const title = this.translate.instant('Signatures will be discarded.');
      const proceedText = this.translate.instant('Discard');
      if (!(await this.alertService.confirm({ type: 'discard', title, proceedText }))) return false;
    }
    Object.assign(schedule, { clientSignature: null, techSignature: null });
    await this.unsavedInput.forget(unsavedSignOffOf(schedule));
    return true;
  }

  protected async stopWorkAndFinish(): Promise<void> {
    this.logService.log('Stop work and finish in service job card review page');
    if (this.isFinishing) return;
    this.isFinishing = true;
    try {
      const obstacle = await this.findObstacle();
      if (obstacle) return void this.toastService.presentToast(this.translate.instant(obstacle));
      const { card, conversion, email, emailAddressListSelected, finishStatus, isInvoicing, submitRunningBlock } = this;
      const signOffId = unsavedSignOffOf(card.schedule);
      const emails = email ? emailAddressListSelected : [];
      const finish = { statusId: finishStatus!, submitRunningBlock, emails, isInvoicing };
      conversion?.sendOrderNo();
      await this.ending.finish(card, finish, conversion?.isOn ? date => conversion.convert(date) : undefined);
      if (this.ending.finished) await this.unsavedInput.forget(signOffId);
      await this.loadTimes();
    } finally {
      this.isFinishing = false;
    }
  }

  private async findObstacle(): Promise<string | undefined> {
    if (this.email) {
      this.emailInputTagComponent?.addEmailAddress();
      if (this.emailInputTagComponent?.emailAddressForm.invalid)
        return translatable('Please Enter valid email address.');
      if (!this.emailAddressListSelected.length) return translatable('Please add a recipient email address.');
    }
    if ((!this.isInvoicing && !this.conversion?.isOn) || (await firstValueFrom(this.networkService.isOnline$)))
      return undefined;
    return this.isInvoicing
      ? translatable(
          'To continue to invoicing you must be online, please establish an internet connection and try again.',
        )
      : translatable(
          'To convert this quote to a job you must be online, please establish an internet connection and try again.',
        );
  }

  protected async includeRunningBlock(isIncluded: boolean): Promise<void> {
    this.submitRunningBlock = isIncluded;
    await this.loadTimes();
  }

  protected async readCard(): Promise<void> {
    this.materials =
      this.params.materialStock && groupsInUse(this.params.materialStock, this.card.schedule.materialUsed);
    await this.loadTimes();
  }

  private async loadTimes(): Promise<void> {
    const { card, timeTravelService } = this;
    const { projectInfo, schedule } = card;
    const running = await this.openCards.getRunning(card);
    const finished = await timeTravelService.getFinished(projectInfo, schedule, true);
    const isKnown = ({ id }: ScheduleBlock) => schedule.jobcardBlocks.some(block => block.id === id);
    const added = running ? finished.jobcardBlocks.filter(block => !isKnown(block)) : [];
    const recorded = sortedBy(added, ['startTime']);
    const { jobcardBlocks } = this.submitRunningBlock
      ? finished
      : await timeTravelService.getFinished(projectInfo, schedule, false);
    const scheduleBlocks = jobcardBlocks.filter(block => !recorded.includes(block));
    // Scheduled time that the finish reports is still shown as scheduled.
    for (const block of scheduleBlocks) block.isJobCard = isKnown(block);
    this.reported = Object.assign(copyOf(schedule), { scheduleBlocks });
    this.currentRunningBlock = running && recorded.length ? await this.toShown(running, recorded) : undefined;
    this.setSigned(this.submitRunningBlock ? recorded : []);
  }

  private setSigned(recorded: ScheduleBlock[]): void {
    const times = this.reported!.scheduleBlocks.map(({ startTime, endTime, labourTypeId }) => [
      startTime,
      endTime,
      labourTypeId,
    ]);
    const materials = this.materials?.map(({ tarVEXId, materialUsedByGroup }) => [tarVEXId, materialUsedByGroup]);
    const work = JSON.stringify([this.card.schedule.workOrderNotes, materials, times, recorded[0]?.startTime]);
    this.signed = { work, until: recorded.at(-1)?.getEnd() ?? undefined };
  }

  /** The running recording as the page shows it. After midnight, it consists of two blocks. */
  private async toShown(running: RunningBlock, recorded: ScheduleBlock[]): Promise<RecordedNow> {
    const [startDate, start] = recorded[0].startTime!.split(' ');
    const [endDate, end] = recorded.at(-1)!.endTime!.split(' ');
    return {
      startTime: this.dateTimeService.formatTime(start, await this.userService.getTimeFormat()),
      labourTypeName: recorded[0].labourTypeName,
      formatRecordedHours: this.scheduleBlockTSService.formatRecordedHours(startDate, start, endDate, end),
      forgottenLength: forgottenLengthOf(await this.timeTravelService.getBookedTime(this.card.projectInfo, running)),
    };
  }

  /**
   * Reads the post-audits and the statuses to choose from. Both may have changed, because audits can be done while
   * another page shows.
   */
  private async loadChoices(): Promise<void> {
    const { projectInfo, currentDate } = this.card;
    const postAudits = await this.auditsService.getProjectAudits(projectInfo, this.costCenterId, false, currentDate);
    const required = postAudits.audits.filter(audit => audit.required);
    this.mandotaryPostAudits =
      required.length > 0 &&
      (await this.auditsService.filterFailedPostAudits(projectInfo, required, this.costCenterId, currentDate)) > 0;
    const { companyId } = projectInfo;
    const statuses = this.isQuote
      ? await this.mobileStatusesService.getQuoteCompletionStatus(companyId)
      : await this.mobileStatusesService.getJobComplitionStatus(companyId);
    this.jobStopMobileStatus = statuses.filter(({ name }) => !required.length || name !== 'Completed');
    if (!this.jobStopMobileStatus.some(({ statusId }) => statusId === this.finishStatus)) this.finishStatus = undefined;
    this.postAudits = postAudits;
  }
}
