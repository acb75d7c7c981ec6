import type { Call } from './call.ts';
import type { ServerRecord } from './records.ts';
import { toSalesProject } from './sales-project.ts';

/** From this version of the mobile API on, the app bills a job as Service holds it. */
const BILLS_SERVICE_JOBS = 12;

/** What a finished card also gets when its job is to be invoiced next. */
export function toInvoicing(call: Call, project: ServerRecord): ServerRecord {
  const { mobileAPIVersion } = call.tenant.state.settings;
  return {
    IsJobFullyInvoiced: !!project['IsFullyInvoiced'],
    AccountingCategories: [
      { Id: 1, Name: 'Maintenance' },
      { Id: 2, Name: 'Installations' },
    ],
    ...(parseFloat(mobileAPIVersion) < BILLS_SERVICE_JOBS && {
      SalesJob: toSalesProject(call.tenant.state, project, false),
    }),
  };
}
