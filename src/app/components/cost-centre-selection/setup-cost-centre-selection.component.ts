/*
 * A list in a popover from which one of the given cost centres is chosen. The choice leaves in two
 * ways: as an event for listeners elsewhere, if it is new, and as the data of the closing popover,
 * for whoever opened it.
 */
import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { PopoverController } from '@ionic/angular/popover-controller';
import { SetupCostCenter } from '../../areas/company/setup-cost-center';
import { EventService } from '../../base/basics/event.service';

@Component({
  selector: 'page-costcentreselection',
  templateUrl: './setup-cost-centre-selection.component.html',
  imports: [IonItem, IonList, IonRadio, IonRadioGroup],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SetupCostCentreSelectionComponent {
  private readonly eventService = inject(EventService);
  private readonly popoverController = inject(PopoverController);

  @Input() setupCostCenters: SetupCostCenter[] = [];
  @Input() selected?: number | null;

  /** Closes the list with the chosen cost centre. The same one can be chosen again, which changes nothing. */
  protected choose(id: number): void {
    // With nothing selected before, any id counts as new. The opener gets the id even if it is the
    // same as before.
    if (id !== this.selected) this.eventService.publish('EVENT_ESTIMATE_COSTCENTER_CHANGE', id);
    void this.popoverController.dismiss(id);
  }
}
