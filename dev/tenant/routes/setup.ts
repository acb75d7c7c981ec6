import { ok, type Routes } from '../call.ts';
import { list, recordsOf } from '../list.ts';

export const setupRoutes: Routes = {
  'GET setup/accounts/costCenters': call => list(call, call.tenant.state.costCentres, 'SharedSetup'),
  'GET setup/accounts/taxCodes': call => list(call, call.tenant.state.taxCodes, 'always'),
  'GET setup/activities': call => list(call, call.tenant.state.activities, 'SharedDefaults'),
  'GET setup/labors/laborRates': call => list(call, call.tenant.state.labourRates, 'SharedDefaults'),
  // No customer of the sample company has labour rates of his own.
  'GET customerLaborRates': call => ok(recordsOf(call, call.tenant.state.labourRates, 'SharedDefaults')),
  'GET setup/labors/scheduleRates': call => list(call, call.tenant.state.scheduleRates, 'SharedDefaults'),
  'GET setup/zones': call => list(call, call.tenant.state.zones, 'SharedCustomers'),
  'GET mobileStatuses': call => list(call, call.tenant.state.mobileStatuses, 'always'),
  'GET plants': call => list(call, call.tenant.state.plants),
  'GET projectStatusCodes': call => list(call, call.tenant.state.projectStatuses, 'always'),
  'GET timesheetEmployees': call => list(call, call.tenant.state.employees, 'always'),
  'GET travelRates': call => list(call, call.tenant.state.travelRates, 'SharedDefaults'),
};
