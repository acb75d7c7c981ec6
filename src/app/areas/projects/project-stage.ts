import { translatable } from '../../base/basics/translatable';

export const STAGE_CONFIRMED = 1;
export const STAGE_PENDING = 2;
export const STAGE_PROGRESS = 3;
export const STAGE_COMPLETE = 4;
export const STAGE_INVOICED = 5;
export const STAGE_ARCHIVED = 6;

export const STAGE_NAMES: Record<number, string> = translatable({
  [STAGE_CONFIRMED]: 'Confirmed',
  [STAGE_PENDING]: 'Pending',
  [STAGE_PROGRESS]: 'Progress',
  [STAGE_COMPLETE]: 'Complete',
  [STAGE_INVOICED]: 'Invoiced',
  [STAGE_ARCHIVED]: 'Archived',
});
