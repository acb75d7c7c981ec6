import type { Routes } from '../call.ts';

export const taskRoutes: Routes = {};
