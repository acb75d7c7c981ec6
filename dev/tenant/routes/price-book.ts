import type { Routes } from '../call.ts';

export const priceBookRoutes: Routes = {};
