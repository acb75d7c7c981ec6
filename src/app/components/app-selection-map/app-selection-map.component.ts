import { ChangeDetectionStrategy, Component, Input, ViewEncapsulation, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { MAP_OPTIONS } from './map-options';

/**
 * Asks which maps app opens an address. Closes with the app's place in `MAP_OPTIONS`, and with the role `Always` if
 * that app should open every address from now on.
 */
@Component({
  selector: 'app-selection-map',
  templateUrl: './app-selection-map.component.html',
  styleUrl: './app-selection-map.component.scss',
  // The styles also apply to the window around this component.
  encapsulation: ViewEncapsulation.None,
  imports: [IonButton, IonLabel, IonSegment, IonSegmentButton],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AppSelectionMapComponent {
  @Input({ required: true }) selected!: number | string;

  readonly maps = MAP_OPTIONS;

  private readonly modalController = inject(ModalController);

  async openMapJustOnce(): Promise<void> {
    await this.modalController.dismiss(this.selected, 'JustOnce');
  }

  async openMapAlways(): Promise<void> {
    await this.modalController.dismiss(this.selected, 'Always');
  }
}
