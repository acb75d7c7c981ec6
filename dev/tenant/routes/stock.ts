import type { Routes } from '../call.ts';

export const stockRoutes: Routes = {};
