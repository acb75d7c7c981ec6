import type { Routes } from '../call.ts';

export const auditRoutes: Routes = {};
