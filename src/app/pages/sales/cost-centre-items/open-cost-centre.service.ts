import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { CostCenterLabourAPIService } from '../../../areas/billing/cost-center-labour-api.service';
import { ProjectCostCenter } from '../../../areas/projects/project-cost-center';
import { ProjectSection } from '../../../areas/projects/project-section';
import { ProjectTablesService } from '../../../areas/projects/project-tables.service';
import { ProjectTS } from '../../../areas/projects/project-ts';
import { TimesheetProjectsAPIService } from '../../../areas/projects/timesheet-projects-api.service';
import { CostCenterOneOffItem } from '../../../areas/sales/cost-center-one-off-item';
import { ProjectApiService } from '../../../areas/sales/project-api.service';
import { LaborApiService, LabourLine, LabourPlace } from '../../../areas/stock/labor-api.service';
import { OnlineItem } from '../../../areas/stock/online-item';
import { StockItemService } from '../../../areas/stock/stock-item.service';
import { EventService } from '../../../base/basics/event.service';
import { LoadingService } from '../../../base/basics/loading.service';
import { LogService } from '../../../base/basics/log.service';
import { NavParamsService } from '../../../base/basics/nav-params.service';
import { ToastOptions, ToastService } from '../../../base/basics/toast.service';
import { translatable } from '../../../base/basics/translatable';
import { APIService } from '../../../base/server/api.service';
import { fromServer } from '../../../base/store/from-server';
import { ServerRecord } from '../../../base/store/server-record';
import { CostCentreLine } from '../../../components/cost-centre/cost-centre-lines.component';
import { FormatCurrencyPipe } from '../../../components/format-currency/format-currency.pipe';

export type OpenLine = CostCentreLine<ServerRecord>;

/** The cost centre that its page shows. Every change is made on the server at once, and every figure comes from there. */
@Injectable()
export class OpenCostCentreService {
  private readonly api = inject(APIService);
  private readonly costCenterLabourAPIService = inject(CostCenterLabourAPIService);
  private readonly eventService = inject(EventService);
  private readonly formatCurrency = inject(FormatCurrencyPipe);
  private readonly laborApiService = inject(LaborApiService);
  private readonly loadingService = inject(LoadingService);
  private readonly logService = inject(LogService);
  private readonly navParamsService = inject(NavParamsService);
  private readonly projectApiService = inject(ProjectApiService);
  private readonly projectsAPI = inject(TimesheetProjectsAPIService);
  private readonly projectTables = inject(ProjectTablesService);
  private readonly stockItemService = inject(StockItemService);
  private readonly toastService = inject(ToastService);
  private readonly translate = inject(TranslateService);

  projectInfo = this.navParamsService.get<ProjectTS>('projectInfo');
  selectedSection = this.navParamsService.get<ProjectSection>('selectedSection');
  /** Missing for a new cost centre, until it has been created on the server and read from there. */
  costCentre = this.navParamsService.get<ProjectCostCenter | null>('selectedCostCentre', null);
  costCentreTarVEXId = this.costCentre?.tarVEXId;
  /** The materials that are billed. */
  items: OpenLine[] = [];
  labour: OpenLine[] = [];
  /** Whether the office has deleted the cost centre. */
  isGone = false;
  readonly isInvoicing = !!this.navParamsService.get('isInvoicing', false);
  readonly moduleCode = this.isInvoicing ? 'IV' : 'QS';

  /**
   * Identifies the new cost centre for `Unanswered`. Lists those that the quote has, so that the next new one gets
   * another text.
   */
  private readonly newOne = [this.projectInfo.tarVEXId, ...this.projectInfo.getCostcentersIDs()].join();
  private lastAsked = 0;
  private lastShown = 0;

  constructor() {
    this.listLines();
  }

  /** Creates or changes the cost centre on the server, or tells the technician why that failed. */
  async save(body: object): Promise<boolean> {
    const { companyId, isQuote, tarVEXId: projectId } = this.projectInfo;
    const { navParams } = this.navParamsService;
    if (!this.costCentreTarVEXId) {
      const place = [companyId!, projectId!, this.selectedSection.tarVEXId] as const;
      const added = await this.projectApiService.addCostCenter(...place, 'QS', body, this.newOne);
      if (!added?.['Id']) return false;
      this.costCentreTarVEXId = navParams['newSelectedCCId'] = added['Id'] as number;
      if (!added['isOlder']) return true;
      await this.findSection();
    }
    const sectionId = this.costCentre?.sectionId ?? this.selectedSection.tarVEXId;
    const place = [companyId!, projectId!, sectionId, this.costCentreTarVEXId] as const;
    navParams['newSelectedCCId'] = null;
    return !!(await this.projectApiService.updateCostCenter(...place, this.moduleCode, body, isQuote));
  }

  /** Reads the project from the server. If there is no answer, the page keeps what it shows. */
  async getProjectInfo(): Promise<void> {
    const asked = ++this.lastAsked;
    const { companyId, isQuote, tarVEXId } = this.projectInfo;
    await this.stockItemService.showLoading(translatable('Updating Data ...'));
    try {
      const project = await this.projectsAPI.downloadProject(companyId!, tarVEXId!, isQuote, this.moduleCode);
      // An older answer may come after a newer one.
      if (!project || asked < this.lastShown) return;
      this.lastShown = asked;
      this.projectInfo = project;
      const costCentre = project.getCostCenterById(this.costCentreTarVEXId);
      this.isGone = !costCentre && !!this.costCentreTarVEXId;
      this.costCentre = costCentre;
      this.listLines();
      Object.assign(this.navParamsService.navParams, { projectInfo: project, selectedCostCentre: this.costCentre });
      await this.projectTables.for({ isQuote }).updateSections(project);
      this.eventService.publish('SAVE_CHANGES');
    } catch (error) {
      this.logService.err('Function getProjectInfo() in cost-centre.page failed : error: ', error);
    } finally {
      // The pages beneath have the same copy of the project, and may open the cost centre from it again.
      if (this.lastShown < this.lastAsked) this.projectInfo.isOutdated = true;
      await this.loadingService.dismiss();
    }
  }

  /**
   * Reads the project again if the last attempt got no answer. The previous pages would otherwise show the amounts from
   * before a change.
   */
  async readMissed(): Promise<void> {
    if (this.projectInfo.isOutdated || this.lastShown < this.lastAsked) await this.getProjectInfo();
  }

  deleteItem(item: ServerRecord): Promise<boolean> {
    const { companyId, isQuote, tarVEXId: projectId } = this.projectInfo;
    const { sectionId, tarVEXId: costCenterId } = this.costCentre!;
    const place = { companyId: companyId!, projectId: projectId!, sectionId, costCenterId, isQuote };
    this.stockItemService.isInvoicing = this.isInvoicing;
    return this.stockItemService.submitDeletedItems(item['type'], place, [item as OnlineItem]);
  }

  deleteLabour(line: ServerRecord, isAutoCalculateLabour: boolean): Promise<boolean> {
    return this.laborApiService.submitDeletedItems([line as LabourLine], this.getLabourPlace(isAutoCalculateLabour));
  }

  /** The server works out the hours of all lines from now on. */
  autoCalculateLabour(): Promise<boolean> {
    return this.laborApiService.submitUpdatedLabour(this.costCentre!.labour as LabourLine[], this.getLabourPlace(true));
  }

  async resolveTime(): Promise<boolean> {
    const { costCenterLabourAPIService, costCentre, projectInfo } = this;
    await this.stockItemService.showLoading(translatable('Resolving time'));
    const isResolved = await costCenterLabourAPIService.resolveTime(projectInfo, costCentre!.sectionId, costCentre!);
    costCenterLabourAPIService.isProjectUpdated = false;
    return isResolved;
  }

  /** Reads a one-off item from the server with everything that its page needs. */
  async readOneOff({ dbID }: ServerRecord): Promise<CostCenterOneOffItem | undefined> {
    const { companyId, isQuote, tarVEXId: projectId } = this.projectInfo;
    const { sectionId, tarVEXId } = this.costCentre!;
    const section = `companies/${companyId}/${isQuote ? 'quotes' : 'jobs'}/${projectId}/sections/${sectionId}`;
    const route = `${section}/costCenters/${tarVEXId}/oneOffs/${dbID}?module=${this.moduleCode}`;
    try {
      return fromServer(CostCenterOneOffItem, await this.api.get<ServerRecord>(route));
    } catch (error) {
      this.logService.err(`readOneOff() apiService.get() URL: ${route}`, error);
      return undefined;
    }
  }

  /**
   * Finds the section in which an earlier try has created the cost centre. It stays there, because no request can move
   * it.
   */
  private async findSection(): Promise<void> {
    await this.getProjectInfo();
    const section = this.costCentre && this.projectInfo.getSectionData(this.costCentre.sectionId);
    if (!section || section.tarVEXId === this.selectedSection.tarVEXId) return;
    this.selectedSection = section;
    void this.toastService.presentToast(
      `${this.translate.instant('Already created:')} ${this.costCentre!.name} (${section.name || '-'})`,
      ToastOptions.untilClosed(),
    );
  }

  private listLines(): void {
    const { companyId } = this.projectInfo;
    const { stockMaterials, labour } = this.costCentre ?? {};
    const toLine = (item: ServerRecord, qty: number, name: string): OpenLine => ({
      // Items of different types may have the same `dbID`.
      id: `${item['type']} ${item['dbID']}`,
      item,
      qty,
      name,
      price: this.formatCurrency.transform(item['price'], { companyId }),
    });
    this.items = (stockMaterials ?? [])
      .filter(({ isBillable }) => isBillable)
      .map(item => toLine(item, item['qty'], `${item['partNo'] ? item['partNo'] + ' | ' : ''}${item['name']}`));
    this.labour = (labour ?? []).map(line => toLine(line, line['time'], line['name']));
  }

  private getLabourPlace(isAutoCalculateLabour: boolean): LabourPlace {
    const { companyId, isQuote, tarVEXId: projectId } = this.projectInfo;
    const { sectionId, tarVEXId: costcenterID } = this.costCentre!;
    return {
      companyID: companyId!,
      projectId: projectId!,
      sectionID: sectionId,
      costcenterID,
      isQuote,
      isInvoicing: this.isInvoicing,
      isAutoCalculateLabour,
    };
  }
}
