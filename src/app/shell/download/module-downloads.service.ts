/*
 * Defines as data which steps each module needs and how its refresh date is recorded.
 * AssignedDataService picks the modules for a run and awaits their steps one after another, giving
 * each the checkLocalData of the run unless the step brings its own. It sets the new refresh date
 * only after the last step, and not if a request failed on the way. Step functions are mostly
 * handed over as references while this service is being built, so the injected services have to be
 * declared above the modules that read them.
 */
import { Injectable, inject } from '@angular/core';
import { AssetTypeAPIService } from '../../areas/assets/asset-type-api.service';
import { AttachmentsAPIService } from '../../areas/attachments/attachments-api.service';
import { AuditsApiService } from '../../areas/audits/audits-api.service';
import { TimesheetConfigAPIService } from '../../areas/company/timesheet-config-api.service';
import { translatable } from '../../base/basics/translatable';
import { LastRefreshDateService } from '../../base/server/last-refresh-date.service';
import { AgendaAPIService } from './agenda-api.service';
import { DownloadFlags } from './setup-download.service';
import { TableDownloadsService } from './table-downloads.service';

/**
 * One call within a module. An override wins even if it is false, because the caller combines the
 * two with ??: in a refresh, false ?? true gives false and the table is replaced, while a step
 * without an override gets true.
 */
interface DownloadStep {
  /** The text that the loader shows during this step, as a translation key. */
  label: string;
  /**
   * The optional table key sits on the function itself. If a first download fails,
   * AssignedDataService collects these keys to empty the tables again. A function wrapped in a new
   * arrow loses the key, and its data is then left out of that cleanup.
   */
  download: ((checkLocalData: boolean) => Promise<unknown>) & { table?: string | string[] };
  /** Replaces the `checkLocalData` of the run for this step. */
  checkLocalData?: boolean;
  /** Whether the step is left out for a technician who wants no images on his device. */
  hasImages?: boolean;
}

export interface ModuleDownload {
  /**
   * Set once the module is through, but stored only after the last module of the run. If a later
   * module fails, the flags of the earlier ones are not stored either.
   */
  flag: keyof DownloadFlags;
  steps: DownloadStep[];
  /**
   * Gets null before a first download if a refresh date exists, and afterwards the time at which
   * the module began. Taking the start and not the end means that changes made on the server
   * meanwhile fall into the next refresh.
   */
  setRefreshDate: (date: string | null) => Promise<void>;
}

/**
 * What each module brings onto the device. The order counts: some steps add to a table that an earlier one replaces.
 */
@Injectable({ providedIn: 'root' })
export class ModuleDownloadsService {
  private readonly agendaAPIService = inject(AgendaAPIService);
  private readonly assetTypeAPIService = inject(AssetTypeAPIService);
  private readonly attachmentsAPIService = inject(AttachmentsAPIService);
  private readonly auditsApiService = inject(AuditsApiService);
  private readonly dates = inject(LastRefreshDateService);
  private readonly tables = inject(TableDownloadsService);
  private readonly timesheetConfigAPIService = inject(TimesheetConfigAPIService);

  /**
   * Shared by Sales and Timesheet, so a run with both modules performs it twice. It must stay
   * above them, as they read it while the object is being built.
   */
  private readonly config: DownloadStep = {
    label: translatable('Config'),
    download: checkLocalData => this.timesheetConfigAPIService.downloadTimesheetConfig(checkLocalData),
  };

  /**
   * Pre-builds and service fees go into the same table. On a first download the pre-builds replace
   * its rows, then the service fees are merged in because their step forces true. The other way
   * round, the pre-builds would wipe the service fees.
   */
  readonly sales: ModuleDownload = {
    flag: 'isSalesDownloaded',
    setRefreshDate: date => this.dates.setSaleRefreshDate(date),
    steps: translatable([
      { label: 'Customers', download: this.tables.downloadCustomers },
      { label: 'Zones', download: this.tables.downloadZones },
      { label: 'Scripts', download: this.tables.downloadScripts },
      { label: 'Script fields', download: this.tables.downloadScriptsFields },
      { label: 'Sites', download: this.tables.downloadSites },
      { label: 'Pricing tiers', download: this.tables.downloadPricingTiers },
      { label: 'Memberships', download: this.tables.downloadMemberships },
      { label: 'Labour rates', download: this.tables.downloadLabourRates },
      { label: 'Tax rates', download: this.tables.downloadTaxCodes },
      { label: 'Email forms', download: this.tables.downloadEmailForms },
      { label: 'Cost centres', download: this.tables.downloadSetupCostCenters },
      { label: 'Catalogue groups', download: this.tables.downloadCatalogueGroup },
      { label: 'Catalogue items', download: this.tables.downloadCatalogueItem },
      { label: 'Catalogue item images', download: this.tables.downloadCatalogueItemWithImages, hasImages: true },
      { label: 'Pre-build groups', download: this.tables.downloadPrebuildGroup },
      { label: 'Pre-builds', download: this.tables.downloadPrebuildItem },
      { label: 'Service fees', download: this.tables.downloadServiceFeesItem, checkLocalData: true },
      this.config,
      { label: 'Pre-build images', download: this.tables.downloadPrebuildItemWithImages, hasImages: true },
      { label: 'Jobs/Quotes', download: this.agendaAPIService.downloadAgenda },
      { label: 'Task Category', download: this.tables.downloadTaskCategory },
    ]),
  };

  /**
   * In a refresh, the steps marked false still replace their rows, while those without a mark,
   * such as the job search, merge. Activity schedules are marked true, yet their table download is
   * always a replacing one, so they replace their part as well.
   */
  readonly timesheet: ModuleDownload = {
    flag: 'isTimesheetDownloaded',
    setRefreshDate: date => this.dates.setTimesheetRefreshDate(date),
    steps: translatable([
      { label: 'Activities', download: this.tables.downloadActivities, checkLocalData: false },
      { label: 'Jobs', download: this.tables.downloadJobs, checkLocalData: false },
      { label: 'Quotes', download: this.tables.downloadQuotes, checkLocalData: false },
      { label: 'Job search', download: this.tables.downloadSearchJobs },
      { label: 'Quote search', download: this.tables.downloadSearchQuotes },
      { label: 'Schedule rates', download: this.tables.downloadScheduleRates, checkLocalData: false },
      { label: 'Schedules', download: this.tables.downloadSchedules, checkLocalData: false },
      { label: 'Activity schedules', download: this.tables.downloadScheduledActivity, checkLocalData: true },
      { label: 'Employees', download: this.tables.downloadTimesheetEmployees },
      { label: 'Plant', download: this.tables.downloadPlants, checkLocalData: false },
      { label: 'Project statuses', download: this.tables.downloadProjectStatuses },
      this.config,
    ]),
  };

  /**
   * Each step here ends up being called with false, so a refresh fetches the same as a first
   * download. The attachments step ignores the argument it is given and has no table key.
   */
  readonly service: ModuleDownload = {
    flag: 'isServiceDownloaded',
    // Service keeps two dates. Both get the same value, including null, so they are reset together
    // before a first download.
    setRefreshDate: async date => {
      await this.dates.setServiceRefreshDate(date);
      await this.dates.setServiceFullSyncDate(date);
    },
    steps: translatable([
      { label: 'Storage devices', download: this.tables.downloadStorageDevices, checkLocalData: false },
      { label: 'Audits', download: this.auditsApiService.downloadAudits, checkLocalData: false },
      { label: 'Stock items', download: this.tables.downloadStockItems, checkLocalData: false },
      { label: 'Mobile statuses', download: this.tables.downloadMobileSatuses, checkLocalData: false },
      { label: 'Travel rates', download: this.tables.downloadTravelRates, checkLocalData: false },
      { label: 'Tasks', download: this.tables.downloadTasks, checkLocalData: false },
      { label: 'Attachments', download: () => this.attachmentsAPIService.downloadAttachments(false) },
    ]),
  };

  readonly assets: ModuleDownload = {
    flag: 'isAssetsDataDownloaded',
    setRefreshDate: date => this.dates.setAssetsRefreshDate(date),
    steps: translatable([
      { label: 'Assets', download: this.tables.downloadAssets },
      { label: 'CostCenter Assets', download: this.tables.downloadCostCenterAssets },
      { label: 'Assets types', download: this.assetTypeAPIService.downloadAssetTypes },
      { label: 'Service levels', download: this.assetTypeAPIService.downloadServiceLevels },
    ]),
  };

  /** Stock has nothing to download: its pages ask the server for what they show. */
  readonly stock: ModuleDownload = {
    flag: 'isStockDataDownloaded',
    // With no steps, the module goes straight to setting this date and its flag. The flag then
    // keeps it out of later runs for the default module.
    setRefreshDate: date => this.dates.setStockRefreshDate(date),
    steps: [],
  };
}
