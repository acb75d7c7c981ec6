/*
 * Shows one image in an Ionic modal and closes that modal again. The image address is taken from
 * the navigation parameters while the component is created, so it has to be set before the modal
 * opens.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavParamsService } from '../../../base/basics/nav-params.service';

@Component({
  selector: 'page-view-image',
  templateUrl: './view-image.page.html',
  styles: 'img { max-width: 100%; object-fit: contain; }',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ViewImagePage {
  private readonly modalController = inject(ModalController);

  /**
   * Null is passed as the fallback, so the template has to allow for a missing address.
   */
  readonly uri = inject(NavParamsService).get<string | null>('uri', null);

  async closeViewImageModal(): Promise<void> {
    // getTop() gives undefined when no modal is open, and the optional call then does nothing.
    await (await this.modalController.getTop())?.dismiss();
  }
}
