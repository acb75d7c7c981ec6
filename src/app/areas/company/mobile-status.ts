import { flagOf } from '../../base/store/fields';
import { converted, model, number, setting, text, value } from '../../base/store/model';

/** The statuses that every company has, by their names. */
export const MobileStatusName = {
  NotStarted: 'Not Started',
  Travelling: 'Travelling',
  Onsite: 'Onsite',
  PreAuditCompletedStatus: 'Pre Audit Completed',
  PostAuditCompletedStatus: 'Post Audit Completed',
} as const;

/** Logged when midnight comes while travel or work is being recorded. */
export const MIDNIGHT_TRAVEL_STATUS_ID = 41;
export const MIDNIGHT_WORK_STATUS_ID = 40;

/** The schedule effect of a status that ends the scheduled work, unless it is a break. */
export const SCHEDULE_EFFECT_COMPLETE = 3;

/** What a flag or number holds that the server left out. */
type Empty = '';

/** What a technician sets on a cost centre: travelling, onsite, and the company's own statuses. */
export class MobileStatus extends model({
  tarVEXId: number('ID', null),
  /** The id that logs name. */
  statusId: number(({ ID, StatusID }) => StatusID || ID, null),
  name: text('Name'),
  color: text('Color'),
  /** The project status that a job takes with this one. */
  jobStatusCode: value<number | Empty>('JobStatusCode', ''),
  companyId: value<number | Empty>('CompanyID', ''),
  isQuote: setting<Empty>('IsQuote', ''),
  /** Goes with `jobStatusCode`. */
  stage: value<number | Empty>('Stage', ''),
  isRemoved: setting<Empty>('IsRemoved', ''),
  isRequired: setting<Empty>('IsRequired', ''),
  scheduleEffect: setting<Empty>('ScheduleEffect', ''),
  isBreak: setting<Empty>('IsBreak', ''),
  required: setting<false>('Required', false),
  displayOrder: number('DisplayOrder', null),
  /** Unset, the company's setting applies. */
  ignoreStatusPriority: converted('IgnoreStatusPriority', flagOf),
}) {}
