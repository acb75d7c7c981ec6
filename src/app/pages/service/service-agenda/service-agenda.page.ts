import { ChangeDetectionStrategy, Component, OnInit, ViewChild, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import type { RefresherCustomEvent } from '@ionic/angular';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonFabList } from '@ionic/angular/ion-fab-list';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { NavController } from '@ionic/angular/nav-controller';
import { Platform } from '@ionic/angular/platform';
import { PopoverController } from '@ionic/angular/popover-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { filter, firstValueFrom, switchMap, takeUntil, timer } from 'rxjs';
import { AgendaItemTS } from '../../../areas/agenda/agenda-item-ts';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { OpenCardsService } from '../../../areas/service/open-cards.service';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { TimeTravelService } from '../../../areas/service/time-travel.service';
import { RunningBlockActionsService } from '../../../areas/time/running-block-actions.service';
import { formatDate } from '../../../base/basics/dates';
import { EventService } from '../../../base/basics/event.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { Once } from '../../../base/basics/once';
import { translatable } from '../../../base/basics/translatable';
import { NetworkService } from '../../../base/device/network.service';
import { CommonService } from '../../../base/server/common.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { UserService } from '../../../base/server/user.service';
import { ListTimelineComponent } from '../../../components/list-timeline/list-timeline.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SyncErrorIconComponent } from '../../../components/sync-error-icon/sync-error-icon.component';
import { DayAgendaComponent } from '../../agenda/day-agenda/day-agenda.component';
import { WorkOpenerService } from './work-opener.service';

const ADDRESS = '/service-tabs/service-agenda';
const ADDRESSES = ['/service-tabs', ADDRESS];

/** How long the app has to lie in the background before it downloads everything for the new day. */
const PAUSE = 15_000;

interface Entry {
  id: string;
  text: string;
  isAllowed: unknown;
  open: () => Promise<unknown>;
}

/** The technician's day in Service, which leads to the cards of his work. */
@Component({
  selector: 'page-service-agenda',
  templateUrl: './service-agenda.page.html',
  imports: [
    DayAgendaComponent,
    IonButton,
    IonContent,
    IonFab,
    IonFabButton,
    IonFabList,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    ListTimelineComponent,
    PageHeaderComponent,
    SyncErrorIconComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ServiceAgendaPage implements OnInit {
  private readonly commonService = inject(CommonService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParams = inject(NavParamsService);
  private readonly networkService = inject(NetworkService);
  private readonly openCards = inject(OpenCardsService);
  private readonly popoverController = inject(PopoverController);
  protected readonly runningBlockActions = inject(RunningBlockActionsService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly timeTravelService = inject(TimeTravelService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);
  private readonly workOpener = inject(WorkOpenerService);

  @ViewChild(DayAgendaComponent, { static: true }) readonly day!: DayAgendaComponent;
  @ViewChild(IonFab) private readonly add?: IonFab;

  /** What "+" offers. */
  entries: Entry[] = [];

  private readonly once = new Once();
  /** The day that was handed to the page that lies over the agenda. */
  private openedDay?: unknown;
  private isFullSyncRunning = false;

  constructor() {
    inject(EventService)
      .events.EVENT_SERVICE_PULL_DOWN_REFRESH.pipe(takeUntilDestroyed())
      .subscribe(({ refresher }) => void this.day.doRefresh(refresher as RefresherCustomEvent | undefined));
    const { pause, resume } = inject(Platform);
    pause
      .pipe(
        switchMap(() => timer(PAUSE).pipe(takeUntil(resume))),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.autoMaticPullDown());
    inject(Router)
      .events.pipe(
        filter(event => event instanceof NavigationStart && !ADDRESSES.includes(event.url)),
        takeUntilDestroyed(),
      )
      .subscribe(() => (this.openedDay = this.navParams.navParams['currentDate']));
  }

  ngOnInit(): void {
    this.takeDay();
    const { navToOtherPage, refreshRequired } = this.navParams.navParams;
    if (refreshRequired) {
      this.navParams.navParams = {};
      void this.day.doRefresh();
    }
    if (!navToOtherPage)
      this.loadRunningJob().catch(error => this.logService.err('The interrupted card could not be opened', error));
  }

  /**
   * Shows today if the technician has opened work for today, or else the day that the previous page asks for, unless it
   * has that day from the agenda itself.
   */
  takeDay(): void {
    const { currentDate: asked, navToOtherPage } = this.navParams.navParams;
    // Another page opens next, and the date is the day of that page.
    if (navToOtherPage) return;
    if (this.timeTravelService.isOpenToday) this.day.showDay(formatDate());
    else if (asked && asked !== this.openedDay) this.day.showDay(asked as string);
    this.timeTravelService.isOpenToday = false;
    this.openedDay = asked;
  }

  /** Lists what the technician may add or search for. */
  async setSecuritySettings(): Promise<void> {
    const { currentDate, singleProjectView } = this.day;
    const { general, serviceGeneral, serviceQuotes } = await this.securityGroupService.getUserSecurityGroup();
    const companyId = await this.userService.getDefaultCompanyID();
    const isToday = currentDate === formatDate();
    const search = (projectType: string) => () => this.openProjectList(projectType, companyId);
    const entries: Entry[] = [
      { id: 'Activity', text: translatable('+ ACTIVITY'), isAllowed: general.createActivity, open: search('activity') },
      {
        id: 'New_Job',
        text: translatable('+ NEW JOB'),
        isAllowed:
          isToday &&
          serviceGeneral.allowServiceJobCreation &&
          (await this.timesheetConfigService.getIsAllowServiceJobCreationByCompanyId(companyId)),
        open: () => this.createProject(false),
      },
      {
        id: 'New_Quote',
        text: translatable('+ NEW QUOTE'),
        isAllowed:
          isToday &&
          serviceQuotes.allowServiceQuoteCreation &&
          (await this.timesheetConfigService.getIsAllowServiceQuoteCreationByCompanyId(companyId)),
        open: () => this.createProject(true),
      },
      {
        id: 'Find_A_Job',
        text: translatable('FIND A JOB'),
        isAllowed: general.allowJobSearch && !singleProjectView,
        open: search('job'),
      },
      {
        id: 'Find_A_Quote',
        text: translatable('FIND A QUOTE'),
        isAllowed:
          serviceQuotes.allowQuoteSearch &&
          !singleProjectView &&
          (await this.commonService.isMobileAPIVersionGTE('10.0')),
        open: search('quote'),
      },
    ];
    this.entries = entries.filter(({ isAllowed }) => isAllowed);
  }

  protected async choose(entry: Entry): Promise<void> {
    await this.add?.close();
    await entry.open();
  }

  private async createProject(isQuote: boolean): Promise<void> {
    if (!(await this.networkService.ensureOnline())) return;
    await this.open('/job-creation', { isQuote });
  }

  private openProjectList(projectType: string, companyId?: number): Promise<void> {
    return this.open('/project-search', {
      projectType,
      companyId,
      agendaDate: this.day.currentDate,
      currentModule: 'SE',
      navToRootOnSubmit: true,
      page: '/service-tabs',
    });
  }

  private async open(address: string, params: object): Promise<void> {
    this.navParams.navParams = { ...params };
    await this.navController.navigateForward(address);
  }

  protected openProject(item: AgendaItemTS): Promise<void> {
    return this.once.take('open', async () => {
      const { currentDate, singleProjectView } = this.day;
      const address = await this.workOpener.prepare(item, currentDate, !singleProjectView);
      if (address) await this.open(address, { ...this.navParams.navParams, returnPage: ADDRESS });
    });
  }

  protected openInfo(item: AgendaItemTS): Promise<void> {
    return this.once.take('open', () => this.showInfo(item));
  }

  private async showInfo(item: AgendaItemTS): Promise<void> {
    const { AgendaInfoComponent } = await import('./agenda-info.component');
    const panel = await this.popoverController.create({
      component: AgendaInfoComponent,
      componentProps: { item, currentDate: this.day.currentDate },
      cssClass: 'agendaInfoPanel',
      htmlAttributes: { role: 'dialog', 'aria-label': this.translate.instant('About') },
    });
    await panel.present();
    const { data: address } = await panel.onDidDismiss<string>();
    if (address) await this.navController.navigateForward(address);
  }

  /** Opens the card whose edits were interrupted when the app ended. */
  private async loadRunningJob(): Promise<void> {
    const interrupted = await this.openCards.getInterrupted();
    if (interrupted) await this.navController.navigateForward(this.serviceCards.toCard(interrupted));
  }

  /** Refreshes everything once a day, after the app has been in the background for a while. */
  async autoMaticPullDown(): Promise<void> {
    const today = formatDate(null, 'DD-MM-YYYY');
    if (this.isFullSyncRunning || !(await firstValueFrom(this.networkService.isOnline$))) return;
    if ((await this.userService.getUserLastRefreshedDate()) === today) return;
    this.isFullSyncRunning = true;
    try {
      this.day.showDay(formatDate());
      this.userService.isAutomaticBackgroundRequest = true;
      if (await this.day.doRefresh()) await this.userService.update({ lastRefreshDate: today });
    } catch (error) {
      this.logService.err('The day could not be refreshed', error);
    } finally {
      this.isFullSyncRunning = false;
    }
  }
}
