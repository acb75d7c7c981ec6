/*
 * Turns a description of each kind of row into a function that downloads it and stores it in its
 * table. The descriptions are read once, while the service is being built; the user's current
 * module and the app version are looked up anew at each call. ModuleDownloadsService puts the
 * functions into its steps, and their calls end in AssignedDataAPIService, which gets the
 * completed query together with the model and the table. Each function also carries the key of its
 * table, so that a failed first download can be taken back.
 */
import { Injectable, inject } from '@angular/core';
import { Asset } from '../../areas/assets/asset';
import { AssetDBService } from '../../areas/assets/asset-db.service';
import { CostCenterAsset } from '../../areas/assets/cost-center-asset';
import { CostCenterAssetsDBService } from '../../areas/assets/costcenter-assets-db.service';
import { MobileStatus } from '../../areas/company/mobile-status';
import { MobileStatusesService } from '../../areas/company/mobile-statuses.service';
import { Plant } from '../../areas/company/plant';
import { PlantsService } from '../../areas/company/plants.service';
import { ProjectStatus } from '../../areas/company/project-status';
import { ProjectStatusService } from '../../areas/company/project-status.service';
import { SetupCostCenter } from '../../areas/company/setup-cost-center';
import { SetupCostCentersService } from '../../areas/company/setup-cost-centers.service';
import { TimesheetEmployee } from '../../areas/company/timesheet-employee';
import { TimesheetEmployeesService } from '../../areas/company/timesheet-employees.service';
import { Customer } from '../../areas/customers/customer';
import { CustomersService } from '../../areas/customers/customers.service';
import { Membership } from '../../areas/customers/membership';
import { MembershipsService } from '../../areas/customers/memberships.service';
import { Site } from '../../areas/customers/site';
import { SitesService } from '../../areas/customers/sites.service';
import { Zone } from '../../areas/customers/zone';
import { ZonesService } from '../../areas/customers/zones.service';
import { EmailForm } from '../../areas/notes/email-form';
import { EmailFormsService } from '../../areas/notes/email-forms.service';
import { Script } from '../../areas/notes/script';
import { ScriptField } from '../../areas/notes/script-field';
import { ScriptsFieldsService } from '../../areas/notes/scripts-fields.service';
import { ScriptsService } from '../../areas/notes/scripts.service';
import { CatalogueGroup } from '../../areas/prices/catalogue-group';
import { CatalogueGroupService } from '../../areas/prices/catalogue-group.service';
import { CatalogueItem } from '../../areas/prices/catalogue-item';
import { CatalogueItemWithImagesService } from '../../areas/prices/catalogue-item-with-images.service';
import { CatalogueItemService } from '../../areas/prices/catalogue-item.service';
import { ItemWithImages } from '../../areas/prices/item-with-images';
import { LabourRate } from '../../areas/prices/labour-rate';
import { LabourRatesService } from '../../areas/prices/labour-rates.service';
import { PrebuildGroupService } from '../../areas/prices/prebuild-group.service';
import { PrebuildItem } from '../../areas/prices/prebuild-item';
import { PrebuildItemWithImagesService } from '../../areas/prices/prebuild-item-with-images.service';
import { PrebuildItemService } from '../../areas/prices/prebuild-item.service';
import { PricingTier } from '../../areas/prices/pricing-tier';
import { PricingTiersService } from '../../areas/prices/pricing-tiers.service';
import { TaxCode } from '../../areas/prices/tax-code';
import { TaxCodeService } from '../../areas/prices/tax-code.service';
import { Uom } from '../../areas/prices/uom';
import { UomsService } from '../../areas/prices/uoms.service';
import { ActivitiesService } from '../../areas/projects/activities.service';
import { Activity } from '../../areas/projects/activity';
import { Job } from '../../areas/projects/job';
import { JobsService } from '../../areas/projects/jobs.service';
import { Quote } from '../../areas/projects/quote';
import { QuotesService } from '../../areas/projects/quotes.service';
import { SearchJobsService } from '../../areas/projects/search-jobs.service';
import { SearchQuotesService } from '../../areas/projects/search-quotes.service';
import { StockItem } from '../../areas/stock/stock-item';
import { StockItemsService } from '../../areas/stock/stock-items.service';
import { StorageDevice } from '../../areas/stock/storage-device';
import { StorageDevicesService } from '../../areas/stock/storage-devices.service';
import { Task } from '../../areas/tasks/task';
import { TaskCategory } from '../../areas/tasks/task-category';
import { TaskCategoryDBService } from '../../areas/tasks/task-category-db.service';
import { TasksDBService } from '../../areas/tasks/tasks-db.service';
import { SCHEDULE_ACTIVITY, SCHEDULE_JOB_TYPE, SCHEDULE_QUOTE_TYPE, Schedule } from '../../areas/time/schedule';
import { ScheduleRate } from '../../areas/time/schedule-rate';
import { ScheduleRatesService } from '../../areas/time/schedule-rates.service';
import { SchedulesDbService } from '../../areas/time/schedules-db.service';
import { TravelRate } from '../../areas/time/travel-rate';
import { TravelRatesService } from '../../areas/time/travel-rates.service';
import { APIService } from '../../base/server/api.service';
import { AssignedDataAPIService, AssignedRecords } from '../../base/server/assigned-data-api.service';
import { ModuleCode } from '../../base/server/user';
import { UserService } from '../../base/server/user.service';
import { ModelClass, QueryOptions } from '../../base/store/table-types';
import { TableService } from '../../base/store/table.service';

/**
 * Describes one download. The type parameter ties the model to the table, so the compiler refuses
 * a table service that holds other rows than the model describes.
 */
interface Source<T extends object> {
  /**
   * Not unique: four downloads ask for projects and two for schedules. What sets those apart is
   * their query and their table, so the type alone doesn't tell where the rows end up.
   */
  type: string;
  scope: string;
  model: ModelClass<T>;
  table: TableService<T>;
  /**
   * The module is required, as it decides whether the query is adapted to the user's current
   * module. AT is added to the codes here because the asset downloads use it.
   */
  query: { module: ModuleCode | 'AT' } & Record<string, string | number | boolean>;
  /** Whether the rows replace the stored ones even in a refresh: the server always sends the whole list. */
  isAlwaysReplaced?: boolean;
  /** The rows of the table that this download brings, if another download brings the rest. */
  part?: QueryOptions<T>;
}

/** A placeholder in a query. The request has the version of this app in its place. */
const appVersion = '';

/** The download of each table. With `checkLocalData` it is merged into the stored rows, otherwise it replaces them. */
@Injectable({ providedIn: 'root' })
export class TableDownloadsService {
  /**
   * Has to stay above the downloads: their descriptions read its scope constants while the fields
   * are being initialised. The two services below it are read only when a download is called.
   */
  private readonly api = inject(APIService);
  private readonly assignedDataAPIService = inject(AssignedDataAPIService);
  private readonly userService = inject(UserService);

  /**
   * The inject call in this and the following descriptions works because field initialisers run in
   * Angular's injection context. Moved into the asynchronous download function, it would run too
   * late for that.
   */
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
  /**
   * The list is replaced in a refresh too. With checkLocalData true, true && !true gives false, so
   * forms that the server no longer sends don't linger on the device.
   */
  readonly downloadEmailForms = this.from({
    type: 'setup/quoteForms',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: EmailForm,
    table: inject(EmailFormsService),
    query: { module: 'SA' },
    isAlwaysReplaced: true,
  });
  /**
   * Belongs to the steps of Sales, but asks with the code SE, which is sent unchanged whatever
   * module the user is in.
   */
  readonly downloadTaskCategory = this.from({
    type: 'taskcategory',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: TaskCategory,
    table: inject(TaskCategoryDBService),
    query: { module: 'SE' },
    isAlwaysReplaced: true,
  });
  /**
   * Takes no app version, so the query goes out as written here. Its step in Service forces false,
   * which makes it replace the stored tasks in a refresh as well.
   */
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
  /**
   * Separate from the plain catalogue items, with a model and a table service of its own. That
   * lets the step be left out for a user who wants no images, while the items themselves still
   * arrive.
   */
  readonly downloadCatalogueItemWithImages = this.from({
    type: 'catalogsWithImages',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: ItemWithImages,
    table: inject(CatalogueItemWithImagesService),
    query: { module: 'SA', loadAttachments: true },
  });
  /**
   * Uses the same model as the catalogue groups. Only the table service keeps the two kinds of
   * group apart, so a mix-up here would not be caught by the types.
   */
  readonly downloadPrebuildGroup = this.from({
    type: 'prebuildsGroups',
    scope: this.api.COMPANY_SHARED_CATALOGUES,
    model: CatalogueGroup,
    table: inject(PrebuildGroupService),
    query: { module: 'SA' },
  });
  /**
   * Shares its table with the service fees further down and names no part. Called with false it
   * therefore replaces the service fees too, which is why they have to be downloaded after it.
   */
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
  /**
   * Writes into the table of the pre-builds. It must be called with true, as its step does, and
   * must not be marked as always replaced: having no part of its own, it would take the pre-builds
   * away.
   */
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
  /**
   * The same type and scope as the quotes below. Without the quotes entry in the query the rows
   * are read as jobs and go to the jobs table service.
   */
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
  /**
   * The search list has its own table service beside that of downloadJobs. Their steps differ as
   * well: this one merges in a refresh, whereas the step of downloadJobs forces a replacement.
   */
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
  /**
   * Quote and job schedules share a table with the activity schedules. The part limits this
   * download to its own two schedule types, so replacing them leaves the activities alone. Without
   * it, each of the two downloads would remove what the other has brought.
   */
  readonly downloadSchedules = this.from({
    type: 'schedules',
    scope: this.api.COMPANY_SHARED_GET_ALL,
    model: Schedule,
    table: inject(SchedulesDbService),
    part: { findIn: { scheduleType: [SCHEDULE_QUOTE_TYPE, SCHEDULE_JOB_TYPE] } },
    query: { module: 'TS', appVersion },
  });
  /**
   * The other part of the schedules table. It is always replaced, so the true that its step in
   * Timesheet passes has no effect: true && !true is false. The part must not overlap with the
   * types listed in downloadSchedules.
   */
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
  /**
   * A step of Service, although the query starts with TS. The code is therefore looked up through
   * the user's current module before the request, unlike the SE of the neighbouring downloads.
   */
  readonly downloadTravelRates = this.from({
    type: 'travelRates',
    scope: this.api.COMPANY_SHARED_DEFAULTS,
    model: TravelRate,
    table: inject(TravelRatesService),
    query: { module: 'TS' },
  });
  /**
   * Here only the app version is filled in. The module is SE already and is left as it is.
   */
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
  /**
   * AT is not among the codes that are exchanged for the current module, so assets are asked for
   * under the same code in whichever module the user works.
   */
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

  /**
   * Takes the query and the replacement mark out of the description and passes the rest on
   * unchanged, the part included. It is a method and not an arrow field, because the initialisers
   * above call it before a field at this place would exist.
   */
  private from<T extends object>({ query, isAlwaysReplaced, ...source }: Source<T>) {
    // The steps pass no contact, so it stays undefined in a module download. The module handed
    // over beside the query is the one from the description: a Sales table is still reported as SA
    // even if its query is sent with another code.
    const download = async (checkLocalData: boolean, contact?: AssignedRecords['contact']): Promise<unknown> =>
      this.assignedDataAPIService.storeAssignedData({
        ...source,
        contact,
        checkLocalData: checkLocalData && !isAlwaysReplaced,
        module: query.module,
        query: await this.complete(query),
      });
    // The key is read once, when the service is built. It names the whole table even if the
    // download brings only a part: taking back a failed first Timesheet download lists the
    // schedules table twice and covers both parts.
    return Object.assign(download, { table: source.table.DB_KEY });
  }

  /**
   * Fills in the app version, and the module: in Service, data of Sales and Timesheet is asked for as Service's own.
   */
  private async complete({ ...query }: Source<object>['query']): Promise<AssignedRecords['query']> {
    // The parameter is a shallow copy, and that matters: the description lives as long as the
    // service. If its SA were overwritten by the code of one call, later calls would no longer
    // match this condition and would keep that code after the user has changed modules. SE and AT
    // pass through without a lookup.
    if (query.module === 'SA' || query.module === 'TS')
      query.module = await this.userService.getCurrentModule(query.module);
    // Tests whether the key is there, not what it holds. A description without the placeholder
    // gets no version, and one with it has its value overwritten at each call. If no version is
    // known, an empty text is sent instead of undefined.
    if ('appVersion' in query) query['appVersion'] = (await this.userService.getAppVersion()) ?? '';
    return query;
  }
}
