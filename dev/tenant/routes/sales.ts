import type { Routes } from '../call.ts';

export const salesRoutes: Routes = {};
