import type { Routes } from '../call.ts';

/** What the technicians report: time, materials, statuses. */
export const workRoutes: Routes = {};
