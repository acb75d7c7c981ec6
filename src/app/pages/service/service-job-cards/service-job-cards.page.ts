import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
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
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AgendaTSService } from '../../../areas/agenda/agenda-ts.service';
import { AssetService } from '../../../areas/assets/asset.service';
import { AuditsService } from '../../../areas/audits/audits.service';
import { MobileStatusName } from '../../../areas/company/mobile-status';
import { MobileStatusesService } from '../../../areas/company/mobile-statuses.service';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { Quote } from '../../../areas/projects/quote';
import { CardParams, OpenCard } from '../../../areas/service/open-card';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { GeoLocationService } from '../../../areas/time/geo-location.service';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { AnimateDirective } from '../../../components/animate/animate.directive';
import { AssetsSummaryNewComponent } from '../../../components/assets-summary/assets-summary-new.component';
import { AssetsSummaryComponent } from '../../../components/assets-summary/assets-summary.component';
import { AttachmentButtonComponent } from '../../../components/attachment-button/attachment-button.component';
import { CustomerOverviewComponent } from '../../../components/customer-overview/customer-overview.component';
import { LocationOverviewComponent } from '../../../components/location-overview/location-overview.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { RecordedTimesComponent } from '../../../components/recorded-times/recorded-times.component';
import { SafeHtmlPipe } from '../../../components/safe-html/safe-html.pipe';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { TaskListComponent } from '../../../components/task-list/task-list.component';
import { TimeTravelComponent } from '../../../components/time-travel/time-travel.component';
import { WarningMessageBoxComponent } from '../../../components/warning-message-box/warning-message-box.component';
import { WorkNotesService } from '../../../components/work-notes/work-notes.service';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { CostCentreListComponent } from '../service-quote-cards/cost-centre-list.component';
import { ReviewFinishComponent } from '../service-quote-cards/review-finish.component';
import { CardTechniciansComponent } from './card-technicians.component';
import { LeaveCardService } from './leave-card.service';
import { ScopeOfWorksComponent } from './scope-of-works.component';
import { StockMaterialComponent } from './stock-material.component';

type NoteField = 'workOrderNotes' | 'technicianNotes';

/** Where a technician works on one cost centre of a job or quote on one day. */
@Component({
  selector: 'page-service-job-cards',
  templateUrl: './service-job-cards.page.html',
  styleUrl: './service-job-cards.page.scss',
  imports: [
    AnimateDirective,
    AssetsSummaryComponent,
    AssetsSummaryNewComponent,
    AttachmentButtonComponent,
    CardTechniciansComponent,
    CostCentreListComponent,
    CustomerOverviewComponent,
    IonBadge,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonLabel,
    IonToolbar,
    LocationOverviewComponent,
    PageHeaderComponent,
    RecordedTimesComponent,
    ReviewFinishComponent,
    SafeHtmlPipe,
    ScopeOfWorksComponent,
    StockMaterialComponent,
    SyncErrorIconComponent,
    TaskListComponent,
    TimeTravelComponent,
    TranslatePipe,
    WarningMessageBoxComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceJobCardsPage implements OnDestroy, OnInit, ViewWillEnter, ViewWillLeave {
  private readonly actionSheetController = inject(ActionSheetController);
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly assetService = inject(AssetService);
  private readonly auditsService = inject(AuditsService);
  private readonly commonService = inject(CommonService);
  private readonly eventService = inject(EventService);
  private readonly geoLocationService = inject(GeoLocationService);
  private readonly leaveCard = inject(LeaveCardService);
  private readonly logService = inject(LogService);
  private readonly mobileStatusesService = inject(MobileStatusesService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly openCards = inject(OpenCardsService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly workNotesService = inject(WorkNotesService);

  protected readonly params = this.navParamsService.read<CardParams>();
  protected readonly isQuote = this.params.projectInfo.isQuote;

  @ViewChild(StockMaterialComponent) private readonly materials?: StockMaterialComponent;

  protected card?: OpenCard;
  /** Whether work on this card is running or recorded. Only then can the card be filled in. */
  protected isWorking = false;
  protected isOnSite = false;
  protected jobCardOpen = false;
  protected jobPreAudits?: Awaited<ReturnType<AuditsService['getProjectAudits']>>;
  protected mobileStatusName: string = MobileStatusName.NotStarted;
  protected mobileStatusColor?: string;
  protected workDescription = '';
  protected purchaseOrders: ProjectCostCenter['purchaseOrders'] = [];
  protected numberOfNotes = 0;
  protected assetInfoChanged = false;
  protected tasksInfo = false;
  /** Older servers don't know tasks, folders for files, or the list of assets of a cost centre. */
  protected hasTasks = true;
  protected hasFolders = true;
  protected hasAssetList = true;
  protected reloadComponent = 0;
  protected poInfoChanged = false;
  private isPaused = false;
  private isDestroyed = false;

  constructor() {
    // No refresh may change what is open until an agenda shows again.
    inject(AgendaRefreshService).isAnyJobCardOpened = true;
    this.eventService.events.EVENT_ASSET_UPDATED.pipe(takeUntilDestroyed()).subscribe(
      () => (this.assetInfoChanged = true),
    );
    this.eventService.events.EVENT_SERVICE_STOCK_ITEM_ADDED.pipe(takeUntilDestroyed()).subscribe(
      ({ materialItem, itemQty, costCenterId }) => {
        if (!this.card || Number(costCenterId) !== this.card.schedule.associatedId) return;
        this.card.hasEdits = true;
        void this.materials?.addUpdateItem(materialItem as never, itemQty);
      },
    );
  }

  async ngOnInit(): Promise<void> {
    // The version of the server is checked before the card is opened, because the card may show before
    // `ionViewWillEnter`.
    this.hasTasks = await this.commonService.isMobileAPIVersionGTE('8.0');
    this.hasFolders = await this.commonService.isMobileAPIVersionGTE('13.0');
    this.hasAssetList = await this.commonService.isMobileAPIVersionGTE('19.0');
    try {
      const card = await this.openCards.openWith(this.params);
      // If the technician has already gone back, the card must not stay open.
      if (this.isDestroyed) return this.openCards.close(card);
      await this.readState(card);
      card.isShown = true;
      this.card = card;
    } catch (error) {
      this.logService.err('The card could not be opened', error);
      const text = this.translate.instant('This could not be opened. Please try again.');
      await this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
      return this.leave();
    }
    this.logService.log('Service Job Card page with project ID: ', null, this.params.projectInfo.tarVEXId);
    const { projectInfo, currentDate } = this.card;
    // If the cost centre of this card was deleted, the overview shows the others.
    if (await this.leaveDeleted(this.card))
      await this.navController.navigateForward(this.serviceCards.toOverview({ projectInfo, currentDate }));
  }

  async ionViewWillEnter(): Promise<void> {
    const { card } = this;
    if (!card) return;
    card.isShown = true;
    const { projectInfo } = this.navParamsService.navParams;
    const isOther = projectInfo !== card.projectInfo;
    // The prices of a quote are changed on pages of their own, which hand over the changed quote.
    if (this.isQuote && isOther && projectInfo instanceof Quote && projectInfo.tarVEXId === card.projectInfo.tarVEXId)
      await this.openCards.takeOver(projectInfo);
    // A draft means that the times were changed on a page of their own.
    if (card.schedule.draft) {
      card.hasEdits = true;
      this.eventService.publish('SAVE_CHANGES');
    }
    await this.readState(card);
    this.reloadComponent++;
    this.tasksInfo = true;
    await this.leaveDeleted(card);
  }

  async ionViewWillLeave(): Promise<void> {
    // A notification may have led to another page while a question was open.
    void this.actionSheetController.getTop().then(sheet => sheet?.dismiss());
    this.poInfoChanged = false;
    if (!this.card) return;
    this.card.isShown = false;
    if (!this.card.hasEdits) await this.openCards.forget(this.card);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    if (this.card) this.openCards.close(this.card);
  }

  protected async goBack(): Promise<void> {
    const { card, isPaused, params } = this;
    if (!card || (!card.hasEdits && !isPaused) || (await this.leaveCard.ask(card))) await this.leave(params.returnPage);
  }

  protected async mobileStatustype(name: string): Promise<void> {
    await this.setOnSiteJobCard(this.card!);
    await this.showStatus(name);
  }

  /** After a pause, the work so far is submitted, so the card can be left without a question. */
  protected async setIsPaused(isPaused: boolean): Promise<void> {
    this.isPaused = isPaused;
    if (!isPaused) return;
    await this.openCards.forget(this.card!);
    await this.leave(this.params.returnPage);
  }

  protected async openNote(field: NoteField): Promise<void> {
    const { projectInfo: project, schedule } = this.card!;
    const isWork = field === 'workOrderNotes';
    const result = await this.workNotesService.open({
      notes: schedule[field],
      title: isWork ? translatable('Work completed notes') : translatable('Technician notes'),
      unsavedId: `${field} ${schedule.getKey()}`,
      ...(isWork && { project, departmentId: project.getCostCenterDepartmentID(schedule.associatedId) }),
    });
    if (!result?.notesHasChanged) return;
    this.card!.schedule[field] = result.notes;
    this.card!.hasEdits = true;
    this.eventService.publish('SAVE_CHANGES');
  }

  protected async openReadOnlyNotes(notes: string): Promise<void> {
    await this.workNotesService.open({ notes, title: translatable('Work description notes'), isReadOnly: true });
  }

  protected async openAudits(): Promise<void> {
    const { companyId } = this.card!.projectInfo;
    this.logService.log('Service Job Card Page  Open Audits: ');
    if (await this.geoLocationService.isLocationServiceOn(companyId).catch(() => false))
      await this.navController.navigateForward(this.serviceCards.toPreAudits(this.card!, this.jobPreAudits!.audits));
  }

  protected openNotes(): Promise<boolean> {
    const { projectInfo, schedule } = this.card!;
    return this.open('/notes-multiple', { projectInfo, schedule });
  }

  protected openAttachments(): Promise<boolean> {
    return this.open('/attachments-list', { projectInfo: this.card!.projectInfo });
  }

  protected openOverview(): Promise<boolean> {
    const { projectInfo, currentDate, tempData, schedule } = this.card!;
    const address = this.serviceCards.toOverview({ projectInfo, currentDate, tempData, servicejobCard: this.card });
    return this.navController.navigateForward(`${address}/${schedule.associatedId}`);
  }

  protected async openSiteHistory(): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.open('/site-history', { projectInfo: this.card!.projectInfo });
  }

  protected reviewAndFinish(): Promise<boolean> {
    const { card, materials } = this;
    Object.assign(card!.schedule, { clientSignature: null, techSignature: null });
    const params = { servicejobCard: card!, materialStock: materials?.materialStock ?? [] };
    return this.navController.navigateForward(this.serviceCards.toReview(params));
  }

  private open(address: string, params: object): Promise<boolean> {
    this.navParamsService.navParams = { ...params, page: this.serviceCards.getAddress(this.card!) };
    return this.navController.navigateForward(address);
  }

  /** Reads what other pages or the technician's steps may have changed on the card. */
  private async readState(card: OpenCard): Promise<void> {
    const { projectInfo, schedule, currentDate } = card;
    const { customerNotes, siteNotes, jobNotes } = projectInfo;
    const notes = [
      customerNotes,
      siteNotes,
      jobNotes,
      schedule.scheduleNotes,
      projectInfo.getCostCenterNote(schedule.associatedId, true),
    ];
    this.numberOfNotes = notes.filter(Boolean).length;
    this.workDescription = projectInfo.getCostCenterNote(schedule.associatedId) ?? '';
    this.purchaseOrders = projectInfo.getCostCenterPurchaseOrders(schedule.associatedId);
    this.poInfoChanged = true;
    this.jobPreAudits = await this.auditsService.getProjectAudits(
      projectInfo,
      schedule.associatedId,
      true,
      currentDate,
    );
    await this.setOnSiteJobCard(card);
    const running = this.isQuote ? null : await this.openCards.getRunning(card);
    const date = running?.date ?? currentDate;
    const costCenter = projectInfo.getCostCenterById(schedule.associatedId);
    await this.showStatus(await this.agendaTSService.getMobileStatusName(projectInfo, schedule, costCenter, date));
  }

  private async setOnSiteJobCard(card: OpenCard): Promise<void> {
    this.isWorking = !!(await this.openCards.getRunning(card))?.isWork || card.schedule.jobcardBlocks.length > 0;
    this.isOnSite = this.isWorking && !this.jobPreAudits!.requiredAuditCount;
    this.jobCardOpen = this.isOnSite;
    this.assetService.isReadOnly = !this.isOnSite;
    this.assetService.lacksAudits = this.isWorking && !this.isOnSite;
  }

  private async showStatus(name?: string): Promise<void> {
    const { isQuote, mobileStatusesService, params } = this;
    const statuses = isQuote
      ? await mobileStatusesService.getMobileStatusesByCompany(params.projectInfo.companyId)
      : await mobileStatusesService.loadData();
    const status = statuses.find(status => !!status.isQuote === isQuote && status.name === name);
    if (status || !isQuote) this.mobileStatusColor = status?.color;
    this.mobileStatusName = name || MobileStatusName.NotStarted;
  }

  private async leaveDeleted(card: OpenCard): Promise<boolean> {
    if (!(await this.openCards.isDeleted(card))) return false;
    const text = this.translate.instant('Cost centre for this quote not found or does not exist in tarVEX.');
    void this.toastService.presentToast(text, ToastOptions.untilClosed('bottom'));
    await this.leave(this.params.returnPage);
    return true;
  }

  private async leave(page?: string): Promise<void> {
    if (page) await this.navController.navigateBack(page);
    // If a notification has opened the app, there is no page to go back to.
    else if (!(await this.navController.pop())) await this.navController.navigateRoot('/service-tabs');
  }
}
