import type { ProjectAsset } from '../projects/project-asset';
import type { ProjectCostCenter } from '../projects/project-cost-center';
import type { ProjectTS } from '../projects/project-ts';
import type { SalesProject } from '../sales/sales-project';
import type { MaterialGroup } from '../stock/material-lines';
import type { Schedule } from '../time/schedule';

/** Assets with changes that are not saved yet. */
export interface UnsavedAssets {
  assets?: ProjectAsset[] | null;
}

/**
 * One cost centre of a job or quote on one day, with its unsaved changes. Its pages share this object, and must read
 * `schedule` and `projectInfo` from it each time, because saving and discarding replace them.
 */
export interface OpenCard {
  projectInfo: ProjectTS;
  schedule: Schedule;
  /** The day that the card shows. */
  currentDate: string;
  /** The id of the block that the card was opened from, or else of the nearest planned one. */
  scheduleBlockId: string | null;
  tempData: UnsavedAssets;
  hasEdits: boolean;
  /** Whether the page of the card shows, with no other page over it. */
  isShown?: boolean;
  /** Queues and stores the card. If that fails, the technician is told, and his changes are kept for a restart. */
  save(): Promise<boolean>;
}

/** What a card is opened with: either a schedule or a cost centre without one. */
export interface CardParams {
  projectInfo: ProjectTS;
  schedule?: Schedule | null;
  costCenter?: ProjectCostCenter | null;
  currentDate?: string;
  scheduleBlockId?: string | null;
  tempData?: UnsavedAssets;
  /** The address that the card goes back to. Without it, the card goes back to the page beneath. */
  returnPage?: string;
  isRunningTimerClicked?: boolean;
}

export interface OverviewParams {
  projectInfo?: ProjectTS;
  /** Another name for `projectInfo`, which some callers use. */
  project?: ProjectTS;
  currentDate?: string;
  tempData?: UnsavedAssets;
  /** The open card, if the overview is opened from one. */
  servicejobCard?: OpenCard;
  returnPage?: string;
}

export interface ReviewParams {
  servicejobCard: OpenCard;
  /** The materials of the cost centre. Not set for a quote. */
  materialStock?: MaterialGroup[];
  /** The quote as the server has it after the decision of the customer. Not set for a job. */
  projectInfo?: ProjectTS;
  isCustomerAccepted?: boolean;
  /** The same quote as Sales has it, with the prices that the customer has read. */
  sale?: SalesProject;
  isOrderNoRequired?: boolean;
  customerOrderNo?: string;
}
