import { DatePipe } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnDestroy, OnInit, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { SetupService } from '../../../areas/company/setup.service';
import { Zone } from '../../../areas/customers/zone';
import { ZonesService } from '../../../areas/customers/zones.service';
import { Activity } from '../../../areas/projects/activity';
import { CostCenterAccessService } from '../../../areas/projects/cost-center-access.service';
import { ProjectFilters, ProjectFiltersService } from '../../../areas/projects/project-filters.service';
import { FoundProject, ProjectKind, ProjectSearch } from '../../../areas/projects/project-search.service';
import { STAGE_NAMES } from '../../../areas/projects/project-stage';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { ServiceCardsService } from '../../../areas/service/service-cards.service';
import { TimeGap } from '../../../areas/time/block-parts';
import { ScheduleBlock } from '../../../areas/time/schedule-block';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { translatable } from '../../../base/basics/translatable';
import { CommonService } from '../../../base/server/common.service';
import { Company } from '../../../base/server/user';
import { copyOf } from '../../../base/store/copy-of';
import { CompanySelectComponent } from '../../../components/company-select/company-select.component';
import { PageHeaderComponent } from '../../../components/page-header/page-header.component';
import { SearchFieldDirective } from '../../../components/search-field/search-field.directive';
import { SearchResultsComponent } from '../../../components/search-results/search-results.component';
import { SearchFiltersComponent } from './search-filters.component';
import { TellingSiteNamePipe } from './telling-site-name.pipe';

interface PageParams {
  projectType: ProjectKind;
  companyId?: number | null;
  /** "SE" in Service. A job or quote that is found there opens in Service, unless time is to be recorded on it. */
  currentModule?: string;
  isFromBlocksPage?: boolean;
  agendaDate?: string;
  // Only handed on to the page of the project's times.
  scheduleBlock?: ScheduleBlock | null;
  recordAs?: boolean;
  recordAllAs?: boolean;
  isRecordAllArray?: TimeGap[];
  navToRootOnSubmit?: boolean;
  page?: string;
}

const TEXTS: Record<ProjectKind, { title: string; placeholder: string }> = translatable({
  job: { title: 'Choose a job', placeholder: 'Search by job, customer or site.' },
  quote: { title: 'Choose a quote', placeholder: 'Search by quote, customer or site.' },
  activity: { title: 'Choose an activity', placeholder: 'Search by activity name' },
});

/** Finds the work on which time is to be recorded, or the job or quote that is to be opened in Service. */
@Component({
  selector: 'page-project-search',
  templateUrl: './project-search.page.html',
  styleUrl: './project-search.page.scss',
  imports: [
    CompanySelectComponent,
    DatePipe,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    IonSearchbar,
    PageHeaderComponent,
    SearchFieldDirective,
    SearchFiltersComponent,
    SearchResultsComponent,
    TellingSiteNamePipe,
    TranslatePipe,
  ],
  providers: [ProjectSearch],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ProjectSearchPage implements OnDestroy, OnInit {
  private readonly commonService = inject(CommonService);
  private readonly costCenterAccess = inject(CostCenterAccessService);
  private readonly logService = inject(LogService);
  private readonly navController = inject(NavController);
  private readonly navParamsService = inject(NavParamsService);
  private readonly projectFilters = inject(ProjectFiltersService);
  protected readonly search = inject(ProjectSearch);
  private readonly serviceCards = inject(ServiceCardsService);
  private readonly setupService = inject(SetupService);
  private readonly zonesService = inject(ZonesService);

  private readonly params = this.navParamsService.read<PageParams>();
  private readonly isService = this.params.currentModule === 'SE';

  protected readonly texts = TEXTS[this.params.projectType];
  protected readonly stageNames = STAGE_NAMES;
  protected companies?: Company[];
  protected zones: Zone[] = [];
  protected hasFilters = false;
  protected isFiltering = false;
  protected summary: string[] = [];

  async ngOnInit(): Promise<void> {
    const { projectType, companyId, currentModule } = this.params;
    this.logService.log(`Project Search page searching for : ${projectType} `);
    Object.assign(this.search, { kind: projectType, companyId: companyId ?? 0, module: currentModule || 'TS' });
    if (this.isService && (await this.search.isOfCompany()))
      this.companies = await this.setupService.getMulticompanyList();
    if (projectType === 'job' && (await this.commonService.isMobileAPIVersionGTE('10.0'))) {
      this.hasFilters = this.isService;
      this.zones = await this.zonesService.getOfCompany(this.search.companyId);
      this.setFilters(await this.projectFilters.getApplied());
    }
    await this.search.search();
  }

  ngOnDestroy(): void {
    this.search.stop();
  }

  protected async selectCompany(companyId: number): Promise<void> {
    if (this.hasFilters) this.zones = await this.zonesService.getOfCompany(companyId);
    await this.search.selectCompany(companyId);
  }

  protected async applyFilters(filters: ProjectFilters | null): Promise<void> {
    this.isFiltering = false;
    this.setFilters(filters);
    await Promise.all([this.projectFilters.save(filters), this.search.search()]);
  }

  protected async sendTimeBlock(found: FoundProject): Promise<void> {
    const project = await this.search.getProject(found);
    if (!project) return;
    if (this.isService && !this.params.isFromBlocksPage && project instanceof ProjectTS)
      await this.gotoServiceCardPage(project);
    else await this.gotoTimeSheetPage(project);
  }

  /**
   * Hands over the whole project, because the next pages store it. The technician's own cost centres only decide which
   * page opens.
   */
  private async gotoServiceCardPage(project: ProjectTS): Promise<void> {
    this.logService.log(`Project Search Page opening project ID: ${project.tarVEXId} `);
    const available = project.isQuote ? project : await this.costCenterAccess.filterAvailableCostcentres(project);
    await this.serviceCards.open(project, this.params.agendaDate, available.getCostcentersIDs());
  }

  private async gotoTimeSheetPage(projectInfo: Activity | ProjectTS): Promise<void> {
    const { projectType, scheduleBlock, agendaDate, currentModule } = this.params;
    const { recordAllAs, isRecordAllArray, recordAs, navToRootOnSubmit, page } = this.params;
    this.navParamsService.navParams = {
      projectInfo,
      projectType,
      // The block is copied, because the technician may come back and choose another project for it.
      scheduleBlock: copyOf(scheduleBlock),
      recordAllAs,
      isRecordAllArray,
      agendaDate,
      recordAs,
      moduleName: currentModule,
      navToRootOnSubmit,
      page,
    };
    // Each address is new, so that a new page is created.
    await this.navController.navigateForward(`/project-times/${Date.now()}`);
  }

  private setFilters(filters: ProjectFilters | null): void {
    this.search.filters = filters;
    this.summary = filters ? this.projectFilters.describe(filters, this.zones) : [];
  }
}
