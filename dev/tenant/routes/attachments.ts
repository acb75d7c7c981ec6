import type { Routes } from '../call.ts';

export const attachmentRoutes: Routes = {};
