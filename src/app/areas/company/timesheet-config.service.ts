import { Injectable, inject } from '@angular/core';
import { ConfigService } from '../../base/server/config.service';
import { UserService } from '../../base/server/user.service';
import { KeptTableService } from '../../base/store/kept-table.service';
import { ServerRecord } from '../../base/store/server-record';
import { Column } from '../../base/store/table-types';
import { Job } from '../projects/job';
import { ProjectTS } from '../projects/project-ts';
import { Quote } from '../projects/quote';
import { TimeSteps } from './time-steps';
import { TimesheetConfig } from './timesheet-config';

type CompanyId = number | null | undefined;

/**
 * The settings of each company for time and service. A setting is undefined if the server has sent none for the
 * company.
 */
@Injectable({ providedIn: 'root' })
export class TimesheetConfigService extends KeptTableService<TimesheetConfig> {
  private readonly configService = inject(ConfigService);
  private readonly userService = inject(UserService);

  readonly DB_KEY = 'TimeSheet-Config';
  override readonly DB_STRUCTURE: Column[] = [
    { colName: 'tarVEXId', type: 'int', isIndex: true },
    { colName: 'record', type: 'text', isIndex: false },
  ];

  readonly getSchedulFormatByCompanyId = this.settingOf('scheduleFormat');
  readonly getTimeblockThresholdByCompanyId = this.settingOf('timeBlockThreshold');
  readonly getAllowOverTimeByCompanyId = this.settingOf('allowOvertime');
  readonly getTodayRunSheetShowsByCompanyId = this.settingOf('todayRunSheetShows');
  readonly getIsRestrictArchivedByCompanyId = this.settingOf('isRestrictArchived');
  readonly getIsRestrictInvoicedByCompanyId = this.settingOf('isRestrictInvoiced');
  readonly getIgnoreStatusPriority = this.settingOf('ignoreStatusPriority');
  readonly getDateFormatByCompanyId = this.settingOf('systemDefaultDateFormat');
  readonly getIsAllowServiceJobCreationByCompanyId = this.settingOf('isAllowServiceJobCreation');
  readonly getIsAllowServiceQuoteCreationByCompanyId = this.settingOf('isAllowServiceQuoteCreation');
  readonly geIsJobMandatoryDueDateService = this.settingOf('isJobMandatoryDueDateService');
  readonly geIsQuoteMandatoryDueDateService = this.settingOf('isQuoteMandatoryDueDateService');
  readonly isAllowAddingTimeForOtherTechnicians = this.settingOf('isAllowAddingTimesForOtherTechnicians');
  readonly getIsAllowEditingArchivedQuotes = this.settingOf('isAllowEditingArchivedQuotes');
  readonly getIsAllowQuoteToJobConversion = this.settingOf('isAllowQuoteToJobConversion');
  readonly getIsEnablePOFromJobsAndQuotes = this.settingOf('isEnablePOFromJobsAndQuotes');

  /** The settings of the user's default company, for functions that can't wait for the table. */
  private own?: TimesheetConfig;

  createObject(record: ServerRecord): TimesheetConfig {
    return new TimesheetConfig(record);
  }

  override async loadData(): Promise<TimesheetConfig[]> {
    const configs = await super.loadData();
    this.own = await this.find(configs, await this.userService.getDefaultCompanyID());
    return configs;
  }

  /** The time step in hours. */
  async getScheduleFormatBaseUnit(companyId: CompanyId): Promise<number | undefined> {
    const minutes = await this.getSchedulFormatByCompanyId(companyId);
    return minutes === undefined ? undefined : minutes / 60;
  }

  /** How a company rounds recorded time. Without any settings, nothing is rounded. */
  async getTimeSteps(companyId: CompanyId): Promise<TimeSteps> {
    const config = await this.findForRecording(companyId);
    return { step: config?.scheduleFormat || 1, threshold: config?.timeBlockThreshold ?? 0 };
  }

  async getGeoStampingByCompanyId(companyId: CompanyId): Promise<TimesheetConfig['geoStamping'] | undefined> {
    return (await this.findForRecording(companyId))?.geoStamping;
  }

  async getIsServiceSingleProjectView(): Promise<number | undefined> {
    await this.loadData();
    return this.own?.isServiceSingleProjectView;
  }

  /** The company whose settings apply to the given one: company 0 if all companies share their settings. */
  async getCompanyId(companyId: CompanyId): Promise<CompanyId> {
    return (await this.configService.isSharedDefaults()) ? 0 : companyId;
  }

  /**
   * Whether a job or quote is read only. Activities never are. `item` is the job or quote itself, or an agenda item
   * that holds it.
   */
  isJobReadonly(item: ProjectTS | { project?: unknown }): boolean {
    const project = item instanceof ProjectTS ? item : item.project;
    if (project instanceof Quote) return project.isAllowEditQuotes(!!this.own?.isAllowEditingArchivedQuotes);
    return project instanceof Job && !project.isActivity && this.isAllowEdit(project);
  }

  /** Despite the function's name, true means that the job is read only. */
  isAllowEdit(job: Job): boolean {
    return job.isAllowEdit(!!this.own?.isRestrictInvoiced, !!this.own?.isRestrictArchived);
  }

  private settingOf<Name extends keyof TimesheetConfig>(name: Name) {
    return async (companyId: CompanyId): Promise<TimesheetConfig[Name] | undefined> =>
      (await this.find(await this.loadData(), companyId))?.[name];
  }

  /**
   * The settings for recording time. If the company has none, those of the user's default company apply, because time
   * can't be recorded without any.
   */
  private async findForRecording(companyId: CompanyId): Promise<TimesheetConfig | undefined> {
    const configs = await this.loadData();
    return (await this.find(configs, companyId)) ?? this.find(configs, await this.userService.getDefaultCompanyID());
  }

  /**
   * The settings of a company. If all companies share them, they belong to company 0. If that has none, those of the
   * user's default company apply.
   */
  private async find(configs: TimesheetConfig[], companyId: CompanyId): Promise<TimesheetConfig | undefined> {
    const of = (id: CompanyId) => configs.find(config => config.companyId === id);
    const id = await this.getCompanyId(companyId);
    return of(id) ?? (id ? undefined : of(await this.userService.getDefaultCompanyID()));
  }
}
