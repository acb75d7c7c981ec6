import { flag, model, number, text, value } from '../store/model';

/** How a company records time and what it lets its technicians do. */
export class TimesheetConfig extends model({
  tarVEXId: number('Id', null),
  companyId: number('CompanyId'),
  /** The time step in minutes. */
  scheduleFormat: number('ScheduleFormat'),
  allowOvertime: number('AllowOvertime').as('AllowOverTime'),
  timeBlockThreshold: number('TimeBlockThreshold'),
  todayRunSheetShows: number('TodayRunSheetShows'),
  isRestrictArchived: number('IsRestrictArchived'),
  isRestrictInvoiced: number(({ IsRestrictArchived, IsRestrictInvoiced = IsRestrictArchived }) => IsRestrictInvoiced),
  ignoreStatusPriority: number('IgnoreStatusPriority'),
  /** 0 takes no position, 1 takes one when there is one, 2 lets nobody go on without. */
  geoStamping: value<0 | 1 | 2 | null>('GeoStamping', null),
  systemDefaultDateFormat: text('DateFormat', null),
  isAllowServiceJobCreation: flag('IsAllowServiceJobCreation', null),
  isAllowServiceQuoteCreation: flag('IsAllowServiceQuoteCreation', null),
  isJobMandatoryDueDateService: flag('IsJobMandatoryDueDateService', null),
  isQuoteMandatoryDueDateService: flag('IsQuoteMandatoryDueDateService', null),
  isAllowAddingTimesForOtherTechnicians: flag('IsAllowAddingTimesForOtherTechnicians', null),
  isAllowEditingArchivedQuotes: flag('IsAllowEditingArchivedQuotes', null),
  isAllowQuoteToJobConversion: flag('IsAllowQuoteToJobConversion', null),
  isEnablePOFromJobsAndQuotes: number('IsEnablePOFromJobsAndQuotes', 1),
  isServiceSingleProjectView: number('IsServiceSingleProjectView'),
}) {}
