import { SCHEDULE } from '../../dev/tenant/sample/jobs.ts';
import { STATUS, harbourCafe } from './harbour-cafe.ts';
import { BATHROOM, KITCHEN, acme } from './sales.ts';

export const SERVICE_QUOTE = 2001;
/** The ids of the mobile statuses for quotes are those for jobs plus this number. */
export const QUOTE_STATUS = 100;

/** A quote that a technician works on today, for a customer who wants an order number, and the job that it may become. */
export function serviceQuote({ withOptions = false } = {}) {
  const cafe = harbourCafe();
  const company = acme();
  const [quote] = company.quotes;
  // Cost centres in which the plumber may work.
  for (const option of Object.values<object>(quote['Sections'][20].Departments))
    Object.assign(option, { DepartmentID: 101 });
  if (!withOptions) delete quote['Sections'][20].Departments[KITCHEN];
  return {
    ...cafe,
    ...company,
    costCentres: [{ Id: 101, Name: 'Plumbing', CompanyId: 0, IsMembership: false, Archived: false }],
    quotes: [{ ...quote, Id: SERVICE_QUOTE }],
    // The quote will become the job with the next number, 3001.
    jobs: [{ ...cafe.jobs[1], Id: 3000 }],
    schedules: [
      {
        ...cafe.schedules[0],
        ProjectId: SERVICE_QUOTE,
        AssociatedId: BATHROOM,
        ScheduleType: SCHEDULE.quote,
      },
    ],
    mobileStatuses: [
      ...cafe.mobileStatuses,
      ...cafe.mobileStatuses
        .filter(({ ID }) => ID !== STATUS.preAudit)
        .map(status => ({ ...status, ID: status.ID + QUOTE_STATUS, StatusID: status.ID + QUOTE_STATUS, IsQuote: 1 })),
    ],
  };
}
