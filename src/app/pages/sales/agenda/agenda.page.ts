import { ChangeDetectionStrategy, Component, DestroyRef, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import type { RefresherCustomEvent, ViewDidEnter } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonFabList } from '@ionic/angular/ion-fab-list';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { filter, firstValueFrom, merge } from 'rxjs';
import { AgendaTSService } from '../../../areas/agenda/agenda-ts.service';
import { Draft, DraftsService } from '../../../areas/sales/drafts.service';
import { ProjectsService } from '../../../areas/sales/project.service';
import { Agenda, AgendaItem } from '../../../areas/sales/sales-agenda';
import { AlertService } from '../../../base/basics/alert.service';
import { formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { NetworkService } from '../../../base/device/network.service';
import { LastRefreshDateService } from '../../../base/server/last-refresh-date.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserAPIService } from '../../../base/server/user-api.service';
import { UserService } from '../../../base/server/user.service';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component';
import { ListTimelineComponent } from '../../../components/list-timeline/list-timeline.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { PlaceholderRowsComponent } from '../../../components/placeholder-rows/placeholder-rows.component';
import { UserWarningsComponent } from '../../../components/user-warnings/user-warnings.component';
import { AgendaAPIService } from '../../../shell/download/agenda-api.service';
import { AgendaRefreshService } from '../../../shell/download/agenda-refresh.service';
import { AgendaService, RefreshedPage } from '../../../shell/download/agenda.service';
import { SetupDownloadService } from '../../../shell/download/setup-download.service';
import { PushNotificationControllerService } from '../../../shell/notifications/push-notification-controller.service';

const ADDRESS = '/tabs/agenda';

/** Today's quotes and jobs of Sales, and the way to new ones. */
@Component({
  selector: 'page-agenda',
  templateUrl: './agenda.page.html',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonFab,
    IonFabButton,
    IonFabList,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    ListTimelineComponent,
    PageHeaderComponent,
    PlaceholderRowsComponent,
    TranslatePipe,
    UserWarningsComponent,
  ],
  providers: [DraftsService],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AgendaPage implements OnInit, RefreshedPage, ViewDidEnter {
  private readonly agendaAPI = inject(AgendaAPIService);
  private readonly agendaRefreshService = inject(AgendaRefreshService);
  private readonly agendaService = inject(AgendaService);
  private readonly agendaTSService = inject(AgendaTSService);
  private readonly alertService = inject(AlertService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly draftsService = inject(DraftsService);
  private readonly eventService = inject(EventService);
  private readonly lastRefreshDateService = inject(LastRefreshDateService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly projectsService = inject(ProjectsService);
  private readonly pushNotifications = inject(PushNotificationControllerService);
  private readonly router = inject(Router);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly setupDownloadService = inject(SetupDownloadService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly userAPIService = inject(UserAPIService);
  private readonly userService = inject(UserService);

  @ViewChild(UserWarningsComponent, { static: true }) private readonly warnings!: UserWarningsComponent;

  agenda: Agenda = { scheduled: [], assigned: [] };
  isRefreshing = false;
  getAgendaFromEvents = true;
  /** Whether the agenda has been read. Before that, the page can't say that nothing is on. */
  protected hasRead = false;
  protected isAllowCreateJobs = true;
  protected isAllowCreateQuotes = true;
  protected today = formatDate();
  protected currentDate = '';
  protected lastRefreshDateLabel?: string;

  private drafts: Draft[] = [];
  private lastLoad = 0;
  private broughtDay = '';

  constructor() {
    const { events } = this.eventService;
    merge(events.EVENT_PROJECT_CREATED, events.EVENT_PROJECT_DELETED, events.EVENT_PROJECT_MODIFIED)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.loadDrafts());
    events.EVENT_PROJECT_MODIFIED.pipe(takeUntilDestroyed()).subscribe(() => {
      if (this.getAgendaFromEvents) void this.getAgenda();
    });
    events.EVENT_NOTIIFCATION_RECEIEVED.pipe(takeUntilDestroyed()).subscribe(() => void this.doRefresh());
    inject(Platform)
      .resume.pipe(takeUntilDestroyed())
      .subscribe(() => void this.getAgenda());
  }

  async ngOnInit(): Promise<void> {
    void this.getAgenda();
    void this.loadDrafts();
    await this.loadRights();
    if (!(await this.setupDownloadService.getIsSalesDownloaded())) await this.doRefresh(undefined, false);
    else if (await firstValueFrom(this.networkService.isOnline$)) {
      await this.userAPIService
        .updateCurrentUser()
        .catch(error => this.logService.err('The user could not be read anew', error));
      await this.warnings.checkWarnings();
    }
    await this.userService.onCurrentModuleChange();
    await this.enter();
    // The tabs keep this page while other pages lie over it. The address tells when it shows again.
    this.router.events
      .pipe(
        filter(event => event instanceof NavigationEnd && event.urlAfterRedirects.startsWith('/tabs/')),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe(() => void this.enter());
  }

  ionViewDidEnter(): void {
    if (this.hasRead) void this.getAgenda();
  }

  private async enter(): Promise<void> {
    await this.updateLastRefreshLabel();
    if (!this.pushNotifications.newNotification) return;
    this.pushNotifications.newNotification = false;
    await this.alertService.present({
      type: 'confirm',
      title: this.translate.instant('Schedule updated'),
      message: this.translate.instant('Do you want to download changes to your schedule now?'),
      proceedText: this.translate.instant('Refresh schedule'),
      proceedHandler: () => void this.doRefresh(),
    });
  }

  setTodaysDate(): void {
    this.today = formatDate();
    this.currentDate = formatDate(null, 'Do MMMM YYYY');
  }

  async getAgenda(): Promise<void> {
    const load = ++this.lastLoad;
    this.setTodaysDate();
    void this.bringDay();
    try {
      await this.warnings.checkWarnings();
      await this.agendaTSService.getTimeSetting();
      const { scheduled, assigned } = await this.agendaService.getAgendaItems();
      if (load !== this.lastLoad) return;
      this.agenda = { scheduled: scheduled.sort((a, b) => (a.startTime! < b.startTime! ? -1 : 1)), assigned };
      this.eventService.publish(
        'EVENT_AGENDA_MODIFIED',
        [...scheduled, ...assigned].map(({ project }) => project.id),
      );
    } catch (error) {
      this.logService.err('getAgenda() failed', error);
    }
    await this.updateLastRefreshLabel();
    this.hasRead = true;
  }

  /**
   * Downloads the agenda once a day and after each start of the app, but not while a job or quote is open: the download
   * removes from this device what is no longer due.
   */
  private async bringDay(): Promise<void> {
    const { broughtDay, today } = this;
    if (broughtDay === today || !this.router.url.startsWith('/tabs/')) return;
    this.broughtDay = today;
    try {
      const isOnline = await firstValueFrom(this.networkService.isOnline$);
      if (!(await this.setupDownloadService.getIsSalesDownloaded())) return;
      if (isOnline) await this.agendaAPI.downloadAgenda();
      else this.broughtDay = broughtDay;
    } catch (error) {
      this.logService.err('The sales of the day did not come', error);
      this.broughtDay = broughtDay;
    }
  }

  async doRefresh(refresher?: RefresherCustomEvent, checkLocalData = true): Promise<void> {
    // A refresh that is already running brings the same data.
    if (this.isRefreshing) return refresher?.target.complete();
    await this.agendaService.doRefresh(this, 'Sales', { refresher, checkLocalData });
    await this.loadRights();
    await this.loadDrafts();
  }

  protected async openProject(item: AgendaItem): Promise<void> {
    const isSame = ({ project }: Draft) =>
      project.tarVEXId === item.project.tarVEXId && project.isQuote === item.project.isQuote;
    if (this.draftsService.draftOverLimit && !this.drafts.some(isSame)) return this.refuseMoreDrafts();
    this.projectsService.navParams = { projectInfo: item };
    this.navParams.navParams = { returnPage: ADDRESS };
    await this.navController.navigateForward('/job-quote');
  }

  protected async openNewProject(projectType: 'j' | 'q'): Promise<void> {
    await this.loadDrafts();
    if (this.draftsService.draftOverLimit) return this.refuseMoreDrafts();
    this.projectsService.navParams = { dataForProject: { projectType, source: '/project' } };
    await this.navController.navigateForward('/project');
  }

  private refuseMoreDrafts(): Promise<void> {
    return this.toastService.presentToast(
      this.translate.instant('Please delete drafts to proceed.'),
      ToastOptions.untilClosed(),
    );
  }

  private async loadDrafts(): Promise<void> {
    this.drafts = await this.draftsService.get().catch(error => {
      this.logService.err('loadDrafts() failed', error);
      return [];
    });
  }

  private async loadRights(): Promise<void> {
    const { quoteAndSales } = await this.securityGroupService.getUserSecurityGroup();
    this.isAllowCreateJobs = !!quoteAndSales.allowCreateJob;
    this.isAllowCreateQuotes = !!quoteAndSales.allowCreateQuote;
  }

  private async updateLastRefreshLabel(): Promise<void> {
    const lastRefresh = await this.lastRefreshDateService.getFormattedLastSalesRefreshDate();
    const label = await this.agendaRefreshService.getLastUpdatedRefreshDateTime(lastRefresh, this.today);
    this.lastRefreshDateLabel = label ?? this.lastRefreshDateLabel;
  }
}
