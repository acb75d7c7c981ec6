import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../../base/basics/alert.service';
import { TIME_STAMP, formatDate } from '../../base/basics/dates';
import { EventService } from '../../base/basics/event.service';
import { ApiMessage } from '../../base/queue/api-message';
import { ApiMessageIntakeService } from '../../base/queue/api-message-intake.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column, Row } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';
import { Customer } from '../customers/customer';
import { Site } from '../customers/site';
import { NumbersService } from '../prices/numbers.service';
import { CostCenter } from './cost-center';
import {
  getCustomerContactDetails,
  getPrimaryContactDetails,
  getSalesPersonContactDetails,
  getSiteContactDetails,
} from './project-contacts';
import { changesOf } from './sale-changes';
import { SaleChangesService } from './sale-changes.service';
import { SalesNavParams } from './sales-nav-params';
import { SalesProject } from './sales-project';
import { isSignatureWaiting, signedSaleOf } from './signed-sale';

/** The jobs and quotes of Sales, and the one that the sales pages work on. They call its cost centres options. */
@Injectable({ providedIn: 'root' })
export class ProjectsService extends TableService<SalesProject> {
  private readonly alertService = inject(AlertService);
  private readonly eventService = inject(EventService);
  private readonly messageIntake = inject(ApiMessageIntakeService);
  private readonly numbersService = inject(NumbersService);
  private readonly saleChanges = inject(SaleChangesService);
  private readonly translate = inject(TranslateService);

  readonly DB_KEY = 'Projects';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: false },
    { colName: 'id', type: 'text', isIndex: true },
    { colName: 'companyId', type: 'int', isIndex: false },
    { colName: 'draft', type: 'int', isIndex: false },
    { colName: 'isQuote', type: 'int', isIndex: false },
    { colName: 'record', type: 'text', isIndex: false },
  ];
  override readonly SERVER_KEYS = ['tarVEXId', 'isQuote'];
  protected override readonly TAKEN_OVER = ['id', 'record'];

  private openProject?: SalesProject;
  /** The options of the open project, memberships last. */
  estimates: CostCenter[] = [];
  readonly sharedObject = { formattedGrandTotal: this.noTotal };
  navParams: SalesNavParams = {};

  /** The project that is open on the sales pages. */
  get project(): SalesProject | undefined {
    return this.openProject;
  }

  /**
   * Opens a project on the sales pages. A refresh that began before this must not replace it, because changes that are
   * made from now on would be lost.
   */
  set project(project: SalesProject | undefined) {
    this.openProject = project;
    if (project) this.outdateLists([project]);
  }

  get customer(): Customer | null | undefined {
    return this.project?.customerDetails;
  }

  get site(): Site | null | undefined {
    return this.project?.siteDetails;
  }

  private get noTotal(): string {
    return this.translate.instant('No estimates added');
  }

  createObject(record: ServerRecord): SalesProject {
    const project = new SalesProject(record);
    // An older version of the app stored a signature without what was signed.
    if (project.signature) project.signed ??= signedSaleOf(project);
    return project;
  }

  /** Keeps the stored signature when a project is downloaded, because the server sends none. */
  protected override takeOver(downloaded: SalesProject, stored: Row): void {
    super.takeOver(downloaded, stored);
    const { signature, signed } = this.createObject(JSON.parse(stored['record'] as string));
    Object.assign(downloaded, { signature, signed });
  }

  override getIsDraft(): boolean {
    return true;
  }

  setInitialData(project: SalesProject): void {
    this.project = project;
  }

  /**
   * Stores a project that already has a row, and queues what the server lacks of it. With `keepDraft`, the project is
   * only stored.
   */
  async updateProject(project = this.project, keepDraft = false): Promise<void> {
    if (!project) return;
    project.lastModifiedDate = formatDate(null, TIME_STAMP);
    const queued = keepDraft ? [] : this.queueChanges(project);
    if (!keepDraft) project.draft = isUnsent(project);
    // The rows are made now, so that they hold exactly what is being queued. The page goes on changing the project.
    let rows = this.toRows([project]);
    const { length } = await queued;
    if (length && !project.draft) rows = this.toRows([Object.assign(project, { draft: true })]);
    await this.inTurn(() => this.applyChanges({ rewrites: [{ rows, keys: ['id'] }] }));
    this.eventService.publish('EVENT_PROJECT_MODIFIED');
  }

  /** Like `updateProject`, but instead of throwing, it tells the technician and gives false. */
  saveProject(project: SalesProject): Promise<boolean> {
    return this.messageIntake.save([], () => this.updateProject(project));
  }

  /** Returns all messages of the project that wait to be sent. */
  queueChanges(project: SalesProject): Promise<ApiMessage[]> {
    return this.saleChanges.queue(project, () => this.getById(project.id));
  }

  async updateProjectInfo(description: string, notes: string): Promise<void> {
    const { project } = this;
    if (!project || (project.description === description && project.notes === notes)) return;
    await this.updateProject(Object.assign(project, { description, notes }));
  }

  async getServiceQuote(tarVEXId: number): Promise<SalesProject | undefined> {
    try {
      return await this.get({ filters: { isQuote: true, tarVEXId }, returnFirst: true });
    } catch (error) {
      this.logService.err('getServiceQuote() get() in project.service', error);
      return undefined;
    }
  }

  /** New customers and sites are copied into the projects that they are for. */
  async updateCustomersSitesDetails(customers: Customer[], sites: Site[]): Promise<void> {
    try {
      await this.inTurn(async () => {
        const projects = (await this.getRecordsBySqlQuery({})).map(record => this.createObject(record));
        const changed = projects.filter(project => {
          const customer = customers.find(({ id }) => id === project.customerDetails?.id);
          const site = sites.find(({ id }) => id === project.siteDetails?.id);
          if (customer) project.customerDetails = customer;
          if (site) project.siteDetails = site;
          return customer || site;
        });
        if (changed.length) await this.applyChanges({ rewrites: [{ rows: this.toRows(changed), keys: ['id'] }] });
      });
    } catch (error) {
      this.logService.err('updateCustomersSitesDetails() in project.service', error);
    }
  }

  createCostCenterObject({ itemTaxCodeTarVEXId, labourTaxCodeTarVEXId }: SalesProject): CostCenter {
    return Object.assign(new CostCenter(), { itemTaxCodeTarVEXId, labourTaxCodeTarVEXId, isSelected: true });
  }

  confirmDeleteEstimate(event: Event, costCenter: CostCenter): void {
    event.stopPropagation();
    void this.alertService.present({
      title: this.translate.instant('Delete this option?'),
      type: 'discard',
      proceedText: this.translate.instant('Yes'),
      proceedHandler: () => void this.deleteEstimate(costCenter),
    });
  }

  /** Deletes an option. If that can't be stored, the option comes back. */
  async deleteEstimate(costCenter: CostCenter): Promise<void> {
    const { project } = this;
    const section = project?.sections.find(({ costCenters }) => costCenters.includes(costCenter));
    if (!project || !section) return;
    const at = section.costCenters.indexOf(costCenter);
    project.deleteCostCenter(costCenter.id);
    this.loadEstimates();
    if (await this.saveProject(project)) return;
    section.costCenters.splice(at, 0, costCenter);
    this.loadEstimates();
    this.eventService.publish('EVENT_PROJECT_MODIFIED');
  }

  /**
   * Selects all options, so that the bill shows them. Nothing is stored yet, because the technician may only look at
   * the bill.
   */
  updateSelections(project: SalesProject, isServiceQuote = false): void {
    project.moduleName = isServiceQuote ? 'QS' : 'SA';
    for (const costCenter of project.getProjectCostCenters()) {
      costCenter.isSelected = true;
      if (project.isQuote) costCenter.type = 'Primary';
    }
  }

  loadEstimates(): void {
    const costCenters = this.project?.getProjectCostCenters() ?? [];
    const isMembership = (costCenter: CostCenter) => costCenter.isMembership;
    this.estimates = [...costCenters.filter(one => !isMembership(one)), ...costCenters.filter(isMembership)];
    this.calculateGrandTotal();
  }

  calculateGrandTotal(): void {
    const totals = this.project?.getProjectTotals();
    this.sharedObject.formattedGrandTotal = totals
      ? this.numbersService.formatCurrency(
          { taxExc: totals.total, taxInc: totals.totalInc },
          { companyId: this.project!.companyId },
        )
      : this.noTotal;
  }

  showEstimateTotal({ totals }: CostCenter, { companyId }: SalesProject): string {
    return this.numbersService.formatCurrency(totals, { companyId });
  }

  getContactDetails(project: SalesProject) {
    this.project = project;
    return {
      siteContact: getSiteContactDetails(project),
      customerContact: getCustomerContactDetails(project),
      primaryContact: getPrimaryContactDetails(project),
      salesPersonContact: getSalesPersonContactDetails(project),
    };
  }
}

/** Whether a refresh must leave a project alone. The server also lacks options that the customer hasn't taken yet. */
export const isUnsent = (project: SalesProject): boolean =>
  changesOf(project).length > 0 ||
  isSignatureWaiting(project) ||
  project.getProjectCostCenters().some(({ tarVEXId }) => !tarVEXId);
