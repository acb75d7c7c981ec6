import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

export interface CostCentreState {
  isEditedCostCentre: boolean;
  isNewCostCentre: boolean;
  isDoneBtnEnabled: boolean;
}

/**
 * Sent when the tab "Materials" is tapped while the cost centre is unsaved. The page of the cost centre then saves it
 * first.
 */
interface CostCentreDoneRequest {
  isFromTabsModule: boolean;
  /** The address of the tab, to which the page leads once it has saved. */
  navigateTo: string;
}

/**
 * Lets a page tell the pages beneath it what it has changed. Subscribers only get what is sent after they subscribed.
 */
@Injectable({ providedIn: 'root' })
export class ObservableService {
  readonly ccPageDataSubscriber = new Subject<CostCentreState>();
  readonly ccDoneBtnSubscriber = new Subject<CostCentreDoneRequest>();
  /** The materials, stock or labour of a project have changed. */
  readonly updateProjectInfoSubscriber = new Subject<void>();
  readonly isStockItemQtyChanged = new Subject<boolean>();
  readonly updatePOSubscriber = new Subject<void>();
  /** A purchase order was received. The value is its number, if it has one. */
  readonly updatePOReceivedStatus = new Subject<number | null>();
  /** Attachments were added or deleted. */
  readonly updateAttachmentLength = new Subject<void>();

  setCCDoneBtnStatus(state: CostCentreState): void {
    this.ccPageDataSubscriber.next(state);
  }

  clickCCDoneBtn(request: CostCentreDoneRequest): void {
    this.ccDoneBtnSubscriber.next(request);
  }
}
