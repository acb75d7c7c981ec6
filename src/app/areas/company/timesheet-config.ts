import { flag, model, number, setting, text } from '../../base/store/model';

/** The position of the phone is not recorded. */
export const GEOSTAMPING_DISABLE = 0;
/** The position of the phone is recorded if it is available. */
export const GEOSTAMPING_ENABLE = 1;
/** The position of the phone must be recorded. Without it, the technician can't go on. */
export const GEOSTAMPING_FORCE = 2;

/** How a company records time and what it lets its technicians do. */
export class TimesheetConfig extends model(
  {
    tarVEXId: number('Id', null),
    companyId: number('CompanyId'),
    /** The time step in minutes. */
    scheduleFormat: setting('ScheduleFormat', 0),
    allowOvertime: setting('AllowOvertime', 0).as('AllowOverTime'),
    timeBlockThreshold: setting('TimeBlockThreshold', 0),
    todayRunSheetShows: setting('TodayRunSheetShows', 0),
    isRestrictArchived: setting('IsRestrictArchived', 0),
    isRestrictInvoiced: setting(
      ({ IsRestrictArchived, IsRestrictInvoiced = IsRestrictArchived }) => IsRestrictInvoiced,
      0,
    ),
    ignoreStatusPriority: setting('IgnoreStatusPriority', 0),
    geoStamping: setting<null>('GeoStamping', null),
    systemDefaultDateFormat: text('DateFormat', null),
    isAllowServiceJobCreation: flag('IsAllowServiceJobCreation', null),
    isAllowServiceQuoteCreation: flag('IsAllowServiceQuoteCreation', null),
    isJobMandatoryDueDateService: flag('IsJobMandatoryDueDateService', null).as(
      'IsJobMandatoryDueDateService',
      'IsJobMandatoryDueDateServicen',
    ),
    isQuoteMandatoryDueDateService: flag('IsQuoteMandatoryDueDateService', null).as(
      'IsQuoteMandatoryDueDateService',
      'IsQuoteMandatoryDueDateServicen',
    ),
    isAllowAddingTimesForOtherTechnicians: flag('IsAllowAddingTimesForOtherTechnicians', null),
    isAllowEditingArchivedQuotes: flag('IsAllowEditingArchivedQuotes', null),
    isAllowQuoteToJobConversion: flag('IsAllowQuoteToJobConversion', null),
    isEnablePOFromJobsAndQuotes: setting('IsEnablePOFromJobsAndQuotes', 1),
    isServiceSingleProjectView: setting('IsServiceSingleProjectView', 0),
  },
  'setIsEnablePOFromJobsAndQuotes',
  'setIsServiceSingleProjectView',
) {
  geIsJobMandatoryDueDateService(): boolean | null {
    return this.isJobMandatoryDueDateService;
  }

  geIsQuoteMandatoryDueDateService(): boolean | null {
    return this.isQuoteMandatoryDueDateService;
  }

  setIsEnablePOFromJobsAndQuotes(isEnabled: number): this {
    this.isEnablePOFromJobsAndQuotes = isEnabled;
    return this;
  }

  setIsServiceSingleProjectView(isSingle: number): this {
    this.isServiceSingleProjectView = isSingle;
    return this;
  }
}
