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
 * One cost centre of a job or quote on one day, with all that isn't saved yet. Its card, the overview and the review hand it
 * to each other, and read it anew each time: saving puts another schedule into it, and discarding another project.
 */
export interface OpenCard {
  projectInfo: ProjectTS;
  schedule: Schedule;
  /** The day that the card shows. */
  currentDate: string;
  /** The scheduled block that it was opened from. */
  scheduleBlockId: string | null;
  tempData: UnsavedAssets;
  hasEdits: boolean;
  /** No other page lies over its own. */
  isShown?: boolean;
  /**
   * Queues and stores it. False where either can't be done: the technician has been told then, and a restart still brings the
   * edits back.
   */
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
  /** The address that it goes back to. Without one, to the page beneath. */
  returnPage?: string;
  isRunningTimerClicked?: boolean;
}

export interface OverviewParams {
  projectInfo?: ProjectTS;
  /** The same, from an agenda. */
  project?: ProjectTS;
  currentDate?: string;
  tempData?: UnsavedAssets;
  /** Where a card leads to it. */
  servicejobCard?: OpenCard;
  returnPage?: string;
}

export interface ReviewParams {
  servicejobCard: OpenCard;
  /** Those of a job. */
  materialStock?: MaterialGroup[];
  /** A quote as the customer has left it. */
  projectInfo?: ProjectTS;
  isCustomerAccepted?: boolean;
  /** The same quote, with the prices that he has read. */
  sale?: SalesProject;
  isOrderNoRequired?: boolean;
  customerOrderNo?: string;
}
