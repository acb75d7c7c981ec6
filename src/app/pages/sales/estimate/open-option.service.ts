import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup } from '@angular/forms';
import { TranslateService } from '@ngx-translate/core';
import { debounceTime } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { SetupService } from '../../../areas/company/setup.service';
import { ScriptSource } from '../../../areas/notes/scripts.service';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { NumbersService } from '../../../areas/prices/numbers.service';
import { CostCenter } from '../../../areas/sales/cost-center';
import { CostCenterCatalogItem } from '../../../areas/sales/cost-center-catalog-item';
import { CostCenterItem } from '../../../areas/sales/cost-center-item';
import { CostCenterLabourItem } from '../../../areas/sales/cost-center-labour-item';
import { CostCenterOneOffItem } from '../../../areas/sales/cost-center-one-off-item';
import { CostCenterPrebuildItem } from '../../../areas/sales/cost-center-prebuild-item';
import { ItemPricesService } from '../../../areas/sales/item-prices.service';
import { stockItemOf } from '../../../areas/sales/price-book-lines';
import { ProjectSection } from '../../../areas/sales/project-section';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject } from '../../../areas/sales/sales-project';
import { EventService } from '../../../base/basics/event.service';
import { ConfigService } from '../../../base/server/config.service';
import { UserService } from '../../../base/server/user.service';
import { CostCentreLine } from '../../../components/cost-centre/cost-centre-lines.component';

export type OptionLine = CostCentreLine<CostCenterItem>;

/**
 * The option that is open on `EstimatePage`, or in Service the cost centre of a job. Each change is stored and queued
 * at once.
 */
@Injectable()
export class OpenOption {
  private readonly configService = inject(ConfigService);
  private readonly eventService = inject(EventService);
  private readonly itemPricesService = inject(ItemPricesService);
  private readonly labourRatesService = inject(LabourRatesService);
  private readonly numbersService = inject(NumbersService);
  private readonly projectsService = inject(ProjectsService);
  private readonly setupCostCentersService = inject(SetupCostCentersService);
  private readonly setupService = inject(SetupService);
  private readonly translate = inject(TranslateService);
  private readonly userService = inject(UserService);

  project!: SalesProject;
  estimate!: CostCenter;
  /** Whether the option is new and not part of the project yet. */
  isNewEstimate = false;
  /** Whether this is a cost centre of a job in Service. Such a job is not in the table of projects. */
  isService = false;
  /** Whether the hours of labour are worked out from the other lines. */
  autoCalcLabor = true;
  /** Whether something that was typed or chosen is not stored yet. */
  formHasChanges = false;
  readonly estimateFormGroup = new FormGroup({
    heading: new FormControl('', { nonNullable: true }),
    description: new FormControl('', { nonNullable: true }),
  });

  /** The cost centres of the company that the option can belong to. */
  selectedSetupCostCenters: SetupCostCenter[] = [];
  costCentreTitle = '';
  scripts?: ScriptSource;

  partItems: OptionLine[] = [];
  laborItems: OptionLine[] = [];
  formattedTotal = '';
  labourTotal = '';
  savings = '';

  private labourRates: LabourRate[] = [];
  private setupCostCenters: SetupCostCenter[] = [];

  constructor() {
    const { events } = this.eventService;
    events.EVENT_PRICEBOOK_ITEM_CREATED.pipe(takeUntilDestroyed()).subscribe(item => {
      void this.addItem(item as CostCenterItem);
    });
    events.EVENT_PRICEBOOK_ITEM_MODIFIED.pipe(takeUntilDestroyed()).subscribe(() => void this.updateItem());
    events.EVENT_ESTIMATE_COSTCENTER_CHANGE.pipe(takeUntilDestroyed()).subscribe(id => {
      if (id) void this.changeCostCentre(Number(id));
    });
    const { valueChanges } = this.estimateFormGroup;
    valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.takeForm());
    valueChanges.pipe(debounceTime(environment.FORMS_DEBOUNCE_DELAY), takeUntilDestroyed()).subscribe(() => {
      if (this.formHasChanges) void this.save();
    });
  }

  /** Opens an option of a project, or a new one if none is given. */
  async open(project: SalesProject, estimate?: CostCenter | null, isService = false): Promise<void> {
    Object.assign(this, { project, isService, isNewEstimate: !estimate });
    if (isService) project.moduleName = 'SE';
    this.estimate = estimate ?? this.createEstimate();
    const { name: heading, description } = this.estimate;
    this.estimateFormGroup.setValue({ heading, description }, { emitEvent: false });
    this.autoCalcLabor = this.estimate.isLabourAutoCalc();
    this.loadItems();

    const [labourRates, setupCostCenters, ownerId] = await Promise.all([
      this.labourRatesService.get(),
      this.setupCostCentersService.getIfReadable(),
      this.setupService.getSelectedCompanyId(project.companyId),
    ]);
    Object.assign(this, { labourRates, setupCostCenters });
    this.selectedSetupCostCenters = await this.setupCostCentersService.getSetupCostCenters(ownerId, setupCostCenters);
    if (!estimate) await this.fillNewEstimate();
    this.showCostCentre();
    this.loadItems();
  }

  isValidForm(): boolean {
    return this.estimate.setupCostCenterTarVEXId > 0;
  }

  /**
   * Adds a line and works out its tax. With `isSilent`, the option is not saved yet: a new option begins with such a
   * line.
   */
  async addItem(item: CostCenterItem, isSilent = false): Promise<void> {
    const { estimate } = this;
    await this.itemPricesService.resetItemTaxCode(item, estimate);
    await this.itemPricesService.updatePriceInc(item, estimate);
    estimate.addItem(item);
    this.reckon();
    if (!isSilent) await this.save();
  }

  /** Updates hours and totals after the details page of a line has changed its quantity or price. */
  async updateItem(): Promise<void> {
    this.reckon();
    await this.save();
  }

  async deleteItem(item: CostCenterItem): Promise<void> {
    this.estimate.deleteItem(item);
    this.reckon();
    await this.save();
  }

  async onAutoCalcChange(isOn: boolean): Promise<void> {
    this.autoCalcLabor = isOn;
    const { labors } = this.estimate;
    if (isOn) this.reckon();
    else for (const labour of labors) labour.isAutoCalculated = false;
    if (labors.length) await this.save();
    else this.loadItems();
  }

  /**
   * Gives the same hours to all labour lines, so that together they cover the labour time of the other lines, less the
   * time of service fees.
   */
  distributeLabourTime(): void {
    const { labors, prebuilds } = this.estimate;
    const multiplierOf = ({ laborTypeId }: CostCenterLabourItem) =>
      this.labourRates.find(({ tarVEXId }) => tarVEXId === laborTypeId)?.multiplier ?? 1;
    const workers = labors.reduce((sum, labour) => sum + 1 / multiplierOf(labour), 0);
    const feeTime = prebuilds.reduce((sum, one) => sum + (one.isServiceFee ? one.prebuildItem.time : 0), 0);
    const hours = Math.max(0, this.estimate.getLabourTimeFromItems() - feeTime);
    for (const labour of labors) {
      labour.isAutoCalculated = true;
      labour.setQty(hours / workers);
    }
  }

  /** Stores the option and queues its changes, or tells the technician that this failed. */
  async save(): Promise<boolean> {
    const { isService, project } = this;
    if (this.isNewEstimate) this.addToProject();
    if (!isService)
      this.eventService.publish(this.isValidForm() ? 'EVENT_ESTIMATE_VALID_DATA' : 'EVENT_ESTIMATE_INVALID_DATA');
    this.loadItems();
    this.formHasChanges = false;
    // A job in Service is not in the table of projects. The page with its bill learns of the change from an event and
    // keeps the job.
    const isSaved = await this.projectsService.saveProject(project);
    this.formHasChanges ||= !isSaved;
    return isSaved;
  }

  /**
   * Works out hours and totals after a line was changed. Until then the total is the server's, which may be less than
   * the sum of the lines.
   */
  private reckon(): void {
    if (this.autoCalcLabor) this.distributeLabourTime();
    this.project.updateCostCentersTotals(this.estimate);
    this.loadItems();
  }

  /** Shows the lines and totals of the option, and tells the price book which lines it has. */
  loadItems(): void {
    const { autoCalcLabor, estimate, project } = this;
    const { catalogs, labors, oneOffs, prebuilds } = estimate;
    const parts = [...catalogs, ...prebuilds, ...oneOffs];
    if (this.isService) estimate.isLabourTimeMatched = this.isLabourTimeMatched();
    this.partItems = parts.map(item => this.createLine(item));
    this.laborItems = labors.map(item => this.createLine(item));
    this.showTotals();
    this.eventService.publish('ADDED_ITEMS_MODIFIED', {
      autoCalcLabor,
      project,
      partItems: parts,
      laborItems: labors,
      customer: project.customerDetails,
    });
  }

  private isLabourTimeMatched(): boolean {
    const { labors, resolvedLabour } = this.estimate;
    const isResolved = ({ laborTypeId, qty }: CostCenterLabourItem) =>
      resolvedLabour?.some(line => line.laborTypeId === laborTypeId && line.qty === qty);
    return resolvedLabour?.length === labors.length && labors.every(isResolved);
  }

  private createEstimate(): CostCenter {
    const type = this.project.isQuote ? 'Optional' : 'Primary';
    return Object.assign(this.projectsService.createCostCenterObject(this.project), { isSelected: false, type });
  }

  private async fillNewEstimate(): Promise<void> {
    const { customerDetails, companyId } = this.project;
    const isOffered = (id?: number) => this.selectedSetupCostCenters.some(({ tarVEXId }) => tarVEXId === id);
    const ids = [
      customerDetails?.serviceJobCostCenterId,
      await this.userService.getDefaultCostCentre(companyId).catch(() => undefined),
    ];
    this.estimate.setupCostCenterTarVEXId = ids.find(isOffered) ?? 0;
    const [isMultiCompany, isShared] = await Promise.all([
      this.configService.isMultiCompany(),
      this.configService.isSharedDefaults(),
    ]);
    const perCompany = !!isMultiCompany && !isShared;
    const { labourRates, project } = this;
    const labour = project.getDefaultCostCenterLabourRate(customerDetails, labourRates, perCompany, companyId);
    if (labour) await this.addItem(Object.assign(labour, { isAutoCalculated: true }), true);
  }

  private changeCostCentre(id: number): Promise<boolean> {
    this.estimate.setupCostCenterTarVEXId = id;
    this.formHasChanges = true;
    this.showCostCentre();
    return this.save();
  }

  /** Shows the cost centre that the option belongs to. The option also takes its name, unless another one was typed. */
  private showCostCentre(): void {
    const { estimate, project } = this;
    const { heading } = this.estimateFormGroup.controls;
    const previousTitle = this.costCentreTitle;
    const departmentId = estimate.setupCostCenterTarVEXId;
    this.costCentreTitle = this.setupCostCentersService.getCostCenterTitle(this.setupCostCenters, departmentId);
    this.scripts = { project, departmentId, customer: project.customerDetails, site: project.siteDetails };
    if (heading.value && heading.value !== previousTitle) return;
    heading.setValue(this.costCentreTitle, { emitEvent: false });
    estimate.name = this.costCentreTitle;
  }

  private takeForm(): void {
    const { heading, description } = this.estimateFormGroup.getRawValue();
    Object.assign(this.estimate, { name: heading.trim() || this.costCentreTitle, description });
    this.formHasChanges = true;
  }

  private addToProject(): void {
    const { estimate, project } = this;
    let section = project.sections.find(({ isVariation }) => !isVariation);
    if (!section) project.sections.push((section = new ProjectSection()));
    section.addCostCenter(estimate);
    this.isNewEstimate = false;
  }

  private createLine(item: CostCenterItem): OptionLine {
    const { companyId } = this.project;
    const price = this.numbersService.formatCurrency(item.totals.less(this.project.getFullDiscount()), { companyId });
    return { id: item.id, item, qty: item.qty, name: this.getListItemName(item), price };
  }

  private getListItemName(item: CostCenterItem): string {
    if (item instanceof CostCenterOneOffItem) return item.description;
    if (item instanceof CostCenterCatalogItem || item instanceof CostCenterPrebuildItem) {
      const { name, partNo } = stockItemOf(item);
      return partNo.trim() ? `${partNo} | ${name}` : name;
    }
    const { laborTypeId } = item as CostCenterLabourItem;
    return this.labourRates.find(({ tarVEXId }) => tarVEXId === laborTypeId)?.name ?? '';
  }

  private showTotals(): void {
    const { estimate, numbersService, project } = this;
    const { companyId } = project;
    this.formattedTotal = numbersService.formatCurrency(estimate.totals, { companyId, showTaxLabel: true });
    const labour = estimate.getLabourTotals(project.getFullDiscount());
    this.labourTotal = numbersService.formatCurrency(labour, { companyId });
    const saved = numbersService.getAmount(estimate.getItemsTotals()) - numbersService.getAmount(estimate.totals);
    this.savings = numbersService.formatCurrency(saved, { companyId });
  }
}
