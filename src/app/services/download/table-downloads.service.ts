import { Injectable, inject } from '@angular/core';
import { Asset } from '../assets/asset';
import { AssetDBService } from '../assets/asset-db.service';
import { AssetType } from '../assets/asset-type';
import { AssetTypeDBService } from '../assets/asset-type-db.service';
import { CostCenterAsset } from '../assets/cost-center-asset';
import { CostCenterAssetsDBService } from '../assets/costcenter-assets-db.service';
import { ServiceLevel } from '../assets/service-level';
import { ServiceLevelsService } from '../assets/service-levels.service';
import { Customer } from '../customers/customer';
import { CustomersService } from '../customers/customers.service';
import { Membership } from '../customers/membership';
import { MembershipsService } from '../customers/memberships.service';
import { Site } from '../customers/site';
import { SitesService } from '../customers/sites.service';
import { Zone } from '../customers/zone';
import { ZonesService } from '../customers/zones.service';
import { CatalogueGroup } from '../price-book/catalogue-group';
import { CatalogueGroupService } from '../price-book/catalogue-group.service';
import { CatalogueItem } from '../price-book/catalogue-item';
import { CatalogueItemWithImagesService } from '../price-book/catalogue-item-with-images.service';
import { CatalogueItemService } from '../price-book/catalogue-item.service';
import { ItemWithImages } from '../price-book/item-with-images';
import { LabourRate } from '../price-book/labour-rate';
import { LabourRatesService } from '../price-book/labour-rates.service';
import { PrebuildGroupService } from '../price-book/prebuild-group.service';
import { PrebuildItem } from '../price-book/prebuild-item';
import { PrebuildItemWithImagesService } from '../price-book/prebuild-item-with-images.service';
import { PrebuildItemService } from '../price-book/prebuild-item.service';
import { PricingTier } from '../price-book/pricing-tier';
import { PricingTiersService } from '../price-book/pricing-tiers.service';
import { TaxCode } from '../price-book/tax-code';
import { TaxCodeService } from '../price-book/tax-code.service';
import { Uom } from '../price-book/uom';
import { UomsService } from '../price-book/uoms.service';
import { Job } from '../projects/job';
import { MobileStatus } from '../projects/mobile-status';
import { MobileStatusesService } from '../projects/mobile-statuses.service';
import { ProjectStatus } from '../projects/project-status';
import { ProjectStatusService } from '../projects/project-status.service';
import { Quote } from '../projects/quote';
import { APIService } from '../server/api.service';
import { ModuleCode } from '../server/user';
import { UserService } from '../server/user.service';
import { StockItem } from '../stock/stock-item';
import { StockItemsService } from '../stock/stock-items.service';
import { StorageDevice } from '../stock/storage-device';
import { StorageDevicesService } from '../stock/storage-devices.service';
import { ModelClass, QueryOptions } from '../store/table-types';
import { TableService } from '../store/table.service';
import { EmailForm } from '../tasks/email-form';
import { EmailFormsService } from '../tasks/email-forms.service';
import { Script } from '../tasks/script';
import { ScriptField } from '../tasks/script-field';
import { ScriptsFieldsService } from '../tasks/scripts-fields.service';
import { ScriptsService } from '../tasks/scripts.service';
import { Task } from '../tasks/task';
import { TaskCategory } from '../tasks/task-category';
import { TaskCategoryDBService } from '../tasks/task-category-db.service';
import { TasksDBService } from '../tasks/tasks-db.service';
import { ActivitiesService } from '../timesheet/activities.service';
import { Activity } from '../timesheet/activity';
import { JobsService } from '../timesheet/jobs.service';
import { Plant } from '../timesheet/plant';
import { PlantsService } from '../timesheet/plants.service';
import { QuotesService } from '../timesheet/quotes.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from '../timesheet/schedule';
import { ScheduleRate } from '../timesheet/schedule-rate';
import { ScheduleRatesService } from '../timesheet/schedule-rates.service';
import { SchedulesDbService } from '../timesheet/schedules-db.service';
import { SearchJobsService } from '../timesheet/search-jobs.service';
import { SearchQuotesService } from '../timesheet/search-quotes.service';
import { TimesheetEmployee } from '../timesheet/timesheet-employee';
import { TimesheetEmployeesService } from '../timesheet/timesheet-employees.service';
import { TravelRate } from '../timesheet/travel-rate';
import { TravelRatesService } from '../timesheet/travel-rates.service';
import { AssignedDataAPIService, AssignedRecords } from './assigned-data-api.service';
import { SetupCostCenter } from './setup-cost-center';
import { SetupCostCentersService } from './setup-cost-centers.service';

interface Source<T extends object> {
  type: string;
  scope: string;
  model: ModelClass<T>;
  table: TableService<T>;
  query: { module: ModuleCode | 'AT' } & Record<string, string | number | boolean>;
  /** What the server always sends whole and removes from as well. */
  isAlwaysReplaced?: boolean;
  /** The rows that come from here, where others come from elsewhere. */
  part?: QueryOptions<T>;
}

/** Stands for the version of this app. */
const appVersion = '';

/** What each table takes from the server as a whole: merged with `checkLocalData`, otherwise in place of its rows. */
@Injectable({ providedIn: 'root' })
export class TableDownloadsService {
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly userService = inject(UserService);

  readonly downloadCustomers = this.from({
    type: 'customers',
    scope: this.api.COMPANY_SHARED_CUSTOMERS,
    model: Customer,
    table: inject(CustomersService),
    query: { module: 'SA', appVersion },
  });
  readonly downloadSites = this.from({
    type: 'sites',
    scope: this.api.COMPANY_SHARED_CUSTOMERS,
    model: Site,
    table: inject(SitesService),
    query: { module: 'SA', appVersion },
  });
  readonly downloadZones = this.from({
    type: 'setup/zones',
    scope: this.api.COMPANY_SHARED_CUSTOMERS,
    model: Zone,
    table: inject(ZonesService),
    query: { module: 'SA' },
  });
  readonly downloadMemberships = this.from({
    type: 'setup/memberships',
    scope: this.api.COMPANY_SHARED_SETUP,
    model: Membership,
    table: inject(MembershipsService),
    query: { module: 'SA' },
  });
  readonly downloadScripts = this.from({
    type: 'setup/scripts',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: Script,
    table: inject(ScriptsService),
    query: { module: 'SA', appVersion },
  });
  readonly downloadScriptsFields = this.from({
    type: 'setup/scriptsFields',
    scope: this.api.COMPANY_SHARED_CUSTOMERS,
    model: ScriptField,
    table: inject(ScriptsFieldsService),
    query: { module: 'SA' },
  });
  readonly downloadEmailForms = this.from({
    type: 'setup/quoteForms',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: EmailForm,
    table: inject(EmailFormsService),
    query: { module: 'SA' },
    isAlwaysReplaced: true,
  });
  readonly downloadTaskCategory = this.from({
    type: 'taskcategory',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: TaskCategory,
    table: inject(TaskCategoryDBService),
    query: { module: 'SE' },
    isAlwaysReplaced: true,
  });
  readonly downloadTasks = this.from({
    type: 'tasks',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Task,
    table: inject(TasksDBService),
    query: { isweek: 1, quote: 0, module: 'SE' },
  });
  readonly downloadPricingTiers = this.from({
    type: 'setup/materials/pricingTiers',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: PricingTier,
    table: inject(PricingTiersService),
    query: { module: 'SA' },
  });
  readonly downloadUoms = this.from({
    type: 'setup/materials/uoms',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: Uom,
    table: inject(UomsService),
    query: { module: 'SA' },
  });
  readonly downloadTaxCodes = this.from({
    type: 'setup/accounts/taxCodes',
    scope: this.api.COMPANY_SHARED_GET_DEFAULT,
    model: TaxCode,
    table: inject(TaxCodeService),
    query: { module: 'SA' },
  });
  readonly downloadLabourRates = this.from({
    type: 'setup/labors/laborRates',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: LabourRate,
    table: inject(LabourRatesService),
    query: { module: 'SA' },
  });
  readonly downloadSetupCostCenters = this.from({
    type: 'setup/accounts/costCenters',
    scope: this.api.COMPANY_SHARED_SETUP,
    model: SetupCostCenter,
    table: inject(SetupCostCentersService),
    query: { module: 'SA' },
  });
  readonly downloadCatalogueGroup = this.from({
    type: 'catalogsGroups',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: CatalogueGroup,
    table: inject(CatalogueGroupService),
    query: { module: 'SA', appVersion },
  });
  readonly downloadCatalogueItem = this.from({
    type: 'catalogs',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: CatalogueItem,
    table: inject(CatalogueItemService),
    query: { module: 'SA', appVersion },
  });
  readonly downloadCatalogueItemWithImages = this.from({
    type: 'catalogsWithImages',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: ItemWithImages,
    table: inject(CatalogueItemWithImagesService),
    query: { module: 'SA', loadAttachments: true },
  });
  readonly downloadPrebuildGroup = this.from({
    type: 'prebuildsGroups',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: CatalogueGroup,
    table: inject(PrebuildGroupService),
    query: { module: 'SA' },
  });
  readonly downloadPrebuildItem = this.from({
    type: 'prebuilds',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: PrebuildItem,
    table: inject(PrebuildItemService),
    query: { module: 'SA', appVersion },
  });
  readonly downloadPrebuildItemWithImages = this.from({
    type: 'prebuildsWithImages',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: ItemWithImages,
    table: inject(PrebuildItemWithImagesService),
    query: { module: 'SA', loadAttachments: true },
  });
  readonly downloadServiceFeesItem = this.from({
    type: 'serviceFees',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: PrebuildItem,
    table: inject(PrebuildItemService),
    query: { module: 'SA', appVersion },
  });
  readonly downloadActivities = this.from({
    type: 'setup/activities',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: Activity,
    table: inject(ActivitiesService),
    query: { module: 'TS' },
  });
  readonly downloadJobs = this.from({
    type: 'projects',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Job,
    table: inject(JobsService),
    query: { module: 'TS', appVersion },
  });
  readonly downloadQuotes = this.from({
    type: 'projects',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Quote,
    table: inject(QuotesService),
    query: { quotes: 1, module: 'TS', appVersion },
  });
  readonly downloadSearchJobs = this.from({
    type: 'projects',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Job,
    table: inject(SearchJobsService),
    query: { module: 'TS', isSearch: true, appVersion },
  });
  readonly downloadSearchQuotes = this.from({
    type: 'projects',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Quote,
    table: inject(SearchQuotesService),
    query: { quotes: 1, module: 'TS', isSearch: true, appVersion },
  });
  readonly downloadScheduleRates = this.from({
    type: 'setup/labors/scheduleRates',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: ScheduleRate,
    table: inject(ScheduleRatesService),
    query: { module: 'TS' },
  });
  readonly downloadSchedules = this.from({
    type: 'schedules',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Schedule,
    table: inject(SchedulesDbService),
    part: { findIn: { scheduleType: [SCHEDULE_QUOTE_TYPE, SCHEDULE_JOB_TYPE] } },
    query: { module: 'TS', appVersion },
  });
  readonly downloadScheduledActivity = this.from({
    type: 'schedules',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: Schedule,
    table: inject(SchedulesDbService),
    part: { filters: { scheduleType: SCHEDULE_ACTIVITY } },
    query: { activity: 1, module: 'TS', appVersion },
    isAlwaysReplaced: true,
  });
  readonly downloadTimesheetEmployees = this.from({
    type: 'timesheetEmployees',
    scope: this.api.COMPANY_SHARED_GET_DEFAULT,
    model: TimesheetEmployee,
    table: inject(TimesheetEmployeesService),
    query: { module: 'TS' },
  });
  readonly downloadPlants = this.from({
    type: 'plants',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Plant,
    table: inject(PlantsService),
    query: { module: 'TS' },
  });
  readonly downloadProjectStatuses = this.from({
    type: 'projectStatusCodes',
    scope: this.api.COMPANY_SHARED_GET_DEFAULT,
    model: ProjectStatus,
    table: inject(ProjectStatusService),
    query: { module: 'TS' },
  });
  readonly downloadTravelRates = this.from({
    type: 'travelRates',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: TravelRate,
    table: inject(TravelRatesService),
    query: { module: 'TS' },
  });
  readonly downloadMobileSatuses = this.from({
    type: 'mobileStatuses',
    scope: this.api.COMPANY_SHARED_GET_DEFAULT,
    model: MobileStatus,
    table: inject(MobileStatusesService),
    query: { appVersion, module: 'SE' },
  });
  readonly downloadStorageDevices = this.from({
    type: 'storageDevices',
    scope: this.api.COMPANY_SHARED_GET_DEFAULT,
    model: StorageDevice,
    table: inject(StorageDevicesService),
    query: { module: 'SE' },
  });
  readonly downloadStockItems = this.from({
    type: 'stock',
    scope: this.api.COMPANY_SHARED_INVENTORY,
    model: StockItem,
    table: inject(StockItemsService),
    query: { module: 'SE' },
  });
  readonly downloadAssets = this.from({
    type: 'assets',
    scope: this.api.COMPANY_SHARED_CUSTOMERS,
    model: Asset,
    table: inject(AssetDBService),
    query: { module: 'AT', useModifiedDate: 0 },
  });
  readonly downloadCostCenterAssets = this.from({
    type: 'departmentAssets',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: CostCenterAsset,
    table: inject(CostCenterAssetsDBService),
    query: { isWeek: 1, module: 'AT' },
  });
  readonly downloadAssetsTypes = this.from({
    type: 'setup/assetTypes',
    scope: this.api.COMPANY_SHARED_CUSTOMERS,
    model: AssetType,
    table: inject(AssetTypeDBService),
    query: { module: 'AT' },
  });
  readonly downloadServiceLevels = this.from({
    type: 'setup/serviceLevels',
    scope: this.api.COMPANY_SHARED_GET_DEFAULT,
    model: ServiceLevel,
    table: inject(ServiceLevelsService),
    query: { module: 'AT' },
  });

  private from<T extends object>({ query, isAlwaysReplaced, ...source }: Source<T>) {
    const download = async (checkLocalData: boolean, contact?: AssignedRecords['contact']): Promise<unknown> =>
      this.assignedDataAPIService.storeAssignedData({
        ...source,
        contact,
        checkLocalData: checkLocalData && !isAlwaysReplaced,
        module: query.module,
        query: await this.complete(query),
      });
    return Object.assign(download, { table: source.table.DB_KEY });
  }

  /** Sales and timesheet data is asked for in the name of Service by whoever works there. */
  private async complete({ ...query }: Source<object>['query']): Promise<AssignedRecords['query']> {
    if (query.module === 'SA' || query.module === 'TS')
      query.module = await this.userService.getCurrentModule(query.module);
    if ('appVersion' in query) query['appVersion'] = (await this.userService.getAppVersion()) ?? '';
    return query;
  }
}
