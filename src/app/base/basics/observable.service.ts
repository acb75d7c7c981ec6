import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** Where a cost centre stands that is being worked on. */
export interface CostCentreState {
  isEditedCostCentre: boolean;
  isNewCostCentre: boolean;
  isDoneBtnEnabled: boolean;
}

/** What the tabs of a cost centre ask for when another one is picked before it is saved. */
interface CostCentreDoneRequest {
  isFromTabsModule: boolean;
  /** The address of that tab. */
  navigateTo: string;
}

/** Through which a page tells those beneath it what it has changed. Nobody hears what was sent before he subscribed. */
@Injectable({ providedIn: 'root' })
export class ObservableService {
  readonly ccPageDataSubscriber = new Subject<CostCentreState>();
  readonly ccDoneBtnSubscriber = new Subject<CostCentreDoneRequest>();
  /** Materials, stock or labour of a project. */
  readonly updateProjectInfoSubscriber = new Subject<void>();
  readonly isStockItemQtyChanged = new Subject<boolean>();
  readonly updatePOSubscriber = new Subject<void>();
  /** The number of the purchase order that was received, if it has one. */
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
