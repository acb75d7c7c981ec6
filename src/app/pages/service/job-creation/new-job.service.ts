import { Injectable, inject } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { SetupCostCenter } from '../../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../../areas/company/setup-cost-centers.service';
import { SetupService } from '../../../areas/company/setup.service';
import { TimesheetConfigService } from '../../../areas/company/timesheet-config.service';
import { TimesheetEmployee } from '../../../areas/company/timesheet-employee';
import { TimesheetEmployeesService } from '../../../areas/company/timesheet-employees.service';
import { Customer } from '../../../areas/customers/customer';
import { CustomersService } from '../../../areas/customers/customers.service';
import { Site } from '../../../areas/customers/site';
import { SitesService } from '../../../areas/customers/sites.service';
import { LabourRate } from '../../../areas/prices/labour-rate';
import { LabourRatesService } from '../../../areas/prices/labour-rates.service';
import { PrebuildItem } from '../../../areas/prices/prebuild-item';
import { PrebuildItemService } from '../../../areas/prices/prebuild-item.service';
import { CostCenter } from '../../../areas/sales/cost-center';
import { ProjectSection } from '../../../areas/sales/project-section';
import { ProjectsService } from '../../../areas/sales/project.service';
import { SalesProject, detailsOfCustomer, membershipOfCustomer } from '../../../areas/sales/sales-project';
import { formatDate } from '../../../base/basics/dates';
import { LogService } from '../../../base/basics/log.service';
import { ConfigService } from '../../../base/server/config.service';
import { MobileSecurityGroupService } from '../../../base/server/mobile-security-group.service';
import { Companies, User } from '../../../base/server/user';
import { UserService } from '../../../base/server/user.service';
import { sortedBy } from '../../../base/store/sorted-by';

const createForm = (
  technicianId: number,
  serviceFee: number,
  isDueDateMandatory: boolean,
  isOrderNORequired: boolean,
) =>
  new FormGroup({
    dueDate: new FormControl(formatDate(), { nonNullable: true, validators: required(isDueDateMandatory) }),
    orderNumber: new FormControl('', { nonNullable: true, validators: required(isOrderNORequired) }),
    jobName: new FormControl('', { nonNullable: true }),
    salesPerson: new FormControl(0, { nonNullable: true }),
    assignTech: new FormControl(technicianId, { nonNullable: true }),
    serviceFee: new FormControl(serviceFee, { nonNullable: true }),
  });

/** What has been entered for a new job or quote so far. */
export type NewJobInput = Pick<NewJob, 'companyId' | 'customer' | 'site' | 'project' | 'costCenters'> & {
  form: Partial<ReturnType<ReturnType<typeof createForm>['getRawValue']>>;
};

const required = (isRequired: boolean) => (isRequired ? [Validators.required] : []);

/** The job or quote that a technician is making, and what he can choose for it. Provided by the page that shows it. */
@Injectable()
export class NewJob {
  private readonly configService = inject(ConfigService);
  private readonly customersService = inject(CustomersService);
  private readonly employeesService = inject(TimesheetEmployeesService);
  private readonly labourRatesService = inject(LabourRatesService);
  private readonly logService = inject(LogService);
  private readonly prebuildItemService = inject(PrebuildItemService);
  private readonly projectsService = inject(ProjectsService);
  private readonly securityGroupService = inject(MobileSecurityGroupService);
  private readonly setupCostCentersService = inject(SetupCostCentersService);
  private readonly setupService = inject(SetupService);
  private readonly sitesService = inject(SitesService);
  private readonly timesheetConfigService = inject(TimesheetConfigService);
  private readonly userService = inject(UserService);

  isQuote = false;
  companyId = 0;
  /** The companies that the technician can choose from. Undefined if the tenant has only one. */
  multiCompany?: Companies;
  user!: User;
  customer?: Customer | null;
  site?: Site | null;
  /** Set once a site has been chosen for the first time. */
  project?: SalesProject;
  costCenters: CostCenter[] = [];
  defaultCostCenterID?: number;
  form?: ReturnType<typeof createForm>;
  isDueDateMandatory = false;
  isOrderNORequired = false;

  // What the technician can choose from
  availableCostCenters: SetupCostCenter[] = [];
  employeeList: TimesheetEmployee[] = [];
  salesPersonList: TimesheetEmployee[] = [];
  serviceFeeList: PrebuildItem[] = [];
  allowAssignToOthers = true;

  private labourRates: LabourRate[] = [];

  async start(isQuote: boolean): Promise<void> {
    this.isQuote = isQuote;
    const [user, { companyId, multicompany }, group, labourRates] = await Promise.all([
      this.userService.get(),
      this.setupService.getCompanyDetails(),
      this.securityGroupService.getUserSecurityGroup(),
      this.labourRatesService.get(),
    ]);
    this.user = user!;
    this.multiCompany = multicompany;
    this.labourRates = labourRates;
    this.allowAssignToOthers = !!(isQuote
      ? group.serviceQuotes.allowServiceQuoteCreation_assigningQuotesToOthers
      : group.serviceGeneral.allowAssignJobToOthers);
    await this.setCompany(companyId);
  }

  /** Changes the company. The chosen customer belongs to the old one, so he is removed together with his site. */
  async setCompany(companyId: number): Promise<void> {
    this.companyId = companyId;
    this.removeCustomer();
    await Promise.all([this.loadEmployees(), this.loadCostCenters()]);
  }

  removeCustomer(): void {
    this.customer = null;
    this.removeSite();
  }

  /** Removes the site with the form and the cost centres. The description and the notes of the project stay. */
  removeSite(): void {
    this.site = null;
    this.form = undefined;
    this.costCenters = [];
  }

  async setSite(site: Site): Promise<void> {
    const { customer, companyId, isQuote } = this;
    if (!customer) return;
    const [isDueDateMandatory, serviceFeeList, defaultCostCenterID] = await Promise.all([
      isQuote
        ? this.timesheetConfigService.geIsQuoteMandatoryDueDateService(companyId)
        : this.timesheetConfigService.geIsJobMandatoryDueDateService(companyId),
      this.getServiceFees(customer),
      this.getDefaultCostCenterID(customer),
    ]);
    const project = (this.project ??= Object.assign(new SalesProject(), { isQuote, moduleName: 'SE' }));
    Object.assign(project, {
      companyId,
      ...detailsOfCustomer(customer, site),
      projectMembership: membershipOfCustomer(customer),
    });
    this.isDueDateMandatory = !!isDueDateMandatory;
    this.isOrderNORequired = customer.isPONumberRequired;
    this.serviceFeeList = serviceFeeList;
    this.defaultCostCenterID = defaultCostCenterID;
    this.costCenters = defaultCostCenterID ? [this.createCostCenter(project, defaultCostCenterID)] : [];
    const { employeeId } = this.user;
    this.form = createForm(employeeId, customer.serviceFeeID, this.isDueDateMandatory, this.isOrderNORequired);
    this.site = site;
  }

  getInput(): NewJobInput {
    const { companyId, customer, site, project, costCenters, form } = this;
    return { companyId, customer, site, project, costCenters, form: form?.getRawValue() ?? {} };
  }

  async restore({ companyId, customer, site, project, costCenters, form }: NewJobInput): Promise<void> {
    await this.setCompany(companyId);
    // A new customer or site may have been sent since, and its stored record then has the server's id.
    this.customer = customer && ((await this.customersService.getById(customer.id)) ?? new Customer(customer));
    // An earlier try may have created the project on the server. The stored record then has the server's ids.
    this.project = project && ((await this.projectsService.getById(project.id)) ?? new SalesProject(project));
    if (!site) return;
    await this.setSite((await this.sitesService.getById(site.id)) ?? new Site(site));
    const made = this.project!.sections.flatMap(section => section.costCenters).filter(({ tarVEXId }) => tarVEXId);
    this.costCenters = costCenters.map(one => made.find(({ id }) => id === one.id) ?? new CostCenter(one));
    this.form!.patchValue(form);
  }

  /** Puts all that was entered into the project, ready to be sent. */
  async complete(): Promise<SalesProject> {
    const project = this.project!;
    const { dueDate, orderNumber, jobName, salesPerson, assignTech, serviceFee } = this.form!.getRawValue();
    Object.assign(project, {
      dueDate,
      orderNo: orderNumber,
      requestNo: jobName,
      salesPersonId: salesPerson,
      salesPersonName: this.salesPersonList.find(({ tarVEXId }) => tarVEXId === salesPerson)?.name ?? '',
      technicianTarVEXId: assignTech,
      serviceFeeId: serviceFee,
    });
    const perCompany = !!this.multiCompany && !(await this.configService.isSharedDefaults());
    for (const [at, costCenter] of this.costCenters.entries()) {
      costCenter.serviceFeesApplied = !at && !!serviceFee;
      const { customer, labourRates, companyId } = this;
      const labour = project.getDefaultCostCenterLabourRate(customer, labourRates, perCompany, companyId);
      // After an earlier try, the cost centre may have its labour already.
      if (labour && !costCenter.labors.length) costCenter.labors = [Object.assign(labour, { isAutoCalculated: true })];
    }
    if (!project.sections.length) project.sections = [new ProjectSection()];
    project.sections[0].costCenters = this.costCenters;
    return project;
  }

  private createCostCenter(project: SalesProject, setupId: number): CostCenter {
    const name = this.setupCostCentersService.getCostCenterTitle(this.availableCostCenters, setupId);
    const costCenter = this.projectsService.createCostCenterObject(project);
    return Object.assign(costCenter, { setupCostCenterTarVEXId: setupId, name });
  }

  private async loadCostCenters(): Promise<void> {
    const ownerId = await this.setupService.getSelectedCompanyId(this.companyId);
    const costCenters = await this.setupCostCentersService.getSetupCostCenters(ownerId);
    const assigned = this.user.assignedCostCenters ?? [];
    this.availableCostCenters = costCenters.filter(({ tarVEXId }) => assigned.includes(tarVEXId));
  }

  private async loadEmployees(): Promise<void> {
    const { companyId, user } = this;
    const all = await this.employeesService.get().catch(error => {
      this.logService.err('The employees can’t be read.', error);
      return [];
    });
    const employees = all.filter(({ assignedCompanies }) => assignedCompanies.includes(companyId));
    if (!employees.some(({ tarVEXId }) => tarVEXId === user.employeeId)) {
      const { employeeId: tarVEXId, name, isSalesPerson: isSalesperson = false } = user;
      employees.push(Object.assign(new TimesheetEmployee(), { tarVEXId, name, isSalesperson }));
    }
    this.employeeList = sortedBy(employees, [({ name }) => name.toLowerCase()]);
    this.salesPersonList = this.employeeList.filter(({ isSalesperson }) => isSalesperson);
  }

  /**
   * The service fees of the company. The customer's own fee is one of them even if it is archived or belongs to another
   * company.
   */
  private async getServiceFees({ serviceFeeID }: Customer): Promise<PrebuildItem[]> {
    const fees = await this.prebuildItemService.getServiceFees(this.companyId);
    if (!serviceFeeID || fees.some(({ tarVEXId }) => tarVEXId === serviceFeeID)) return fees;
    return [...fees, ...(await this.prebuildItemService.get({ filters: { tarVEXId: serviceFeeID } }))];
  }

  /** The usual cost centre of the customer, or else that of the technician. */
  private async getDefaultCostCenterID({ serviceJobCostCenterId }: Customer): Promise<number | undefined> {
    const isAvailable = (id?: number) => this.availableCostCenters.some(({ tarVEXId }) => tarVEXId === id);
    if (isAvailable(serviceJobCostCenterId)) return serviceJobCostCenterId;
    const own = await this.userService.getDefaultCostCentre(this.companyId);
    return isAvailable(own) ? own : undefined;
  }
}
