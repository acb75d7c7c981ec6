import type { Routes } from '../call.ts';
import { list } from '../list.ts';

export const customerRoutes: Routes = {
  'GET customers': call => list(call, call.tenant.state.customers, 'SharedCustomers'),
  'GET sites': call => list(call, call.tenant.state.sites, 'SharedCustomers'),
};
