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

/** The value of a flag or number that the server left out. */
type Empty = '';

/** What a technician sets on a cost centre: travelling, onsite, and the company's own statuses. */
export class MobileStatus extends model({
  tarVEXId: number('ID', null),
  /** The id by which a `MobileStatusLog` names the status. */
  statusId: number(({ ID, StatusID }) => StatusID || ID, null),
  name: text('Name'),
  color: text('Color'),
  /** The project status that a job takes together with this mobile status. */
  jobStatusCode: value<number | Empty>('JobStatusCode', ''),
  companyId: value<number | Empty>('CompanyID', ''),
  isQuote: setting<Empty>('IsQuote', ''),
  /** The stage that a job takes together with `jobStatusCode`. */
  stage: value<number | Empty>('Stage', ''),
  isRemoved: setting<Empty>('IsRemoved', ''),
  isRequired: setting<Empty>('IsRequired', ''),
  scheduleEffect: setting<Empty>('ScheduleEffect', ''),
  isBreak: setting<Empty>('IsBreak', ''),
  required: setting<false>('Required', false),
  displayOrder: number('DisplayOrder', null),
  /**
   * Whether a job may take an earlier project status than it has. If this is missing, the company's setting applies.
   */
  ignoreStatusPriority: converted('IgnoreStatusPriority', flagOf),
}) {}
